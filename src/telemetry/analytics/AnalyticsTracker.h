#pragma once

#include "foundation/core/MonoSingleton.h"
#include "online/data/ExitPoint.h"
#include "online/records/MatchTypes.h"

namespace game {

namespace tessel {
struct Ticket;
}

// Measures what the analytics tell of a match and a run, raises the start and end of matches in GameEvents, and notes
// where the player is whenever he puts the game away.
class AnalyticsTracker : public MonoDontDestroySingleton<AnalyticsTracker> {
  DESCRIBED(AnalyticsTracker, MonoDontDestroySingleton<AnalyticsTracker>)

 public:
  struct GameState : ExitPoint {
    static GameState Cretae();  // of this moment
  };

  FIELD(trackFPS, bool) = true;
  float FPS = 0;           // of the last second
  List<float> FpsHistory;  // of this scene's last seconds, the oldest first

  static inline const PersistentObject<Shared<ExitPoint>>& LastGameState = ExitPoint::Last;
  static inline PerWorld<float> MatchmakingDuration;  // seconds
  // What this device's player dealt and suffered since the match became active.
  static inline PerWorld<int> MatchKOCount, MatchKillCount, MatchGotKOCount, MatchGotKilledCount;
  static inline PerWorld<List<Text>> LastMatchUserIds;  // of the people who were there then

  int GetAvgFPS() const;
  int GetMinFPS() const;  // the mean of the worst fiftieth

  void OnEachFrame() override;

 protected:
  void OnAwake() override;

 private:
  void OnMatchStatusChange(MatchStatus status, MatchStatus previous);
  void OnTicketUnassigned(Shared<tessel::Ticket> ticket);
  void OnMatchCreated(Shared<tessel::Ticket> ticket);
  void Save();

  float frameCount = 0, fpsDeltaTime = 0;
};

}  // namespace game
