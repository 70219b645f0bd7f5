#include "match/powers/rides/GroundRide.h"

#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/rig/RigPreset.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/PowerTools.h"
#include "match/rules/SceneData.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(GroundRide);

namespace {

constexpr float kHighestStep = 1, kDeepestStep = 3, kWidestCrack = 0.35f;
constexpr float kWallHeight = 0.97f;  // railings are a metre high, the deck on the roof 0.95
constexpr float kCatchUp = 1.3f;      // of the top speed
constexpr float kFromWalls = 0.4f;
constexpr double kFall = 1;            // seconds without a ride, else it would catch him in the air
constexpr float kMachineMass = 10000;  // kg: lifts and gates are driven as bodies that no hero can move

// What gives no way: scenery, gates, locked doors. Loose things are passed through.
bool MeetsWall(Vector3 from, Vector3 direction, float length, RayHit& wall) {
  auto meets = [&](LayerMask layers) { return Physics::Ray(from, direction, length, layers, &wall); };
  if (meets({"Environment"})) return true;
  return meets({"Mover", "Dynamic"}) && (!wall.body || wall.body->IsKinematic() || wall.body->mass >= kMachineMass);
}

// Of those that are too high to get onto.
bool FindWall(Vector3 from, Vector3 way, RayHit& wall) {
  return MeetsWall(from + Vector3(0, kWallHeight, 0), way, Length(way) + kFromWalls, wall);
}

}  // namespace

Routine GroundRide::StartUp() {
  co_await Ride::StartUp();
  if (Hero()->IsActive()) trackIsActive.OnChanged.Add(this, &GroundRide::OnActiveChanged);
}

void GroundRide::OnDestroying() {
  Ride::OnDestroying();
  if (Hero()) AimDriver::RemoveFromIgnored(Hero().Get());
}

float GroundRide::ExitHeight() const { return RigPreset::kStandingHeight * Hero()->Body->scale; }

bool GroundRide::GroundRaycast(Vector3 position, RayHit& hit, float depth) const {
  return PowerTools::FindGround(position, depth, hit, Besides());
}

void GroundRide::OnEachFrame() {
  if (IsReady) Hero()->IsActive() ? OnHeroActive() : trackIsActive.Check(isActive);
}

void GroundRide::OnHeroActive() {
  if (HasGroundBroken()) FallOff();
  isActive = IsWanted() && Clock::Now() >= fallsUntil;
  trackIsActive.Check(isActive);
  if (!isActive) return;
  EnergyConsumer->Consume();
  GoAlong();
  if (WasBodyMoved()) StartFromBody();
  Steer();
  StandOn();
}

void GroundRide::GoAlong() {
  if (carrier) targetPosition += carrier->ToWorld(placeOnCarrier) - carriedPosition;
}

// None in the air: it leaps, and begins wherever its hero is.
bool GroundRide::FindOwnGround(RayHit& ground) const {
  constexpr float kAbove = 0.5f, kTouch = 0.3f;
  return GroundRaycast(targetPosition + Vector3(0, kAbove, 0), ground, kAbove + kTouch);
}

bool GroundRide::IsInAir() const {
  RayHit ground;
  return !FindOwnGround(ground);
}

bool GroundRide::IsOverPit() const {
  RayHit ground;
  return IsInAir() && !FindFooting({}, kDeepestStep, ground) && !FindLanding({}, ground);
}

void GroundRide::StandOn() {
  RayHit ground;
  bool isCarried = FindOwnGround(ground) && PowerTools::IsMoving(ground);
  carrier = isCarried ? ground.transform : nullptr;
  if (!carrier) return;
  footing = ground.collider;
  carriedPosition = targetPosition;
  placeOnCarrier = carrier->ToLocal(targetPosition);
}

// Tiles do, below whoever rides on them.
bool GroundRide::HasGroundBroken() const { return isActive && carrier && !(footing && footing->IsActiveAndEnabled()); }

