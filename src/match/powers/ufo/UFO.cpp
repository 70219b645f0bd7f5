/*
 * Turns the pilot's input into the flight of a physical saucer that carries the hero along. Each
 * frame decides whether the saucer is active, and a change of that replicated flag starts or stops
 * the flight. In flight, each physics step picks a target point, corrects it for ground and
 * bounds, steers the body there by velocity and works the beam. Both flags reach clients through
 * hooks that use the same setters, so the renderer hears the same events there. Between flights
 * the saucer is parked, not destroyed.
 */
#include "match/powers/ufo/UFO.h"

#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/controls/NetworkInput.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/net/Hook.h"
#include "match/net/InputState.h"
#include "match/net/sync/NetworkTransform.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/Players.h"
#include "match/powers/PowerTools.h"
#include "match/powers/ufo/UFORenderer.h"
#include "match/rules/SceneData.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(UFOProperties);
REGISTER(UFO);
REGISTER(UFODamageListener);

namespace {

constexpr Vector3 kParkingPlace{0, -215, 0};
constexpr double kLock = 2;              // seconds after a landing or a heavy hit
constexpr float kLookAhead = 1 / 60.0f;  // seconds to the place that it makes for
constexpr float kLeash = 5;              // beyond the last ground, along each level axis
constexpr float kFromBounds = 1.3f;      // a metre, and its way to stop
constexpr float kLoadDepth = 1.5f;       // below the saucer
constexpr float kLoadClearance = 0.6f;   // above the ground, into which the beam would press it
constexpr HandSide kBothHands = HandSide(int(HandSide::Left) | int(HandSide::Right));

// The wanted velocity would cover 0.3 of the remaining distance in one physics step, so a load
// slows down as it comes near. It is set, not added as a force, so heavy and light things rise
// alike.
void Pull(RigidBody& body, Vector3 point) {
  Vector3 wanted = (point - body.GetTransform()->Position()) * 0.3f / Physics::kStep;
  body.SetVelocity(Lerp(body.Velocity(), wanted, Clock::Share(0.5f)));
}

}  // namespace

// ---- Life

void UFO::OnCreate() {
  Ride::OnCreate();
  trans = GetTransform();
  damageListener = Get<UFODamageListener>();
  rigid = Get<RigidBody>();
  netTrans = Get<NetworkTransform>();
  // Last, because it needs the transform and the body found above.
  Park();
}

Routine UFO::StartUp() {
  co_await Ride::StartUp();
  Props = Properties<UFOProperties>();
  // Damage matters only where the hero is simulated, since it is there that the lock ends a
  // flight.
  if (Hero()->IsActive()) {
    damageListener->groupId = Hero()->GetTransform()->Id();
    ModeEventsBase::OnPlayerTookDamage->Add(this, &UFO::OnPlayerTookDamage);
  }
  if (!IsHeadless) {
    rend = Clone(rendererPrefab, Hero()->GetTransform());  // the kill cam shows what is below a hero
    rend->SetUp(this);
  }
  OnReady();
}

void UFO::OnDestroying() {
  Ride::OnDestroying();
  // The input outlives the hero, so without this the player would go on without assistance. The
  // renderer hangs below the hero, not below the saucer, and has to be destroyed by itself.
  if (IsActive()) AssistSteering(true);
  if (rend) Destroy(Ref(rend->GetObject()));
}

void UFO::OnEachFrame() {
  if (!IsReady || !Hero()->IsActive()) return;
  // The lock is written before CanBeUsed() is read below, so a heavy hit ends the flight in the
  // next frame even while the button is held.
  SetCanBeUsed(Clock::Now() > disableUntilTime);
  SetIsActive(IsWanted() && CanBeUsed());
  if (!IsActive()) return;
  EnergyConsumer->Consume();
  // If something else has moved the hero, the saucer goes to him instead of dragging him back, and
  // clients are told to jump. Only then is the body put on its seat.
  if (WasBodyMoved()) {
    StartFromBody();
    netTrans->SendInitial();
  }
  PlaceBody(trans->Position() + kSeat, Quaternion());
}

void UFO::OnPhysicsStep() {
  if (IsReady && IsActive() && Hero()->IsActive()) MovePhysicsUpdate();
}

void UFO::OnPlayerTookDamage(const Hit& hit) {
  // Relies on the order of DamageType: all blows by the body lie between these two values. Any
  // other hit at time 10 keeps the saucer unusable up to time 12.
  bool isMelee = hit.type >= DamageType::Headbutt && hit.type <= DamageType::RightKick;
  if (!isMelee && Hero() == HeroOf(hit.victim)) disableUntilTime = Clock::Now() + kLock;
}

// ---- Replicated values

