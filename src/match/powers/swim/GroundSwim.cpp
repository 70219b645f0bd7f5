/*
 * Moves a swimming hero by setting a target position and rotation, which Steer hands to
 * MoveToTarget at the end of its work. On the ground SwimPhysicsUpdate sets them from a probe
 * ahead. Jump and Attack are routines that set them through FlyTo, and TakeOff holds the probe off
 * until their flight is over. StartAction stops the former routine first, so that two never write
 * the same target.
 */
#include "match/powers/swim/GroundSwim.h"

#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"
#include "match/powers/PowerTools.h"
#include "match/rules/SceneData.h"
#include "models/HeroConfig.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(GroundSwimProperties);
REGISTER(GroundSwim);

namespace {

constexpr double kReentryTime = 0.5;  // seconds
constexpr float kReentryPrice = 15;
// While currentJumpIndex is at or above kMostJumps no jump starts, so 99 bars jumping outside the
// arena.
constexpr int kMostJumps = 2, kCreeping = 99;
constexpr float kCreepingSpeed = 1.8f;  // m/s, outside the arena
constexpr float kLeastAttackHeight = 1;
constexpr double kAttackLock = 10;  // seconds; it stays when an attack is cut short
constexpr double kPauseAfterBite = 0.08, kNoDizzinessAfterDizziness = 1;
constexpr float kBiteImpulse = 1200;

}  // namespace

Routine GroundSwim::StartUp() {
  co_await GroundRide::StartUp();
  Props = Properties<GroundSwimProperties>();
  OnReady();
}

void GroundSwim::SwimPhysicsStart() {
  Enter(Props.disableEnergyCollectionWhenActive);
  currentJumpIndex = 0;
  // Leaving at 10.0 s and entering again at 10.3 s costs 15 energy; at 10.5 s it is free. The
  // timestamp starts at minus infinity, so the first entry costs nothing.
  if (Clock::Now() - deactivateTimestamp < kReentryTime) Hero()->Status->ModifyEnergy(-kReentryPrice);
}

void GroundSwim::StartFromBody() {
  // A jump or attack left running would go on overwriting the target after the new start.
  Stop(currentAction);
  GroundRide::StartFromBody();
}

void GroundSwim::SwimPhysicsStop() {
  Stop(currentAction);
  swimSpeed = 0;
  Leave();
  deactivateTimestamp = Clock::Now();
}

void GroundSwim::Steer() {
  // During a flight, and 0.05 s beyond, the probe would pull the target back to the ground.
  if (IsStickPushed() && Clock::Now() > physicsDelayUntil) SwimPhysicsUpdate();
  // The second press may come in mid-air and then replaces the first jump. With the jumps used up,
  // a press falls through to the attack check.
  if (Hero()->Input->Jump.WentDown() && currentJumpIndex < kMostJumps) {
    ++currentJumpIndex;
    StartAction(Jump());
  } else if (Hero()->Input->Hit.WentDown()) {
    TryToAttack();
  }
  MoveToTarget();
}

void GroundSwim::SwimPhysicsUpdate() {
  RayHit ground;
  if (!ProbeAhead(swimSpeed, ground)) {
    if (IsInAir()) FallOff();  // it has leapt out over a pit
    return;
  }
  // Water counts as arena wherever it lies; other ground must be inside the scene's bounds.
  bool isInArena = ground.collider->GetObject()->Layer() == Constants::Layers->WATER ||
                   VolumeExtension::IsInside(SceneData::Inst()->Settings()->bounds, ground.point);
  // Outside, the target creeps: in a frame of 0.02 s it moves at most 3.6 cm.
  HeadFor(isInArena ? ground.point : MoveTowards(targetPosition, ground.point, kCreepingSpeed * Clock::Delta()));
  currentJumpIndex = isInArena ? 0 : kCreeping;
}

// ---- Through the air

float GroundSwim::Timeline::Progress() const {
  // An empty timeline has start equal to end, and this test keeps it from dividing by zero.
  return Clock::Now() >= end ? 1 : float((Clock::Now() - start) / (end - start));
}

void GroundSwim::StartAction(Routine action) {
  Stop(currentAction);
  currentAction = Start(std::move(action));
}

