#pragma once

#include "match/rules/ModeManagerBase.h"

namespace game {

class RaceCheckpoint;

// A runner's score is the number of those behind him, and one more once he has finished. The last person ends it.
class RaceModeManager : public ModeManagerBase {
  DESCRIBED(RaceModeManager, ModeManagerBase)

 public:
  FIELD(scoreMultiplier, int) = 1;

  game::GameplayMode GameplayMode() const override { return game::GameplayMode::Race; }
  std::pair<Vector3, Quaternion> GetSpawnpoint(PlayerData* record) override;

  void OnCreate() override;

 private:
  void OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int scoreReward);
  void OnPlayerProgressUpdated();
};

}  // namespace game
