/*
 * Declares the HUD module whose handlers take match events: changes of mode and status, team and
 * player scores, a countdown deadline, race checkpoints, football events, destroyed characters and
 * spawned heroes. Its texts go to the notification widgets held as fields, with a separate
 * hourglass and timer for waiting. Between calls the private members remember what was last
 * announced or shown, so a handler can compare a new event with the one before.
 */
#pragma once

#include "match/presentation/hud/UIModule.h"
#include "online/records/MatchTypes.h"
#include "ui/localization/LocalizedKey.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class ExtendedUINotification;
class GameplayUI;
class Hero;
class NetworkCharacter;
class PlayerData;
class RaceCheckpoint;
class Team;
class UINotification;
class UITimerText;
// The fixed underlying type makes the enum complete here, so OnFootbalEvent can take it by value
// without its full definition.
enum class FootballEventType : uint8_t;

// The banners: what the match waits for, who leads, what the player has just scored, how long it still takes.
class GameplayTextNotificationsUI : public UIModule<GameplayUI> {
  DESCRIBED(GameplayTextNotificationsUI, UIModule<GameplayUI>)

 public:
  // Translations must keep {0}, as a value takes its place: with 10, the last key reads "10
  // seconds left."
  static inline const LocalizedKey waitingForPlayers = "Waiting for players", startingIn = "Starting in", blue = "blue",
                                   red = "red", GoalScoredKey = "GOAL!", GoalSaveKey = "SAVE!",
                                   ScoredAGoalKey = "{0} scored a goal", XIsLeading = "{0} is leading",
                                   XSecondsLeft = "{0} seconds left.";
  // These are opening tags alone; SetRichColor adds the closing one.
  static constexpr const char *blueColorCode = "<color=#BDFDFF>", *redColorCode = "<color=#FFBDBB>";

  FIELD(topTextNotification, Ref<UINotification>);
  FIELD(topNotification, Ref<ExtendedUINotification>);  // a second one, for saves
  FIELD(middleNotification, Ref<ExtendedUINotification>);
  FIELD(hourglassNotification, Ref<UINotification>);  // until the hero comes back
  FIELD(hourglassTimer, Ref<UITimerText>);
  FIELD(timeLeftSfx, SoundIdentityReference);

  void ShowScoredNotification(const Text& text, float duration, float delay);
  static Text SetTeamColor(const Text& text, uint8_t teamId);  // as the local player sees it
  // The prefix must be one opening colour tag, since exactly one closing tag follows: "blue" with
  // blueColorCode becomes "<color=#BDFDFF>blue</color>".
  static Text SetRichColor(const Text& text, const Text& colorPrefix) { return colorPrefix + text + "</color>"; }

  void OnEachFrame() override;

 protected:
  void OnInitialize() override;

 private:
  void OnGameplayModeChanged(GameplayMode mode);
  void OnMatchStatusChange(MatchStatus status, MatchStatus old);
  void OnTeamScoreChange(Team* team, float total, float oldTotal);
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnLocalPlayerScored(float gain);
  void OnTargetScoreCoundownChange(double deadline);
  void OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int reward);
  void OnFootbalEvent(FootballEventType type, Ref<PlayerData> player);
  void OnCharacterDestroyed(NetworkCharacter* character);
  void OnHeroSpawned(Hero* hero);
  void ShowOnTop(const Text& text, float duration = -1);
  bool IsShowingScore() const;
  void ShowHourglass(float seconds);

  uint8_t winningTeam = 0;  // last announced
  bool timeLeftNotified = false;
  Text m_CountdownText;  // last shown
  float lastScoredValue = 0;
  Text lastScoredTextValue;
  double lastScoredTime = 0;  // game time
  GameplayTextNotification textNotifications = GameplayTextNotification::None;
};

}  // namespace game
