#pragma once

#include "match/players/DamageInfo.h"
#include "missions/trackers/TrackMission.h"
#include "online/records/MatchTypes.h"

namespace game {

class ModeManagerBase;
class PlayerData;
struct MatchResultMessage;

// Counts when a match's result arrives, if the mission allows its hero and mode.
class TrackPlayMatches : public TrackMission {
 public:
  using Player = const Ref<PlayerData>&;  // in an event; may be none

  bool MayProgress() const override { return TrackMission::MayProgress() && FitsHeroAndMode(); }

  static bool IsLocal(Player player);
  static Ref<PlayerData> LocalRecord();
  // Whoever takes a bot's place has won nothing by it. Before a match all begin anew.
  static bool HasWonNothing(float score, float oldScore);

 protected:
  void OnInit() override;  // overrides call it first
  virtual void OnMatchResultReceived(const MatchResultMessage* result) = 0;
};

enum class SumAlgorithm { InTotal, InOneMatch };

// Counts during the match, and applies the count at its end. What isn't applied stays for the next match, but for what
// happens in the practice room.
class TrackMatchProgress : public TrackPlayMatches {
 protected:
  void OnInit() override;
  void OnMatchResultReceived(const MatchResultMessage* result) override;
  virtual Text ParameterKey() const { return "number"; }
  virtual SumAlgorithm Algorithm() const { return SumAlgorithm::InTotal; }

  int current = 0;

 private:
  void OnGameplayModeChanged(GameplayMode mode);

  bool m_IsPractising = false;
  int m_CountBefore = 0;  // as the match or practice began
};

// The same count, but a match is one step when it reaches the mission's number.
template <class Counter>
class InOneMatch : public Counter {
  SumAlgorithm Algorithm() const override { return SumAlgorithm::InOneMatch; }
};

// Counts the whole seconds of each stretch, in play time.
class TrackMatchProgressXSeconds : public TrackMatchProgress {
 protected:
  void OnMatchResultReceived(const MatchResultMessage* result) override;
  virtual void StartStopwatch();
  virtual int StopStopwatch(bool addValue);

 private:
  bool IsRunning() const { return startTimestamp >= 0 && !m_Match.WasDestroyed(); }

  double startTimestamp = -1;
  Ref<ModeManagerBase> m_Match;  // one that the player leaves has no result to stop the watch
};

}  // namespace game
