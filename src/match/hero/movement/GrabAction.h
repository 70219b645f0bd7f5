#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/InteractableObject.h"
#include "match/hero/movement/HeroState.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

class NetworkSceneObject;

// Reaches for what the hero aims at while the button is held, and carries it.
class GrabAction : public RagdollBreakableAction {
 public:
  explicit GrabAction(Hero& hero);

  ActionState IsGrabbing;
  Ref<InteractableObject> grabTarget;

  int ExecutionOrder() const override { return 50; }
  void Update() override;
  void Reset() override;
  void Destroy() override;

 private:
  void DropWhatIsGone();
  void OnTakenAway(NetworkSceneObject* thing);
  void FindTarget();
  void RaiseArms();
  void Carry(Side side);
  void Reach(Side side);
  void BendDown();

  float grabSqrDistance = std::numeric_limits<float>::max();  // level, from the breast to the target's edge
};

}  // namespace game
