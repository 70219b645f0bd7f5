/*
 * Offers the community address from the title settings as a button. The button's visibility is
 * settled when the menu reports ready, and a click opens the address.
 */
#include "menu/social/friends/ArenaSidePanelUI.h"

#include "engine/world/Browser.h"
#include "engine/world/Clipboard.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/Social.h"
#include "models/TitleSettings.h"
#include "online/data/Title.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(ArenaSidePanelUI);

namespace {

const Text& Address() { return Title::Settings->Other.Value->joinDiscordUrl; }

}  // namespace

void ArenaSidePanelUI::OnSceneStart() {
  MenuManager::IsReady->AddListener({this, &ArenaSidePanelUI::OnMenuReady}, true);
  joinDiscordButton->onClickKadraEvent.Add(this, &ArenaSidePanelUI::OnJoinDiscordClicked);
}

void ArenaSidePanelUI::OnMenuReady(bool ready) {
  if (ready) joinDiscordButton->GetObject()->SetActive(!Address().IsEmpty());
}

void ArenaSidePanelUI::OnJoinDiscordClicked() {
  // The address is read anew here, so an empty one ends the click without opening anything.
  if (Address().IsEmpty()) return;
  // The callback keeps its own copy of the address and so doesn't lean on the settings when it
  // runs.
  Browser::Open(Address(), [address = Address()] {
    Clipboard::Set(address);
    Social::Toast(Localization::Translate("#no_browser"));
  });
}

}  // namespace game
