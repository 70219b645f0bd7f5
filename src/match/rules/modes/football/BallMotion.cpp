/*
 * Plans the ball's curved flights and steers it along them. Shoot, Pass and Strike each set
 * startVelocity and a four-point path, then make their state current, which runs Start to launch
 * the ball. From then on Update bends the velocity towards the path each physics step until the
 * flight ends and the ball goes idle. Bots' shots and passes share TakeAim, AimAhead and PlanArc,
 * whereas a strike computes its path from an aim vector.
 */
#include "match/rules/modes/football/BallMotion.h"

#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "foundation/core/Tools.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/DartBallAction.h"
#include "match/rules/modes/football/Goalpost.h"

namespace game {

BallMotion::BallMotion(BallController& controller, MinMaxFloat velocityRange, float maxAngleAdjustmentPerMeter)
    : BallStateBase(controller), velocityRange(velocityRange), maxAngleAdjustmentPerMeter(maxAngleAdjustmentPerMeter) {
  // Raises the body's spin limit so that Start's spin is not cut short. Taking the larger value
  // keeps one state from lowering what another has set on the same body.
  float& limit = controller.rigid->maxAngularVelocity;
  limit = std::max(limit, maxAngularVelocity * kDegToRad);
}

// The more its path bends, the more it spins.
void BallMotion::Start() {
  constexpr float kFullSpinAngle = 20;
  const Vector3 tangent = Normalized(path.p1 - path.p0), chord = Normalized(path.p3 - path.p0);
  // Both factors run from 0 to 1: a launch speed halfway through the range with a 10 degree bend
  // gives 0.5 * 0.5, a quarter of the full spin.
  const float spin = velocityRange.InverseLerp(startVelocity) * std::min(Angle(tangent, chord) / kFullSpinAngle, 1.0f);
  controller.rigid->SetVelocity(tangent * startVelocity);
  controller.rigid->SetAngularVelocity(Cross(chord, Vector3::Right()) * (spin * maxAngularVelocity * kDegToRad));
  prevVelocityNormal = tangent;
}

void BallMotion::Update() {
  constexpr float kLookAhead = 0.5f;
  const Vector3 place = controller.Position(), velocity = controller.rigid->Velocity(), way = Normalized(velocity);
  const float speed = Length(velocity);
  // A dot product below 0.3 means a turn of more than about 72 degrees since the last step, which
  // steering alone is not expected to cause.
  const bool hasBounced = Dot(way, prevVelocityNormal) < 0.3f;
  // Also ends when the ball falls below half the range's minimum speed: with a minimum of 10,
  // below 5. A path shorter than the look-ahead leaves nothing to steer along.
  if (speed < velocityRange.min / 2 || hasBounced || path.TotalDistance < kLookAhead)
    return controller.SetState(nullptr);
  // Times on the path run from 0 to 1, so the look-ahead is divided by its length: at 0.4 on a
  // path 10 long, it aims for 0.45. Past 1 the ball is let go, just before the path's end.
  const float ahead = path.GetClosestTimeOnPath(place) + kLookAhead / path.TotalDistance;
  if (ahead > 1) return controller.SetState(nullptr);
  const Vector3 wanted = Normalized(path.GetPositionAtTime(ahead) - place);
  // The turn is limited per metre, and speed * kStep is the distance covered in a step, so a fast
  // ball may turn more per step yet bends no tighter.
  controller.rigid->SetVelocity(
      RotateTowards(velocity, wanted, maxAngleAdjustmentPerMeter * speed * Physics::kStep, 0));
  prevVelocityNormal = way;
}

void BallMotion::Swing(Hero& hero, Vector3 way) const {
  // Needs path.p0, so it comes after the path is made. A hero without this action just does not
  // swing.
  if (auto* knee = hero.Movement->GetAction<DartBallAction>()) knee->Dart(path.p0 + way, 0.1f, 50);
}

// ---- The bots' kicks

BallMotion::Kick BallMotion::TakeAim(Hero& hero, const DigitalState& button, float maxTurn) {
  constexpr float kFullPowerSeconds = 0.4f;
  // 0.2 seconds give half power; 0.4 or more give full power.
  const float power = Clamp01(button.TimeSincePrevStateUpdate() / kFullPowerSeconds);
  startVelocity = velocityRange.Lerp(power);
  const Vector3 toBall = Normalized(Tools::SetY(controller.Position() - hero.Body->Anchor.Position(), 0));
  // Starts from the level direction to the ball and turns towards the hero's steering by at most
  // maxTurn degrees.
  return {power, RotateTowards(toBall, hero.Movement->control->direction, maxTurn, 1), {}};
}

void BallMotion::AimAhead(Kick& kick, Vector3 from) {
  // For a kick without a target: power 0.5 gives a rise of 0.25 and a target 4.5 times the
  // direction away.
  kick.direction.y = kick.power / 2;
  kick.target = from + kick.direction * (kick.power * 5 + 2);
}

// At its end it bends back by as much as it leaves the straight way at its start.
Vector3 BallMotion::PlanArc(const Kick& kick, float maxStartAngle, float leastRise) {
  const Vector3 start = controller.Position(), chord = Normalized(kick.target - start);
  const Vector3 leaving =
      Tools::SetY(RotateTowards(kick.direction, chord, maxStartAngle, 0), std::max(chord.y, leastRise));
  const Vector3 arriving = FromTo(leaving, chord) * -chord;
  const float half = Distance(start, kick.target) / 2;
  // Both inner points lie half the distance along their directions, so a target 12 away uses 6.
  path.Create(start, start + leaving * half, kick.target + arriving * half, kick.target);
  return leaving;
}

void ShootingBall::Shoot(Hero& hero) {
  const Vector3 start = controller.Position();
  Kick kick = TakeAim(hero, hero.Input->Hit, 5);
  shootTarget = Goalpost::FindOpposer(hero.Character()->TeamID());
  if (shootTarget) {
    // Nearer shots are more accurate, with a random third either way: a base of 0.75 ends between
    // 0.5 and 1.
    float accuracy = 1 - distanceToAccuracy.InverseLerp(Distance(start, shootTarget->GetTransform()->Position()));
    accuracy += Random::Float(-accuracy / 3, accuracy / 3);
    kick.target = shootTarget->GetShootPoint(start, kick.direction, kick.power, accuracy);
  } else {
    AimAhead(kick, start);
  }
  // A least rise of -1 has no effect, as a unit chord never falls below it.
  const Vector3 tangent = PlanArc(kick, maxStartAngle, -1);
  // The path and startVelocity must be ready by now, because this calls Start, which reads both.
  controller.SetState(this);
  controller.events.Add(FootballShootEvent(hero.Character()->ControllerID()));
  Swing(hero, tangent);
}

Ref<Hero> PassingBall::FindPassTarget(Hero& hero, Vector3 direction) const {
  Ref<Hero> best;
  float least = INFINITY;
  for (Hero& mate : *Hero::Spawned) {
    const NetworkCharacter& character = *mate.Character();
    if (&mate == &hero || character.TeamID() != hero.Character()->TeamID() || !character.HasData() ||
        character.Data()->IsIgnored() || !character.Data()->Connected() ||
        character.HealthState() != HealthState::Healthy)
      continue;
    // The smallest angle wins however wide it is, so a lone mate behind the hero is still chosen.
    // On a tie the first one found stays.
    const float angle = Angle(direction, mate.Body->Pelvis.Position() - controller.Position());
    if (angle < least) least = angle, best = &mate;
  }
  return best;
}

void PassingBall::Pass(Hero& hero) {
  constexpr float kLobbedFrom = 0.3f;
  const Vector3 start = controller.Position();
  Kick kick = TakeAim(hero, hero.Input->Jump, 45);
  toHero = FindPassTarget(hero, kick.direction);
  if (toHero) {  // before him, where he will be
    BodyPart& pelvis = toHero->Body->Pelvis;
    kick.target = pelvis.Position() + pelvis.Forward() * 0.8f;
    // Estimates the flight with a 1.2 allowance: 12 units at speed 20 take 0.72 seconds. A mate
    // running at 2 is then led by 1.44, and the lead is capped at 2.
    const float flight = Distance(start, kick.target) / startVelocity * 1.2f;
    kick.target += ClampLength(Tools::SetY(pelvis.rigid->Velocity(), 0) * flight, 2);
  } else {
    AimAhead(kick, start);
  }
  // From power 0.3 on, the power itself is the least rise, so 0.5 lobs the ball; weaker passes
  // only avoid starting downwards.
  const Vector3 tangent = PlanArc(kick, maxStartAngle, kick.power >= kLobbedFrom ? kick.power : 0);
  fromHero = &hero;
  controller.SetState(this);
  controller.events.Add(
      FootballPassEvent(hero.Character()->ControllerID(), toHero ? toHero->Character()->ControllerID() : 0));
  Swing(hero, tangent);
}

// ---- The strike

void StrikingBall::CalculatePath(BallPath& path, Vector3 start, Vector3 aim, Vector3 moveDirection) {
  constexpr float kWidestTurn = 120;
  // Up to minPowerForAerialStrike the strike stays level; from there aerial grows to 1 at full
  // power. If that minimum were 0.5, a power of 0.75 would give half the height.
  const float power = Length(aim), aerial = InverseLerp(minPowerForAerialStrike, 1.0f, power);
  // The aim may turn the ball away from the hero's movement only by an angle that depends on
  // aerial, and by no more than 120 degrees.
  const Vector3 way =
      RotateTowards(moveDirection, Normalized(aim), std::min(angleAdjustmentOverPower.Lerp(aerial), kWidestTurn), 1);
  const Vector3 leaving = RotateTowards(moveDirection, way, startAngleOverPower.Lerp(aerial), 0);
  const Vector3 end = start + Tools::SetY(way * (power * maxPathDistance), aerial * maxAerialHeight);
  const float half = Distance(start, end) / 2;
  const Vector3 afterStart = start + Tools::SetY(leaving, aerial * aerialDirectionY) * half;
  // The last inner point lies from the end back towards the second point, so the ball arrives as
  // if coming from there.
  path.Create(start, afterStart, end + Normalized(afterStart - end) * half, end);
}

void StrikingBall::Strike(Hero& hero, Vector3 aim) {
  aim = ClampLength(aim, 1);  // a peer may push both axes to their ends
  fromHero = &hero;
  // The clamp above keeps this length within 0 to 1, so an overlong aim gives no extra speed or
  // distance.
  startVelocity = velocityRange.Lerp(Length(aim));
  CalculatePath(path, controller.Position(), aim, hero.Movement->control->direction);
  controller.SetState(this);
  controller.events.Add(FootballStrikeEvent(hero.Character()->ControllerID()));
  Swing(hero, Normalized(path.p1 - path.p0));
}

}  // namespace game
