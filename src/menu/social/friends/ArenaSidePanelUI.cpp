#include "menu/social/friends/ArenaSidePanelUI.h"

#include "engine/world/Device.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "online/data/Title.h"
#include "ui/core/UIButtonBase.h"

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
  if (!Address().IsEmpty()) Device::OpenUrl(Address());
}

}  // namespace game
