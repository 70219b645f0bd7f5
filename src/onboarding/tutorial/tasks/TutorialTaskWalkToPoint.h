#pragma once

#include "onboarding/tutorial/tasks/TutorialTask.h"

namespace game {

class NetworkSpawnPoint;

// The player follows the line to a spot.
class TutorialTaskWalkToPoint : public CoroutineTutorialTask {
  DESCRIBED(TutorialTaskWalkToPoint, CoroutineTutorialTask)

 public:
  FIELD(targetPoint, Ref<Transform>);
  FIELD(targetRadius, float) = 1.2f;  // at any height
  FIELD(enableWhenWalking, List<Ref<Object>>) = List<Ref<Object>>::Empty();
  FIELD(disableWhenWalking, List<Ref<Object>>) = List<Ref<Object>>::Empty();
  FIELD(spawnPointToMove, Ref<NetworkSpawnPoint>);  // to the spot, once he is there

 protected:
  Routine Coroutine() override;

 private:
  bool HasArrived() const;
  void ShowWalking(bool isWalking);
};

}  // namespace game
