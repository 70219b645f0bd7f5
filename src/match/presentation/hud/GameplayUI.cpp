/*
 * Shows and hides the touch controls, the revive element and the banners as the match and the
 * local hero's health change. Match status decides whether controls appear before play; GameUI
 * then calls OnGameplayStart, which puts up the go banner if wanted and passes on to
 * ShowGameplayUI. From there each health change picks the controls to show, until IsOver finds
 * that the match or the player's race has ended. The finish hides the controls and leads to the
 * final result.
 */
#include "match/presentation/hud/GameplayUI.h"

#include "engine/input/Joystick.h"
#include "match/hero/controls/NetworkInput.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/controls/DigitalButtonExtended.h"
#include "match/presentation/hud/controls/UIInputController.h"
#include "match/presentation/hud/notices/ExtendedUINotification.h"
#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/presentation/hud/score/GameplayCountdownTimerUI.h"
#include "match/presentation/hud/score/GameplayTimerUI.h"
#include "match/presentation/hud/score/ScoreVisualizerUIBase.h"
#include "match/presentation/hud/status/LocalPlayerStatusUI.h"
#include "match/rules/GameMode.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"
#include "match/rules/modes/race/RaceModeManager.h"
#include "online/records/GameModeSettings.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(GameplayUI);

namespace {

// Nobody gets up to go on after the match, nor after his own race, even if he has left and come back since.
bool IsOver(const NetworkCharacter& own) {
  ModeManagerBase* match = ModeManagerBase::Inst().Get();
  if (match && match->MatchStatus() == MatchStatus::Finished) return true;
  // The cast gives null for other modes and for no match at all, so only a race is asked whether
  // this player has finished.
  auto* race = dynamic_cast<RaceModeManager*>(match);
  return race && own.HasData() && race->HasFinished(*own.Data());
}

}  // namespace

void GameplayUI::OnInitialize() {
  ModeEventsBase::OnMatchStatusChange->Add(this, &GameplayUI::OnMatchStatusChange);
  ModeEventsBase::OnHealthStateChange->Add(this, &GameplayUI::OnHealthStateChange);
  RaceModeEvents::OnPlayerReachedCheckpoint->Add(this, &GameplayUI::OnPlayerReachedCheckpoint);
  if (dropChickensAutomatically) ChickenModeEvents::OnChickenEnteredBase->Add(this, &GameplayUI::OnChickenEnteredBase);
  NetworkCharacter::OnDestroyed->Add(this, &GameplayUI::OnCharacterDestroyed);
  NetworkPlayer::OnResetClientInput->Add(this, &GameplayUI::ResetInputUI);
  textNotifications->SetUp(this);
  timerUI->SetUp(this);
  countdownTimerUI->SetUp(this);
  playerStatusUI->Subscribe();
  for (const Ref<ScoreVisualizerUIBase>& display : scoreVisualizers)
    if (display) display->Initialize();
  for (const Ref<DigitalButtonExtended>& button : uiButtons) button->Init();
}

void GameplayUI::ResetInputUI() {
  for (const Ref<DigitalButtonExtended>& button : uiButtons) button->Release();
  // No finger was lifted, so there is no pointer event to pass on.
  for (const Ref<Joystick>& joystick : uiJoysticks) joystick->OnPointerUp(nullptr);
}

void GameplayUI::HideControls() {
  uiControllerElement->Hide();
  uiReviveElement->Hide();
  // A control that vanishes under a finger may get no release of its own, so hiding lets go of all
  // buttons and joysticks.
  ResetInputUI();
}

// ---- The match

void GameplayUI::OnMatchStatusChange(MatchStatus status, MatchStatus old) {
  // This stands before the returns below, as Active leaves the method early.
  if (status == MatchStatus::Active) *NetworkInput::Controls = uiControllerElement->GetObject();
  if (status == MatchStatus::Finished && old == MatchStatus::None) return;  // too late, unless a result comes for him
  if (status == MatchStatus::Finished) return OnGameplayFinished();
  if (status == MatchStatus::None || status == MatchStatus::Active) return;  // GameUI begins
  Ref<GameMode> mode = SceneData::Inst()->Mode();
  // The setting holds a set of statuses as flags. If heroes may spawn in this one, the player gets
  // his controls before play begins; otherwise they go and what was held is released.
  if (mode && IsFlagSet(mode->Settings()->whenToSpawnCharacters, status)) {
    uiElement->Show();
    uiControllerElement->Show();
  } else {
    uiControllerElement->Hide();
    ResetInputUI();
  }
}

void GameplayUI::OnGameplayStart() {
  HideControls();
  uiElement->Show();
  if (!showGONotification) return ShowGameplayUI();
  UINotification& banner = *textNotifications->middleNotification;
  banner.Clear();
  // The controls stay hidden until the banner's callback brings ShowGameplayUI.
  banner.SetLabelKey(goText, 0).SetCallback({this, &GameplayUI::ShowGameplayUI}).Show(1);
  goSfx.Play();
}

void GameplayUI::ShowGameplayUI() {
  // Using the health handler here means that a hero who is already knocked out gets the revive
  // element too. Without a hero of his own the player gets no controls.
  for (NetworkCharacter& character : *NetworkCharacter::Spawned)
    if (character.IsControlledLocally()) return OnHealthStateChange(&character, character.HealthState());
  HideControls();
}

void GameplayUI::OnGameplayFinished() {
  HideControls();
  Callback<> showResult{Manager()->finalResultUI.Get(), &FinalResultUI::ShowFinalResult};
  // Whoever has this UI before him sees the banner first and gets the result from its callback. If
  // it isn't visible, the result comes at once.
  if (uiElement->IsVisible()) {
    UINotification& banner = *textNotifications->middleNotification;
    banner.Clear();
    banner.SetLabelKey(matchOverText, 0).SetCallback(showResult).Show(2);
  } else {
    showResult();
  }
  matchFinishedSfx.Play();
}

// ---- The local hero

void GameplayUI::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  // The event comes for other heroes too, and those are ignored. After the end, this return keeps
  // a late recovery from bringing back the controls that were hidden.
  if (!character->IsControlledLocally() || IsOver(*character)) return;
  if (state == HealthState::Healthy) {
    uiControllerElement->Show();
    uiReviveElement->Hide();
  } else if (state == HealthState::Unconscious) {
    // What he held when he went down must not go on, though the controls themselves stay usable.
    ResetInputUI();
    uiControllerElement->Show();  // hidden, if he has just come back to the match, they would send no tap
    uiReviveElement->Show();
  } else {
    HideControls();
  }
}

void GameplayUI::OnCharacterDestroyed(NetworkCharacter* character) {
  if (character->IsControlledLocally()) uiReviveElement->Hide();
}

void GameplayUI::OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int) {
  // Reaching a checkpoint other than the final one leaves the controls alone.
  if (!player || !player->IsControlledLocally() || !checkpoint || !checkpoint->isFinalCheckpoint) return;
  HideControls();
}

void GameplayUI::OnChickenEnteredBase(Ref<PlayerData> player, Ref<ChickenObject>, Ref<ChickenArenaBase> chickenBase) {
  // Only a base of his own makes the player let go; a chicken brought into another's stays in his
  // hands.
  if (!player || !player->IsControlledLocally() || !chickenBase->IsOwnedBy(player.Get())) return;
  Manager()->inputController->ReleaseLift();
}

}  // namespace game
