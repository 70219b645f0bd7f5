/*
 * Throws what both hands hold in one timed swing. A hit while lifting starts it, and Update then
 * picks the phase by the time elapsed: the load is drawn behind the head until 0.2 s, flung
 * forward until 0.3 s, then released and steered until it harms someone or 0.8 s have passed. The
 * load stays in target from ThrowStart to Stop, which clears the state for the next throw.
 */
#include "match/hero/movement/ThrowAction.h"

#include "engine/physics/Physics.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/HostileCollider.h"
#include "match/hero/movement/Movement.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"

namespace game {

namespace {

constexpr float kHeaviest = 160;  // kg, for a hero of usual size
constexpr float kSight = 15;
constexpr double kForward = 0.2, kRelease = 0.3, kEnd = 0.8;  // seconds from the start
constexpr float kArmHold = 20;                                // as in WalkAction

// Back: the load goes to a place above and behind the head, and covers so much of the way in each step.
constexpr float kBehindHead = 0.5f, kAboveHead = 0.8f, kBackShare = 0.3f;

// Forward: kg m/s in each step and hand. What flings the load presses the shoulder down, and the anchor bears the
// chest, so the thrower stays on the ground.
constexpr float kBrace = 180, kFlingUp = 180, kFlingAhead = 90;
constexpr float kVictimAhead = 0.5f;  // who is knocked out is pushed by 1 m/s upwards, and so much ahead

// Off it goes
constexpr float kThrowSpeed = 16;                     // m/s, on top of what it has
constexpr float kSlowestHit = 4, kDangerousTime = 1;  // m/s, s

Ref<Hero> HeroOf(const Ref<InteractableObject>& object) {
  auto* part = dynamic_cast<BodyPartController*>(object.Get());
  return part ? part->hero : nullptr;
}

}  // namespace

ThrowAction::ThrowAction(Hero& hero) : RagdollAction(hero) {
  if (hero.IsActive()) InteractableObject::OnDestroyed->Add(this, &ThrowAction::OnInteractableDestroyed);
}

void ThrowAction::Destroy() { InteractableObject::OnDestroyed->Remove(this, &ThrowAction::OnInteractableDestroyed); }

void ThrowAction::OnInteractableDestroyed(InteractableObject* ended) {
  // Update dereferences target in every phase, so the throw must end together with its load.
  if (IsThrowing && target == ended) Stop();
}

void ThrowAction::Update() {
  if (!IsThrowing && input.Lift.State && input.Hit.JustDown() && CanThrow()) ThrowStart();
  if (!IsThrowing) return;

  throwDirection = movement.control->direction;
  // Aimed anew in each step, from the load to the head, so the throw follows an enemy who moves.
  if (throwAtHero) throwDirection = Normalized(throwAtHero->Body->Head.Position() - target->GetTransform()->Position());
  double elapsed = IsThrowing.TimeElapsed();
  if (elapsed < kForward) return SwingBack();
  if (elapsed < kRelease) return SwingForward();
  // This hangs on the grip, not on the time alone: it comes in the first step past the swing that
  // still finds the hands full.
  if (Body().HoldsSomething()) LetGo();
  // Stop clears target, so it has to return before the line below uses it.
  if (elapsed >= kEnd || (hostileCollider && !hostileCollider->harmedTargetTimestamps.IsEmpty())) return Stop();
  // Only the heading changes: a load at 16 m/s keeps its 16 m/s but turns to throwDirection.
  target->rigid->SetVelocity(throwDirection * Length(target->rigid->Velocity()));
}

bool ThrowAction::CanThrow() const {
  const BodyParts& body = Body();
  const Ref<InteractableObject>&load = body.leftGrabObject, &other = body.rightGrabObject;
  // Both hands must hold parts of the same group, so two separate things can't be thrown together.
  if (!load || !other || load->groupId != other->groupId || !load->rigid || load->Has(Property::NotThrowable))
    return false;
  // Large heroes may throw more, small ones no less: at scale 1.5 the limit is 240 kg, at 0.5
  // still 160.
  if (load->rigid->mass >= kHeaviest * std::max(body.scale, 1.0f)) return false;
  Ref<Hero> lifted = HeroOf(load);
  return !lifted || lifted->Character()->HealthState() != HealthState::Healthy;
}

void ThrowAction::ThrowStart() {
  target = Body().leftGrabObject;
  targetAsHero = HeroOf(target);
  // Only things seek an enemy; a thrown hero flies where the controls point. FindVictim sets
  // nothing if nobody is in sight, and relies on Stop having cleared throwAtHero.
  if (!targetAsHero) FindVictim();
  IsThrowing.SetValue(true);
}

void ThrowAction::FindVictim() {
  float nearest = kSight * kSight;
  for (Hero& other : *Hero::Spawned) {
    if (other.Character()->HealthState() != HealthState::Healthy ||
        other.Character()->TeamID() == hero.Character()->TeamID())
      continue;
    float distance = LengthSquared(other.Body->Breast.Position() - Body().Breast.Position());
    if (distance >= nearest) continue;
    nearest = distance;
    throwAtHero = &other;
  }
}

void ThrowAction::SwingBack() {
  BodyParts& body = Body();
  Vector3 back(-throwDirection.x, 1, -throwDirection.z);
  for (BodyPart* part : {&body.LeftShoulder, &body.LeftArm, &body.RightShoulder, &body.RightArm})
    part->ATV1(part->Up(), back, kArmHold);
  // The press that started the throw is still fresh in its first step, which fixes the place;
  // later steps keep it unless hit is pressed again.
  if (input.Hit.JustDown())
    readyingTargetPos =
        body.Head.Position() + Vector3(-kBehindHead * throwDirection.x, kAboveHead, -kBehindHead * throwDirection.z);
  Vector3 way = readyingTargetPos - target->GetTransform()->Position();
  // Dividing by the step makes a speed of the distance. With 1 m to go the load covers 0.3 m, then
  // 0.21 m of the remaining 0.7, and so slows down as it arrives.
  target->rigid->SetVelocity(way * (kBackShare / Physics::kStep));
}

void ThrowAction::SwingForward() {
  BodyParts& body = Body();
  for (Side side : {Side::Left, Side::Right}) {
    auto [shoulder, arm, _] = body.ArmOf(side);
    for (BodyPart* part : {&shoulder, &arm}) part->ATV1(part->Up(), Vector3::Up() + body.Breast.Forward(), kArmHold);
    body.AnchorSphere.Impulse({0, -kBrace, 0});
    body.Breast.Impulse({0, kBrace, 0});
    Vector3 fling = throwDirection * kFlingAhead + Vector3(0, kFlingUp, 0);
    // Added once for each hand: a load of 90 kg gains 4 m/s upwards and 2 m/s ahead in a step.
    target->rigid->Add(fling, ForceMode::Impulse);
    shoulder.Impulse(-fling);
    if (targetAsHero && targetAsHero->Character()->HealthState() == HealthState::Unconscious)
      for (BodyPart* part : targetAsHero->Body->All) part->Push(throwDirection * kVictimAhead + Vector3::Up());
  }
}

void ThrowAction::LetGo() {
  Body().DetachJoints();
  // A thrown hero gets no collider, so no harm done can end his flight early.
  if (!targetAsHero)
    hostileCollider =
        HostileCollider::Create(&hero, target.Get(), DamageType::ThrownObject, kSlowestHit, kDangerousTime);
  // A change of velocity disregards mass, so heavy and light loads gain the same speed.
  target->rigid->Add(throwDirection * kThrowSpeed, ForceMode::VelocityChange);
}

void ThrowAction::Stop() {
  // The throw may end in mid-swing, with the hands still joined to the load.
  Body().DetachJoints();
  hostileCollider = nullptr;
  target = nullptr;
  targetAsHero = throwAtHero = nullptr;
  IsThrowing.SetValue(false);
}

}  // namespace game
