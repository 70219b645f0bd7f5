/*
 * Draws the button from the state of the team, the room and the chosen modes, and picks what a
 * click does by the same state. Changes in these call Refresh, which reads everything anew and
 * keeps only m_IsAwaited from one time to the next. A click gets a team's member ready or takes
 * that back; others are led to their room or to the choice of modes.
 */
#include "menu/social/play/SelectGameModesButton.h"

#include "backend/protocol/Statuses.h"
#include "engine/canvas/Image.h"
#include "engine/motion/TweenAnimation.h"
#include "match/rules/GameplayConst.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/EventsUI.h"
#include "menu/social/play/PlayButton.h"
#include "menu/social/rooms/RoomUI.h"
#include "models/RoomModel.h"
#include "online/TesselManager.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/core/UIElementSwitch.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(SelectGameModesButton);

Ref<UIButton> SelectGameModesButton::Button() const { return Get<UIButton>(); }

void SelectGameModesButton::OnSceneStart() {
  EventsUI& modes = *MenuManager::Inst()->eventsUI;
  // The events carry different arguments, and none of them is needed.
  auto refresh = [this](const auto&...) { Refresh(); };
  Button()->onClickKadraEvent.Add(this, &SelectGameModesButton::OnClicked);
  modes.OnUpdated.Add(this, refresh);
  TesselTeams& teams = *TesselManager::Inst()->Teams;
  teams.OnCurrentLeaderChanged.Add(this, refresh);
  teams.OnMemberStatusChanged.Add(this, refresh);
  TesselManager::Inst()->Rooms->Room.OnUpdated.Add(this, refresh);
  Refresh();
}

void SelectGameModesButton::Refresh() {
  // Without a TesselManager the button keeps its last look.
  if (!TesselManager::HasInstanceCheck()) return;
  const TesselTeams& teams = *TesselManager::Inst()->Teams;
  bool isMember = bool(teams.LeaderStatus()), isReady = isMember && teams.MyStatus->ImReady;
  buttonImage->sprite = isReady ? buttonRed : buttonYellow;
  playText->SetKey(isReady ? PlayButton::cancelKey : isMember ? PlayButton::imReadyKey : LocalizedKey("Play"));
  // Refresh runs often, so the tween is touched only when the state flips. Two refreshes in a row
  // with an unready member start it once.
  if (bool isAwaited = isMember && !isReady; std::exchange(m_IsAwaited, isAwaited) != isAwaited)
    isAwaited ? awaitedTween->Restart() : awaitedTween->Rewind();

  const Shared<RoomModel>& room = TesselManager::Inst()->Rooms->Room.Value;
  // In a room its one mode is shown, whatever the player has chosen himself.
  Text icons = room ? GameplayConst::Modes::GetModeSpriteTag(room->mode) : EventsUI::ModeIcons();
  // Keeps the tween below from playing when only somebody's readiness has changed. What must be
  // redrawn each time belongs above this line.
  if (icons == selectedModesText->GetTextValue()) return;
  selectedModesText->SetTextValue(icons);
  if (!room) modesChangedTween->Restart();
}

void SelectGameModesButton::OnClicked() {
  MenuManager& menu = *MenuManager::Inst();
  TesselTeams& teams = *TesselManager::Inst()->Teams;
  if (!teams.MayStart()) {
    if (!menu.playButton->Button()->Interactable()) return;  // a newcomer's training is about to begin
    teams.SetReady(!teams.MyStatus->ImReady);
    menu.navigationManager.arenaElement->Show();
    menu.playButton->Refresh();  // and with it this one
  } else if (TesselManager::Inst()->Rooms->Current) {
    menu.roomUI->uiElement->Show();
  } else if (teams.Current) {
    menu.eventsUI->uiElement->Show();
  } else {
    eventsSwitch->Show();
  }
}

}  // namespace game
