#include "match/rules/modes/race/RespawnCheckpoint.h"

#include "engine/world/Transform.h"
#include "match/rules/modes/race/PathProgressTracker.h"

namespace game {

REGISTER(RespawnCheckpoint);

void RespawnCheckpoint::OnInitialized() {
  progressPoint = PathProgressTracker::Inst()->CalculateProgress(GetTransform()->Position());
  for (RespawnCheckpoint& other : *Spawned)  // this one has come last: those beyond it go behind it, in their order
    if (other.progressPoint > progressPoint) {
      Spawned->Remove(&other);
      Spawned->Add(&other);
    }
}

std::pair<Vector3, Quaternion> RespawnCheckpoint::GetSpawnPoint() {
  spawnPointIndex = (spawnPointIndex + 1) % std::max(spawnPoints.Count(), 1);
  return {GetTransform()->ToWorld(spawnPoints[spawnPointIndex]), GetTransform()->Rotation()};
}

}  // namespace game
