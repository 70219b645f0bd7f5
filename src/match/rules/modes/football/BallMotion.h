#pragma once

#include "engine/physics/RigidBody.h"
#include "match/rules/modes/football/BallPath.h"
#include "match/rules/modes/football/BallStateBase.h"
#include "models/MinMax.h"

namespace game {

class DigitalState;
class Goalpost;
class Hero;

// The ball in flight: it is turned towards its path, while gravity, drag and whatever it hits act as ever. Angles are
// in degrees.
class BallMotion : public BallStateBase {
 public:
  BallPath path{8};

  void Start() override;
  void Update() override;

 protected:
  BallMotion(BallController& controller, MinMaxFloat velocityRange, float maxAngleAdjustmentPerMeter = 9);

  // A bot's kick: the longer the button was held, the harder.
  struct Kick {
    float power;  // 0 to 1
    Vector3 direction, target;
  };
  Kick TakeAim(Hero& hero, const DigitalState& button, float maxTurn);
  static void AimAhead(Kick& kick, Vector3 from);                           // at nothing in particular
  Vector3 PlanArc(const Kick& kick, float maxStartAngle, float leastRise);  // gives the tangent at its start
  void Swing(Hero& hero, Vector3 way) const;                                // his knee goes after the ball

  static constexpr float maxAngularVelocity = 1800;  // in a second
  const MinMaxFloat velocityRange;
  float startVelocity = 30;

 private:
  const float maxAngleAdjustmentPerMeter;
  Vector3 prevVelocityNormal;
};

// A bot shoots at the goal.
class ShootingBall : public BallMotion {
 public:
  explicit ShootingBall(BallController& controller) : BallMotion(controller, {14, 28}) {}

  Ref<Goalpost> shootTarget;

  void Shoot(Hero& hero);
  void Finish() override { shootTarget = nullptr; }

 private:
  static constexpr MinMaxFloat distanceToAccuracy{4, 20};
  static constexpr float maxStartAngle = 25;
};

// A bot passes to the mate who is most nearly ahead.
class PassingBall : public BallMotion {
 public:
  explicit PassingBall(BallController& controller) : BallMotion(controller, {14, 22}) {}

  Ref<Hero> fromHero, toHero;

  void Pass(Hero& hero);
  Ref<Hero> FindPassTarget(Hero& hero, Vector3 direction) const;
  void Finish() override { fromHero = toHero = nullptr; }

 private:
  static constexpr float maxStartAngle = 70;
};

// Where the stick aims. A weak strike stays on the ground and curls; a strong one rises, and keeps to the way of the
// run.
class StrikingBall : public BallMotion {
 public:
  static constexpr float maxPathDistance = 8, maxAerialHeight = 4, aerialDirectionY = 0.75f;
  static constexpr float minPowerForAerialStrike = 0.5f;
  static constexpr MinMaxFloat angleAdjustmentOverPower{135, 45}, startAngleOverPower{90, 10};

  explicit StrikingBall(BallController& controller) : BallMotion(controller, {10, 30}, angleAdjustmentOverPower.min) {}

  Ref<Hero> fromHero;

  // For the strike, and for its preview. The aim's length is its power.
  static void CalculatePath(BallPath& path, Vector3 start, Vector3 aim, Vector3 moveDirection);
  void Strike(Hero& hero, Vector3 aim);
  void Finish() override { fromHero = nullptr; }
};

}  // namespace game
