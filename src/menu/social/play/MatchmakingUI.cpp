#include "menu/social/play/MatchmakingUI.h"

#include "engine/world/Clock.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/EventsUI.h"
#include "menu/social/play/PlayButton.h"
#include "online/MatchSearch.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(MatchmakingUI);
REGISTER(DisableButtonsWhileMatchmaking);

namespace {

using Session::Search;

template <class View>
void FollowSearch(View* view) {
  Search().OnChanged.Add(view, [view] {
    if (!Search().IsUndecided()) view->Check();
  });
}

}  // namespace

void MatchmakingUI::OnSceneStart() {
  FollowSearch(this);
  cancelButton->onClickKadraEvent.Add(this, &MatchmakingUI::OnCancelClicked);
  // "Play" and "Start" lie in one place: the second one of a double tap must not press the next of them.
  eventsElement->onShowKadraEvents.Add(this, [this] { playButton->Button()->SetLastClickTime(Clock::Real()); });
  // A prize that covered it leads back here, though the search has ended.
  Get<UIElement>()->onShowKadraEvents.Add(this, [this] {
    cancelButton->SetLastClickTime(Clock::Real());
    if (!Search().IsAwaitingMatch()) Check();
  });
  auto onMenuReady = [this](bool isReady) {  // no sooner: the menu begins by showing home
    if (isReady) Check();
  };
  MenuManager::IsReady->AddListener(Callback<bool>(this, onMenuReady), true);
}

void MatchmakingUI::Check() {
  Ref<UIElement> uiElement = Get<UIElement>();
  if (Search().IsAwaitingMatch()) {
    if (!uiElement->IsVisible()) m_IsLed = !TesselManager::Inst()->Teams->MayStart();
    uiElement->Show();
    searchingText->SetTextValue(Localization::Translate("Searching for players...") + "<br>" + EventsUI::ModeIcons());
  } else if (uiElement->IsVisible()) {
    (m_IsLed ? MenuManager::Inst()->navigationManager.arenaElement : eventsElement)->Show();
    eventsBackButton->SetLastClickTime(Clock::Real());  // an answer takes its time: he may have tapped back twice
  }
}

void MatchmakingUI::OnCancelClicked() { playButton->CancelIfAllowed(); }

void DisableButtonsWhileMatchmaking::OnSceneStart() { FollowSearch(this); }

void DisableButtonsWhileMatchmaking::Check() {
  for (const Ref<Clickable>& button : buttons) {
    button->SetInteractable(!Search().IsAwaitingMatch());
    button->SetLastClickTime(Clock::Real());  // "Cancel" may have been tapped twice, and lies over it
  }
}

}  // namespace game
