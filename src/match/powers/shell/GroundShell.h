#pragma once

#include "match/powers/rides/GroundRide.h"

namespace game {

class GroundShellCollider;

struct GroundShellProperties {
  DESCRIBED(GroundShellProperties)
  FIELD(disableEnergyCollectionWhenActive, bool) = true;
  FIELD(moveSpeed, float) = 9;
  FIELD(attackMultiplier, float) = 1.5f;
};

// While its button is down the hero is a shell that slides along the ground and bowls opponents over.
class GroundShell : public GroundRide {
  DESCRIBED(GroundShell, GroundRide)

 public:
  GroundShellProperties Props;

  float TopSpeed() const override { return Props.moveSpeed; }
  void Hit(game::Hero& target);

 protected:
  Routine StartUp() override;
  void OnActiveChanged(bool active) override { active ? MovePhysicsStart() : MovePhysicsStop(); }
  void Steer() override;

 private:
  void MovePhysicsStart();
  void MovePhysicsStop();
  void MovePhysicsUpdate();

  Ref<GroundShellCollider> shellCollider;
  float moveSpeed = 0;
  double lastDeactivateTime = -INFINITY;  // game time
};

// The trigger around a shell, on the host.
class GroundShellCollider : public Component {
  DESCRIBED(GroundShellCollider, Component)

 public:
  Ref<GroundShell> Super;

  void OnTriggerBegin(Collider& other) override;

 private:
  Map<int, double> collisionTimestamps;  // game time of the last hit, by hero
};

}  // namespace game