void UFO::SetIsActive(bool value) {
  // OnEachFrame calls this every frame, so an equal value must end here or the flight would start
  // anew each time.
  if (value == m_isActive || Hook::AssignError()) return;
  m_isActive = value;
  ActiveChanged();
}

void UFO::SetIsLifting(bool value) {
  if (value == m_isLifting || Hook::AssignError()) return;
  m_isLifting = value;
  OnLiftingChanged.RaiseGuarded();
}

void UFO::OnIsActiveChangeHook(bool value) {
  Hook::Apply([&] { SetIsActive(value); });
}
void UFO::OnIsLiftingChangeHook(bool value) {
  Hook::Apply([&] { SetIsLifting(value); });
}

// The body is moved only where the hero is simulated, while the assistance and the event concern
// clients as well. SendInitial() follows the start or stop so that it sends the new place.
void UFO::ActiveChanged() {
  if (Hero() && Hero()->IsActive()) {
    IsActive() ? MovePhysicsStart() : MovePhysicsStop();
    netTrans->SendInitial();  // clients jump, too
  }
  AssistSteering(!IsActive());
  OnActiveChanged.RaiseGuarded();
}

// The assistance would keep the saucer to the ways on the ground.
void UFO::AssistSteering(bool assists) {
  Ref<PlayerData> record = Hero() ? Hero()->Character()->Data() : nullptr;
  // The input is remembered once found, as the record may have lost its player by the time the
  // assistance is to return. It returns only if enableSteeringAssist is set.
  if (record && record->HasNetPlayer()) playerInput = record->NetPlayer()->Input;
  if (playerInput) playerInput->SteeringAssist = assists && playerInput->enableSteeringAssist;
}

// ---- The flight

bool UFO::IsParked() const { return Distance(trans->Position(), kParkingPlace) < 1; }

void UFO::Park() {
  // Kinematic first, so that physics doesn't carry it away from the parking place.
  rigid->SetKinematic(true);
  trans->SetPose(kParkingPlace, Quaternion());
}

void UFO::MovePhysicsStart() {
  TakeBody(Props.disableEnergyCollectionWhenActive);
  StartFromBody();
}

void UFO::StartFromBody() {
  // Until a ray finds ground, the pelvis itself serves as the point that holds the leash. A hit
  // left from the last flight would pull the saucer back there.
  lastHit.point = lastRaycastPos = targetPosition = Hero()->Body->Pelvis.Position();
  altitudeSpeed = 0;
  trans->SetPosition(targetPosition);
  rigid->SetKinematic(false);
}

void UFO::MovePhysicsStop() {
  // The beam goes off while the saucer is still above its victims: parking moves the beam's volume
  // away, and nobody would be found in it to be credited to the pilot.
  Beam(false);
  Park();
  GiveBodyBack();
  disableUntilTime = Clock::Now() + kLock;
}

void UFO::MovePhysicsUpdate() {
  HoldActionsOff();
  Hero()->Movement->grabbing->delayUntil = Hero()->Movement->disableUntil;
  Vector3 position = trans->Position();
  targetPosition = position + Command() * kLookAhead;
  // The bounds come after the leash and have the last word, because the leash may shift the
  // target.
  KeepOnLeash(position);
  KeepInBounds(position);
  Beam(Hero()->Input->Lift.State);
  // With a step of 1/50 s, a command of 8 m/s puts the target 0.133 m ahead, and 0.75 of that in
  // one step makes 5 m/s.
  Vector3 wanted = (targetPosition - position) * 0.75f / Physics::kStep;
  rigid->SetVelocity(Lerp(rigid->Velocity(), wanted, Clock::Share(0.35f)));
  RightItself();
}

Vector3 UFO::Command() {
  const InputState& input = *Hero()->Input;
  // Jump wins if both are held; with neither the climb fades to zero.
  float climb = input.Jump.State ? Props.ySpeed : input.Dive.State ? -Props.ySpeed : 0;
  moveSpeed = Lerp(moveSpeed, Props.xzSpeed, Clock::Share(0.2f));
  altitudeSpeed = Lerp(altitudeSpeed, climb, Clock::Share(0.5f));
  return Hero()->Movement->control->rawDirection * moveSpeed + Vector3(0, altitudeSpeed, 0);
}

bool UFO::GroundRaycast(Vector3 position, RayHit& hit) { return PowerTools::FindGround(position, 30, hit); }

