#pragma once

#include "engine/base/Curve.h"
#include "match/powers/rides/GroundRide.h"

namespace game {

struct GroundSwimProperties {
  DESCRIBED(GroundSwimProperties)
  FIELD(disableEnergyCollectionWhenActive, bool) = true;
  FIELD(swimmingSpeed, float) = 9;
  FIELD(minAttackInterval, float) = 0.5f;
  FIELD(attackEnergyConsumption, float) = 10;  // nothing reads it
  FIELD(attackRange, float) = 7;
  FIELD(attackMultiplier, float) = 1.5f;
};

// While its button is down the hero swims through the ground. It can leap out twice, and from the air dive at the
// nearest opponent.
class GroundSwim : public GroundRide {
  DESCRIBED(GroundSwim, GroundRide)

 public:
  GroundSwimProperties Props;

  float TopSpeed() const override { return Props.swimmingSpeed; }

 protected:
  Routine StartUp() override;
  LayerMask Besides() const override { return {"Water"}; }
  void OnActiveChanged(bool active) override { active ? SwimPhysicsStart() : SwimPhysicsStop(); }
  void StartFromBody() override;
  void Steer() override;

 private:
  // A jump's or an attack's course, in game time.
  struct Timeline {
    double start, end;
    float Progress() const;  // an empty one is over
  };

  void SwimPhysicsStart();
  void SwimPhysicsStop();
  void SwimPhysicsUpdate();
  void StartAction(Routine action);
  Timeline TakeOff(Vector3 goal, float speedMultiplier);
  void FlyTo(Vector3 point);
  Routine ReachTarget();
  void Land();
  Routine Jump();
  void TryToAttack();
  Routine Attack(Ref<game::Hero> victim);
  void Bite(game::Hero& victim, Vector3 direction);

  FIELD(jumpCurve, Curve) = Curve::Linear(0, 0, 1, 0);    // metres above its start
  FIELD(attackCurve, Curve) = Curve::Linear(0, 0, 1, 1);  // from its start's height to that of the victim's head
  FIELD(jumpDistance, float) = 4;
  FIELD(jumpSpeedMultiplier, float) = 1;
  FIELD(attackSpeedMultiplier, float) = 3;

  float swimSpeed = 0;
  RoutineHandle currentAction;
  int currentJumpIndex = 0;                                                           // jumps since it last swam
  double physicsDelayUntil = 0, nextAttackTime = 0, deactivateTimestamp = -INFINITY;  // game time
};

}  // namespace game
