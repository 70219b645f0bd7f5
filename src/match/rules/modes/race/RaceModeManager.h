#pragma once

#include "match/rules/ModeManagerBase.h"

namespace game {

class RaceCheckpoint;

// A runner's score is the number of those behind him, and one more once he has finished: those who have are in the
// order in which they did. The last person ends it; who has left and won't come back is not awaited.
class RaceModeManager : public ModeManagerBase {
  DESCRIBED(RaceModeManager, ModeManagerBase)

 public:
  FIELD(scoreMultiplier, int) = 1;

  game::GameplayMode GameplayMode() const override { return game::GameplayMode::Race; }
  std::pair<Vector3, Quaternion> GetSpawnpoint(PlayerData* record) override;
  bool HasFinished(const PlayerData& runner) const;  // on every peer
  bool CameInBefore(const PlayerData& runner, const PlayerData& other) const;

  void HandOver(PlayerData& former, PlayerData& newcomer) override;

  void OnCreate() override;

 protected:
  void OnActive() override;

 private:
  bool IsAnybodyAwaited() const;
  void OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int scoreReward);
  void OnPlayerProgressUpdated();

  SyncList<uint32_t> m_Finishers{this};  // network ids, the winner's first
};

}  // namespace game