GroundSwim::Timeline GroundSwim::TakeOff(Vector3 goal, float speedMultiplier) {
  float speed = Props.swimmingSpeed * speedMultiplier;
  // At the default speed of 9 a level jump of 4 m takes about 0.44 s; an attack, three times as
  // fast, covers 7 m in about 0.26 s.
  Timeline timeline{Clock::Now(), Clock::Now() + (speed > 0 ? Distance(targetPosition, goal) / speed : 0)};
  physicsDelayUntil = timeline.end + 0.05;
  return timeline;
}

void GroundSwim::FlyTo(Vector3 point) {
  constexpr float kTurnsFrom = 6;  // m/s
  point = ShortOfWalls(point);
  // Compares with the point already held short of walls, so a blocked or very slow flight keeps
  // its rotation instead of turning along a tiny step.
  if (Distance(point, targetPosition) > kTurnsFrom * Clock::Delta()) targetRotation = Look(point - targetPosition);
  targetPosition = point;
}

Routine GroundSwim::ReachTarget() {
  while (Distance(Hero()->Body->Pelvis.Position(), targetPosition) > 0.05f) co_await NextFrame();
}

void GroundSwim::Land() {
  SwimPhysicsUpdate();
  targetRotation = Look(Heading());
}

Routine GroundSwim::Jump() {
  const Vector3 start = targetPosition;
  Vector3 end = start + Heading() * jumpDistance;
  // The height found here changes only the length, and so the duration, of the flight; the path's
  // own height comes from jumpCurve, counted from the start.
  if (RayHit hit; PowerTools::FindGround(end + Vector3::Up(), 10, hit)) end.y = hit.point.y;
  const Timeline timeline = TakeOff(end, jumpSpeedMultiplier);
  for (float t = 0; t < 0.99f;) {
    t = timeline.Progress();
    Vector3 point = Lerp(start, end, t);
    FlyTo({point.x, start.y + jumpCurve.Evaluate(t), point.z});
    co_await NextFrame();
  }
  co_await ReachTarget();
  Land();
}

void GroundSwim::TryToAttack() {
  RayHit ground;
  if (Clock::Now() < nextAttackTime || !GroundRaycast(targetPosition, ground)) return;
  if (ground.distance < kLeastAttackHeight) return;
  Ref<game::Hero> victim = PowerTools::NearestEnemy(*Hero(), Hero()->Body->Pelvis.Position(), Props.attackRange);
  if (!victim) return;
  nextAttackTime = Clock::Now() + kAttackLock;
  StartAction(Attack(victim));
}

Routine GroundSwim::Attack(Ref<game::Hero> victim) {
  Vector3 head;
  // Each call refreshes head, and the last known place remains once the victim is gone. The first
  // call, on the next line, must come before TakeOff reads head.
  auto follow = [&] { return head = victim ? victim->Body->Head.Position() : head; };  // he may be gone meanwhile
  const Vector3 start = targetPosition, direction = Normalized(follow() - start);
  const Timeline timeline = TakeOff(head, attackSpeedMultiplier);
  for (float t = 0; t < 1;) {
    // Squaring makes the dive gather speed: at half the time it has covered a quarter of the way.
    t = timeline.Progress() * timeline.Progress();
    Vector3 point = Lerp(start, follow(), t);
    FlyTo({point.x, Lerp(start.y, head.y, attackCurve.Evaluate(t)), point.z});
    PlaceBody(targetPosition, targetRotation);
    // The last step does not wait, so the bite falls in the frame of arrival.
    if (t < 1) co_await NextFrame();
  }
  if (victim && !IsBehindWall(head)) Bite(*victim, direction);
  co_await Seconds(kPauseAfterBite);

  // Replaces the long lock set in TryToAttack, so the usual interval runs from the end of the
  // pause.
  nextAttackTime = Clock::Now() + Props.minAttackInterval;
  targetPosition = ShortOfWalls(follow() + Vector3(direction.x, -1, direction.z));
  targetRotation = targetRotation * Euler(45, 0, 0);
  co_await ReachTarget();
  Land();
}

void GroundSwim::Bite(game::Hero& victim, Vector3 direction) {
  victim.Body->Head.Impulse(Vector3(direction.x, 0, direction.z) * kBiteImpulse);
  Strike(victim, Props.attackMultiplier);
  double& dizzyUntil = victim.Movement->disableUntil;
  // A victim dizzy until 20 s can be made dizzy again only after 21 s; the push and the strike
  // apply regardless.
  if (Clock::Now() > dizzyUntil + kNoDizzinessAfterDizziness)
    dizzyUntil = Clock::Now() + victim.Movement->ragdoll->Config().dizzinessDuration;
}

}  // namespace game