void UFO::KeepOnLeash(Vector3 position) {
  if (Distance(position, lastRaycastPos) > 0.15f) {
    lastRaycastPos = position;
    // The ray starts 5 above the saucer, so ground that it has sunk into or skims is still found.
    // A miss keeps the last hit, which is what lets the saucer go only a little way out over a
    // chasm.
    if (RayHit hit; GroundRaycast(position + Vector3(0, 5, 0), hit)) lastHit = hit;
  }
  // With the last ground at x = 10, the target's x stays between 5 and 15. Height has no leash.
  for (int axis : {0, 2})
    targetPosition[axis] = std::clamp(targetPosition[axis], lastHit.point[axis] - kLeash, lastHit.point[axis] + kLeash);
}

// Whoever leaves them is taken out of the match. Each axis by itself: it slides along them, and passes from box to box.
void UFO::KeepInBounds(Vector3 position) {
  for (int axis : {0, 1, 2}) {
    Vector3 ahead = position;
    // With a border at x = 50, a saucer at 48.8 that heads outwards tests 50.1 and is stopped on
    // that axis; heading back it tests 47.5 and is free.
    ahead[axis] += std::copysign(kFromBounds, targetPosition[axis] - position[axis]);
    if (!VolumeExtension::IsInside(SceneData::Inst()->Settings()->bounds, ahead)) targetPosition[axis] = position[axis];
  }
}

// Degrees as radians in a second: that is upright in about one step.
void UFO::RightItself() {
  Vector3 tilt = EulerAngles(FromTo(trans->Up(), Vector3::Up()));
  // The remainder turns 350 degrees into -10, so that it rights itself the short way round. Zero
  // about the vertical axis stops any spin.
  rigid->SetAngularVelocity({std::remainder(tilt.x, 360.0f), 0, std::remainder(tilt.z, 360.0f)});
}

// ---- The beam

void UFO::Beam(bool isOn) {
  // Runs in every physics step; while off it does nothing, except once to let go of what it held.
  if (!isOn && !IsLifting()) return;
  SetIsLifting(isOn);
  game::Hero* pilot = Hero().Get();
  for (ChickenObject& chicken : ChickenObject::Container->ItemsList)
    if (isOn && IsInBeam(chicken.GetTransform()->Position()))
      chicken.LiftedBy.SetPickedUpBy(pilot, kBothHands);
    else
      chicken.LiftedBy.SetDroppedBy(pilot, kBothHands);
  if (isOn) return Attract();
  for (game::Hero& hero : *game::Hero::Spawned)  // where they fall is the pilot's doing
    if (!IsTeammate(hero) && IsInBeam(hero.Body->Pelvis.Position()))
      hero.Status->IndirectlyAttackedBy.SetAggressor(pilot);
}

void UFO::Attract() {
  Vector3 point = trans->Position() - Vector3(0, kLoadDepth, 0);
  // Over ground at 0, a saucer at 1.8 would hold its load at 0.3; this raises the point to 0.6.
  if (RayHit ground; GroundRaycast(trans->Position(), ground))
    point.y = std::max(point.y, ground.point.y + kLoadClearance);
  // The saucer's own listener is left out, lest the beam pull the saucer down.
  for (InteractableObject& thing : InteractableObject::SpawnedObjectsOnly->ItemsList)
    if (&thing != damageListener.Get() && thing.rigid && thing.IsActiveAndEnabled() &&
        IsInBeam(thing.trans->Position()))
      Pull(*thing.rigid, point);
  for (game::Hero& hero : *game::Hero::Spawned) {
    if (!CanPickUp(hero) || !IsInBeam(hero.Body->Pelvis.Position())) continue;
    hero.Status->IndirectlyAttackedBy.SetAggressor(Hero().Get());
    // All parts make for the same point, so the body comes up as a whole instead of hanging by one
    // limb.
    for (BodyPart* part : hero.Body->All) Pull(*part->rigid, point);
  }
}

bool UFO::IsTeammate(game::Hero& hero) const { return hero.Character()->TeamID() == Hero()->Character()->TeamID(); }

bool UFO::CanPickUp(game::Hero& hero) const {
  if (Hero() == &hero || (IsTeammate(hero) && !Props.pickUpTeammates)) return false;
  HealthState state = hero.Character()->HealthState();
  // Someone who is neither healthy nor dead can be lifted even if pickUpHealthyPlayers is off.
  return state == HealthState::Healthy ? Props.pickUpHealthyPlayers : state != HealthState::Dead;
}

// ---- Blows

void UFODamageListener::OnCreate() {
  DamagableObject::OnCreate();
  ufo = Get<UFO>();
}

void UFODamageListener::ReceiveDamage(DamageInfo info) {
  // Goes to the pelvis, so that the pilot's own body deals with the blow. Before the saucer is
  // ready, or where the hero isn't simulated, the blow is dropped.
  if (ufo->IsReady && ufo->Hero()->IsActive()) ufo->Hero()->Body->Pelvis.controller->ReceiveDamage(info);
}

}  // namespace game
