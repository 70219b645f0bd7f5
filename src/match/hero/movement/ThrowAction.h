#pragma once

#include "match/hero/ActionState.h"
#include "match/hero/InteractableObject.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

class HostileCollider;

// Throws what both hands hold: a thing, at an enemy if one is near, or a hero who has had enough.
class ThrowAction : public RagdollAction {
 public:
  explicit ThrowAction(Hero& hero);

  ActionState IsThrowing;

  int ExecutionOrder() const override { return 20; }
  void Update() override;
  void Destroy() override;

 private:
  bool CanThrow() const;
  void ThrowStart();
  void FindVictim();
  void SwingBack();
  void SwingForward();
  void LetGo();
  void Stop();
  void OnInteractableDestroyed(InteractableObject* ended);

  Ref<InteractableObject> target;  // the load
  Ref<Hero> targetAsHero;          // if it is one
  Ref<Hero> throwAtHero;
  Vector3 throwDirection;
  Vector3 readyingTargetPos;  // above the head
  Ref<HostileCollider> hostileCollider;
};

}  // namespace game
