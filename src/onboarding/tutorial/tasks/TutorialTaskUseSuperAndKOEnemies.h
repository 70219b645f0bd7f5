#pragma once

#include "models/MinMax.h"
#include "onboarding/tutorial/tasks/TutorialCombatTask.h"
#include "online/records/Volumes.h"

namespace game {

class NetworkSpawnPoint;

// The second fight: the hero gets his superpower, and enough enemies for it. It runs once.
class TutorialTaskUseSuperAndKOEnemies : public TutorialCombatTask {
  DESCRIBED(TutorialTaskUseSuperAndKOEnemies, TutorialCombatTask)

 public:
  FIELD(playerMonolog, Ref<TutorialEnemyMonolog>);   // may be none
  FIELD(collectHint, Ref<TutorialTaskMonologText>);  // runs while points lie around after the fight
  FIELD(spawnArroundPlayerBoundaries, BoxVolume);
  FIELD(spawnArroundPlayerRadiusRange, MinMaxFloat) = {0, 1};  // the part of the ring around him, in whole turns
  FIELD(spawnArroundPlayer, List<Ref<NetworkSpawnPoint>>) = List<Ref<NetworkSpawnPoint>>::Empty();

 protected:
  Routine Coroutine() override;
  void SpawnEnemies() override;
  void OnFinish() override;

 private:
  void GiveSuperpower();
  Routine TeachSuperpower();
  Routine CollectPoints();

  bool m_IsSuperOffered = false;
};

}  // namespace game
