#pragma once

#include "foundation/math/RandomDrop.h"
#include "foundation/time/TaskContainer.h"
#include "match/rules/arena/powerups/PowerUpObject.h"

namespace game {

using RandomPowerUp = RandomDrop<Ref<PowerUpObject>>;

// The host keeps a few power-ups on its places. One that was taken comes back after a while, on any free place.
class PowerUpGroup : public Component, public ITaskListener {
  DESCRIBED(PowerUpGroup, Component)

 public:
  FIELD(targetRespawnInterval, MinMaxFloat) = {10, 20};  // seconds; drawn once, as is the count
  FIELD(targetMaxCount, MinMaxInt) = {1, 1};
  FIELD(powerUpPrefabs, RandomPowerUp);
  FIELD(positions, List<Vector3>);  // local

  void TaskInvoke() override { Check(); }

  void OnCreate() override;
  void OnDestroying() override;

 private:
  void Check();
  void Spawn();
  void Place(PowerUpObject& powerUp);
  void Release(PowerUpObject& powerUp);

  int maxCount = 0;
  float respawnInterval = 0;
  List<Ref<PowerUpObject>> spawned;
  List<Ref<PowerUpObject>> positionSlots;  // who lies on each of the positions
};

}  // namespace game
