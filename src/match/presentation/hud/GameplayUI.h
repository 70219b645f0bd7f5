/*
 * Declares the module that GameUI sets up and starts: the elements it switches, the texts and
 * sounds for the start and the end of play, and the handlers for match events. OnInitialize
 * subscribes the handlers, so the fields they use must be filled before it runs.
 */
#pragma once

#include "match/players/HealthState.h"
#include "match/presentation/hud/UIModule.h"
#include "online/records/MatchTypes.h"
#include "ui/localization/LocalizedKey.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class Joystick;
}

namespace game {

class ChickenArenaBase;
class ChickenObject;
class DigitalButtonExtended;
class GameUI;
class GameplayCountdownTimerUI;
class GameplayTextNotificationsUI;
class GameplayTimerUI;
class LocalPlayerStatusUI;
class NetworkCharacter;
class PlayerData;
class RaceCheckpoint;
class ScoreVisualizerUIBase;
class UIElement;

// What the player sees and touches while he fights.
class GameplayUI : public UIModule<GameUI> {
  DESCRIBED(GameplayUI, UIModule<GameUI>)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(uiControllerElement, Ref<UIElement>);  // the touch controls
  FIELD(uiReviveElement, Ref<UIElement>);      // shown while the local hero is knocked out
  // No entry may be empty: each is used unchecked, at initialization and whenever input is
  // released.
  FIELD(uiButtons, List<Ref<DigitalButtonExtended>>);
  FIELD(uiJoysticks, List<Ref<Joystick>>);
  FIELD(textNotifications, Ref<GameplayTextNotificationsUI>);
  FIELD(timerUI, Ref<GameplayTimerUI>);
  FIELD(countdownTimerUI, Ref<GameplayCountdownTimerUI>);
  FIELD(playerStatusUI, Ref<LocalPlayerStatusUI>);
  // Empty entries are allowed here and skipped.
  FIELD(scoreVisualizers, List<Ref<ScoreVisualizerUIBase>>);
  FIELD(goSfx, SoundIdentityReference);
  FIELD(matchFinishedSfx, SoundIdentityReference);
  FIELD(goText, LocalizedKey);
  FIELD(matchOverText, LocalizedKey);
  // Read once, in OnInitialize; a later change has no effect.
  FIELD(dropChickensAutomatically, bool) = false;  // who has brought one home lets go of it
  // Without it the controls come as soon as play starts.
  FIELD(showGONotification, bool) = true;

  void ResetInputUI();  // nothing stays held
  void OnGameplayStart();
  // Shows what fits the local hero's health at the moment of the call.
  void ShowGameplayUI();
  void OnGameplayFinished();

 protected:
  void OnInitialize() override;

 private:
  void OnMatchStatusChange(MatchStatus status, MatchStatus old);
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);
  void OnCharacterDestroyed(NetworkCharacter* character);
  void OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int scoreReward);
  void OnChickenEnteredBase(Ref<PlayerData> player, Ref<ChickenObject> chicken, Ref<ChickenArenaBase> chickenBase);
  void HideControls();
};

}  // namespace game
