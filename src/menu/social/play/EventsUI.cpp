/*
 * Keeps three things in step: the cards of the modes, the stored set SelectedGameEvents and the
 * status that the team sees. The cards lead: code that wants another choice turns them through
 * Select, and OnGroupValueChanged then rewrites the set from them and publishes it. New user data,
 * or the screen being shown, first works out the locks afresh and after that repairs the choice
 * and the order of the cards.
 */
#include "menu/social/play/EventsUI.h"

#include "backend/client/modules/Matchmaker.h"
#include "backend/protocol/Statuses.h"
#include "match/rules/GameplayConst.h"
#include "match/session/MatchHost.h"
#include "menu/social/play/SelectGameModeVisualizer.h"
#include "models/GD.h"
#include "models/TrophyRoad.h"
#include "online/GameEvents.h"
#include "online/MatchSearch.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIElement.h"
#include "ui/core/UIToggleGroup.h"

namespace game {

REGISTER(EventsUI);

namespace {

// A mode without a step on the road needs 0 trophies, so a player who has claimed nothing finds it
// unlocked: 0 < 0 is false.
int TrophiesFor(const Text& modeId) {
  Shared<TrophyRoadRewardItem> step = Title::TrophyRoad->Value->FindItem(GD::Prefix::GAME_EVENT, modeId);
  return step ? step->requiredTrophies : 0;
}

}  // namespace

void EventsUI::OnSceneStart() {
  for (const Ref<SelectGameModeVisualizer>& mode : visualizers) mode->Init();
  // Before the listener below is added, so that half-restored cards can't overwrite the stored
  // set.
  Select(*SelectedGameEvents);
  // Added before the listener for user data: Select only turns the cards, and the set follows
  // through this handler.
  toggleGroup->onGroupValueChanged.Add(this, [this] {
    if (uiElement->IsVisible()) onToggledSfx.Play();
    OnGroupValueChanged();
    OnUpdated.RaiseGuarded();
  });
  TesselManager::Inst()->User->Data.AddListener({this, &EventsUI::OnUserDataUpdated}, true);
  GameEvents::OnTrophyRoadItemClaimed->Add(this, &EventsUI::OnTrophyRoadItemClaimed);
  uiElement->onShowKadraEvents.Add(this, &EventsUI::OnUserDataUpdated);
}

// He may change his choice before the search has begun, but it has begun without that.
Text EventsUI::ModeIcons() {
  Text icons = "";
  // Tells whether there is anything to show, so an empty list falls through to the next source in
  // the chain below.
  auto add = [&](const auto& modeIds) {
    for (const Text& modeId : modeIds) icons += GameplayConst::Modes::GetModeSpriteTag(modeId);
    return !icons.IsEmpty();
  };
  const TesselManager& session = *TesselManager::Inst();
  const Shared<tessel::Ticket> ticket = session.Search->IsOn() ? session.Client->Matchmaker->Ticket() : nullptr;
  const Shared<tessel::SearchFields> fields = ticket ? ticket->searchFields : nullptr;
  const auto leader = session.Teams->LeaderStatus();
  if (!(fields && add(fields->tags)) && !(leader && add(leader->selectedModeIds))) add(*SelectedGameEvents);
  return icons;
}

// The locks come first. The card of a mode claimed just now would still be disabled, and
// OnGroupValueChanged would leave it out.
void EventsUI::OpenAndSelect(Set<Text> modeIds) {
  OnUserDataUpdated();
  Select(std::move(modeIds));
}

// On before off: the group doesn't let the last one go.
void EventsUI::Select(Set<Text> modeIds) {
  // With A on and {B} wanted, the first pass turns B on and the second turns A off. The set comes
  // by value, since the handler changes SelectedGameEvents meanwhile.
  for (bool isOn : {true, false})
    for (const Ref<SelectGameModeVisualizer>& mode : visualizers)
      if (modeIds.Contains(mode->gameModeId) == isOn) mode->SetSelected(isOn);
}

void EventsUI::OnGroupValueChanged() {
  // A disabled card is left out even if its toggle is on, as the group may have held on to it as
  // the last one.
  for (const Ref<SelectGameModeVisualizer>& mode : visualizers)
    if (mode->IsSelected() && !mode->IsDisabled())
      SelectedGameEvents->Add(mode->gameModeId);
    else
      SelectedGameEvents->Remove(mode->gameModeId);
  OnSelectedGameEventsUpdated();
}

void EventsUI::OnSelectedGameEventsUpdated() {
  TesselTeams& teams = *TesselManager::Inst()->Teams;
  teams.MyStatus->SetSelectedModeIds(*SelectedGameEvents);
  teams.PublishMyStatus();
}

void EventsUI::OnUserDataUpdated() {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  if (!user) return;
  // What counts is the claimed reward, not the trophies owned: with 250 claimed, a mode at 300
  // stays locked until its step is claimed.
  int claimed = user->playerInfo->trophyRoad->maxRewardClaimedTrophies;
  Set<Text> open;
  for (const Ref<SelectGameModeVisualizer>& mode : visualizers) {
    int minTrophies = TrophiesFor(mode->gameModeId);
    bool isLocked = claimed < minTrophies;
    mode->SetDisabled(isLocked || !MatchHost::Inst()->HasArena(mode->gameModeId));
    // An open card gets "Coming soon" too, but its text is hidden.
    isLocked ? mode->SetMinRequiredTrophies(minTrophies) : mode->SetComingSoon();
    if (!mode->IsDisabled()) open.Add(mode->gameModeId);
  }
  // Drops the modes that are disabled now, so that the test for an empty set is right. If {A} was
  // chosen and A is locked, the set empties and all open modes are selected.
  OnGroupValueChanged();
  if (!std::exchange(*isSelectedEventsInited, true) || SelectedGameEvents->IsEmpty()) Select(open);
  SortModes();
  OnUpdated.RaiseGuarded();
}

void EventsUI::SortModes() {
  List<Ref<SelectGameModeVisualizer>> sorted = visualizers;
  // Open modes first, then by trophies: open 0, open 300, disabled 100. Moving each to the end in
  // this order leaves them so.
  std::ranges::sort(sorted, {},
                    [](const auto& mode) { return std::pair(mode->IsDisabled(), TrophiesFor(mode->gameModeId)); });
  for (const Ref<SelectGameModeVisualizer>& mode : sorted) mode->GetTransform()->MoveToLast();
}

// A new mode is the next to be played.
void EventsUI::OnTrophyRoadItemClaimed(const TrophyRoadRewardItem* item) {
  if (!item->id.StartsWith(GD::Prefix::GAME_EVENT)) return;
  Text modeId = item->id.View().substr(GD::Prefix::GAME_EVENT.size());
  if (MatchHost::Inst()->HasArena(modeId)) OpenAndSelect({modeId});
}

}  // namespace game