void GroundRide::FallOff() { fallsUntil = Clock::Now() + kFall; }

void GroundRide::Enter(bool disableEnergyCollection) {
  AimDriver::AddToIgnored(Hero().Get());
  TakeBody(disableEnergyCollection);
  StartFromBody();
}

void GroundRide::StartFromBody() {
  carrier = nullptr;
  targetPosition = Hero()->Body->Pelvis.Position();
  targetRotation = Look(Heading());
  RayHit ground;  // who stands goes down without waiting for the stick
  if (GroundRaycast(targetPosition, ground) && ground.distance < kHighestStep) targetPosition = ground.point;
}

void GroundRide::Leave() {
  AimDriver::RemoveFromIgnored(Hero().Get());
  GiveBodyBack();
}

bool GroundRide::IsStickPushed() const { return Length(Hero()->Movement->control->rawDirection) > 0.05f; }

bool GroundRide::ProbeAhead(float& speed, RayHit& ground) {
  HoldActionsOff();
  speed = Lerp(speed, TopSpeed(), Clock::Share(0.2f));
  Vector3 way = Hero()->Movement->control->rawDirection * speed * Clock::Delta();
  if (FindFooting(way, kHighestStep, ground)) return true;
  // There may be a crack, as between a lift and its ledge, into which it would slip.
  return FindFooting(Normalized(way) * kWidestCrack, kHighestStep, ground) || FindFooting(way, kDeepestStep, ground) ||
         FindLanding(way, ground);
}

// Steps count from ground to ground. From the air it comes down to where the fight is, but into no shaft.
bool GroundRide::FindLanding(Vector3 way, RayHit& ground) const {
  constexpr float kDeepestLanding = 10, kBeside = 0.5f;
  return IsInAir() && FindFooting(way, kDeepestLanding, ground) &&
         VolumeExtension::IsInside(SceneData::Inst()->Settings()->walkable, ground.point, kBeside);
}

bool GroundRide::FindFooting(Vector3 way, float deepestStep, RayHit& ground) const {
  return GroundRaycast(ShortOfWalls(targetPosition + way) + Vector3(0, kHighestStep, 0), ground,
                       kHighestStep + deepestStep);
}

Vector3 GroundRide::ShortOfWalls(Vector3 goal) const {
  const Vector3 level(1, 0, 1);
  Vector3 way = (goal - targetPosition) * level;
  RayHit wall;
  if (!FindWall(targetPosition, way, wall)) return goal;
  Vector3 away = Normalized(wall.normal * level);
  way -= away * Dot(way, away);
  if (FindWall(targetPosition, way, wall)) way = {};  // a corner
  return {targetPosition.x + way.x, goal.y, targetPosition.z + way.z};
}

bool GroundRide::IsBehindWall(Vector3 point) const {
  RayHit wall;
  return MeetsWall(targetPosition, point - targetPosition, Distance(targetPosition, point), wall);
}

void GroundRide::HeadFor(Vector3 point) {
  if (point == targetPosition) return;
  targetRotation = Look(point - targetPosition);
  targetPosition = point;
}

void GroundRide::MoveToTarget() {
  const Transform& pelvis = *Hero()->Body->Pelvis.trans;
  float share = Clock::Share(0.5f);
  Vector3 halfway = Lerp(pelvis.Position(), targetPosition, share);
  PlaceBody(MoveTowards(pelvis.Position(), halfway, TopSpeed() * kCatchUp * Clock::Delta()),
            Lerp(pelvis.Rotation(), targetRotation, share));
}

void GroundRide::Strike(game::Hero& victim, float attackMultiplier) {
  victim.Movement->ragdoll->appliedForce = 0;
  Ref<PlayerData> record = Hero()->Character()->Data();
  float damage = record ? record->AttackValue * attackMultiplier : 0;
  victim.Status->AddDamage(DamageInfo::Create(Hero(), DamageType::Magic, DamageFlags::None, damage));
}

}  // namespace game
