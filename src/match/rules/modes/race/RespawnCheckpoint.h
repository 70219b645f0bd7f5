#pragma once

#include "foundation/core/MonoSpawnable.h"

namespace game {

// Where runners come back who have got past it. Spawned is sorted, from the start to the finish.
class RespawnCheckpoint : public MonoSpawnable<RespawnCheckpoint> {
  DESCRIBED(RespawnCheckpoint, MonoSpawnable<RespawnCheckpoint>)

 public:
  float progressPoint = 0;  // where it stood as it was created
  FIELD(spawnPoints, List<Vector3>) = {Vector3(0, 1, 0), Vector3(-3, 1, 0), Vector3(3, 1, 0)};  // local

  std::pair<Vector3, Quaternion> GetSpawnPoint();  // each in turn

 private:
  void OnInitialized() override;

  int spawnPointIndex = -1;
};

}  // namespace game
