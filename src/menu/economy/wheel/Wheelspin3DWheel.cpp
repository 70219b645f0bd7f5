/*
 * Lets a finger turn a physics wheel and plays the paid spin on it. While dragging, the finger's
 * point on the wheel's plane sets the target of a rotation spring, and physics steps turn the body
 * to the spring's value. A release that is fast or has come far enough starts a spin, which picks
 * a stop in the sale's target slot and drives the rotation through SetRotY. As long as that
 * coroutine runs, pointer events and the spring's update are skipped, so that one source at a time
 * turns the body.
 */
#include "menu/economy/wheel/Wheelspin3DWheel.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Particles.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/SprungHingeJoint.h"
#include "engine/world/Clock.h"
#include "match/hero/CollisionEnterListener.h"
#include "menu/economy/wheel/Wheelspin3DScene.h"
#include "menu/economy/wheel/Wheelspin3DSlot.h"

namespace game {

REGISTER(Wheelspin3DWheel);

namespace {

constexpr float kStopMargin = 0.15f;  // of a slot
constexpr float kBlink = 0.4f;        // s
constexpr float kKnockVolume = 0.7f;
constexpr float kLeastPull = 20;  // degrees, that spin a paid wheel however slow they were

}  // namespace

void Wheelspin3DWheel::OnInitialize() {
  const Transform& trans = *GetTransform();
  // Taken once, so the finger is measured against the plane in which the wheel stood at the start.
  dragPlane = Plane{trans.Up(), trans.Position()};
  rotationSpring.Reset(trans.Rotation());
  pointer = trans.Root()->GetInChildren<SprungHingeJoint>();
  pointerParticleFx = pointer->GetTransform()->Child(0)->Get<ParticleSystem>();
  initialPointerRotation = pointer->GetTransform()->LocalRotation();
  CollisionEnterListener::AddListener(pointer->GetObject(), {this, &Wheelspin3DWheel::OnPointerCollision});
  Input::OnPointer->Add(this, &Wheelspin3DWheel::OnPointer);
}

void Wheelspin3DWheel::OnDisabled() {
  isDragging = false;
  if (pointer) pointer->GetTransform()->SetLocalRotation(initialPointerRotation);
}

float Wheelspin3DWheel::RotY() const { return rigid->GetTransform()->LocalEulerAngles().y; }

// The spring comes along, or it would pull the wheel back to where the finger left it.
void Wheelspin3DWheel::SetRotY(float degrees) {
  Vector3 angles = rigid->GetTransform()->LocalEulerAngles();
  // The parent's rotation turns the local angles into a world rotation, which is what the spring
  // and the body work with; the tilt in x and z is kept.
  rotationSpring.Reset(GetTransform()->Parent()->Rotation() * Euler(angles.x, degrees, angles.z));
  rigid->TurnTo(rotationSpring.Value());
}

// Not from RotY, which between two steps is a blend.
float Wheelspin3DWheel::LastTurn() const {
  return Dot(rigid->AngularVelocity(), GetTransform()->Up()) * kRadToDeg * Physics::kStep;
}

// ---- The finger

void Wheelspin3DWheel::OnEachFrame() {
  // Clamped to the hinge's own limits, so the arrow stays within them even when the body has been
  // thrown past them.
  pointerArrow->SetLocalRotation(
      initialPointerRotation *
      AngleAxis(std::clamp(pointer->Angle(), pointer->minAngle, pointer->maxAngle), pointer->axis));
}

// Each event for itself: a quick swipe may begin and end between two frames.
void Wheelspin3DWheel::OnPointer(const PointerEvent& event) {
  if (!event.isPrimary || !IsActiveAndEnabled() || currentSpin.IsStarted()) return;
  if (isDragging) {
    // The release has a position as well, so its last stretch counts towards the pull before the
    // drag ends.
    Drag(event.position);
    if (event.kind == PointerEvent::Up || event.kind == PointerEvent::Cancel) DragEnd();
    return;
  }
  if (event.kind != PointerEvent::Down) return;
  Ray ray = Manager()->Camera->ScreenRay(event.position);
  RayHit hit;
  // The first body on the ray decides: a press on something in front of the wheel starts no drag.
  if (Physics::Ray(ray.origin, ray.direction, INFINITY, LayerMask::Everything(), &hit) && hit.body == rigid)
    DragBegin(event.position);
}

bool Wheelspin3DWheel::UpdatePointerPosition(Vector2 position) {
  Ray ray = Manager()->Camera->ScreenRay(position);
  float distance = 0;
  bool isHit = dragPlane.Hit(ray, distance);
  // A ray that misses the plane keeps the last distance, so the finger's point moves on smoothly
  // instead of jumping.
  if (isHit) pointerDistance = distance;
  pointerPosition = ray.At(pointerDistance);
  return isHit;
}

Quaternion Wheelspin3DWheel::TowardsFinger() const {
  return Look((pointerPosition - GetTransform()->Position()) * Vector3(1, 0, 1));
}

void Wheelspin3DWheel::DragBegin(Vector2 position) {
  isDragging = UpdatePointerPosition(position);
  if (!isDragging) return;
  // The wheel's rotation as seen from the finger. Drag multiplies it by the finger's new
  // direction, so the grabbed spot stays under the finger and the wheel does not jump when
  // pressed.
  rotationOffset = Inverse(TowardsFinger()) * GetTransform()->Rotation();
  rotationSpring.SetTargetValue(GetTransform()->Rotation());
  pull = {};
}

void Wheelspin3DWheel::Drag(Vector2 position) {
  Quaternion before = TowardsFinger();
  UpdatePointerPosition(position);
  rotationSpring.SetTargetValue(TowardsFinger() * rotationOffset);
  // A small move backwards can read as 358 degrees; the short turn makes it -2.
  pull.Add(WheelStop::ShortTurn(EulerAngles(Inverse(before) * TowardsFinger()).y));
}

// Whoever has paid can only swipe, so a slow swipe spins it, too, and one that rests at its end.
void Wheelspin3DWheel::DragEnd() {
  isDragging = false;
  // Both are degrees in a step. Spin negates its velocity before planning, so the minus here lets
  // the wheel go on the way it was turned. With a slow release, a last pull of 25 degrees still
  // spins at the least speed, while one of 15 does nothing.
  float turn = LastTurn(), least = motion.minAngularVelocityToSpin;
  if (std::abs(turn) > least)
    Spin(-turn);
  else if (std::abs(pull.Last()) > kLeastPull)
    Spin(-std::copysign(least, pull.Last()));
}

void Wheelspin3DWheel::Pull::Add(float degrees) {
  angle += degrees;
  least = std::min(least, angle);
  most = std::max(most, angle);
}

// A finger that goes to 30 and back to -10 has least -10 and most 30; it is 0 from the one and 40
// from the other, so the result is -40 and the wheel follows the way back.
float Wheelspin3DWheel::Pull::Last() const { return angle - least >= most - angle ? angle - least : angle - most; }

// ---- Each step

void Wheelspin3DWheel::OnPhysicsStep() {
  if (!currentSpin.IsStarted()) {
    rotationSpring.Update();
    rigid->TurnTo(Normalized(rotationSpring.Value()));
  }
  // Dividing by the step's length gives degrees a second, the unit of the range: with 1 to 360, a
  // speed of 180 aims at about 0.5. The blend smooths out jerks from one step to the next.
  fxVelocity01 = Lerp(fxVelocity01, fxVelocityRange.InverseLerp(std::abs(LastTurn()) / Physics::kStep), 0.35f);
  prevRotY = RotY();
  int count = Manager()->Slots.Count(), now = count > 0 ? WheelStop::SlotAt(prevRotY, count) : -1;
  if (std::exchange(slot, now) != now) OnSlotIsChanged();
}

void Wheelspin3DWheel::OnSlotIsChanged() {
  // A click that comes too soon is dropped, not put off, so a fast wheel does not pile up sounds.
  if (Clock::Now() <= nextSlotChangeSfx) return;
  nextSlotChangeSfx = Clock::Now() + minDelayBetweenSFX;
  clickSfx.Play(SoundIdentityReference::kOwnVolume, WheelMotion::ClickPitch(fxVelocity01));
}

void Wheelspin3DWheel::OnPointerCollision(const Contact&) {
  if (Clock::Now() <= nextClickSfx) return;
  nextClickSfx = Clock::Now() + minDelayBetweenSFX;
  pointerCollisionSFX.Play(kKnockVolume, WheelMotion::ClickPitch(fxVelocity01));
  if (!pointerParticleFx->IsPlaying()) pointerParticleFx->Play();
}

// ---- Spinning

void Wheelspin3DWheel::Spin(float velocity) {
  if (currentSpin.IsStarted() || !Manager()->sale.IsReadyToSpin()) return;
  const List<Ref<Wheelspin3DSlot>>& slots = Manager()->Slots;
  int target = Manager()->TargetSlot();
  auto isEmpty = [&](int index) { return index >= slots.Count() || !slots[index]->Target(); };
  if (isEmpty(target)) return Log::Error(Format("Invalid target slot {0}", target));
  WheelStop::Aim aim = WheelStop::Choose(target, slots.Count(), -1, kStopMargin, isEmpty);
  SetBlinking(false);
  // The plan starts one turn ahead of the last measured angle, where the wheel would be after the
  // next step, so the spin takes over without a hitch.
  currentSpin.Start(Spin(motion.Plan(prevRotY + LastTurn(), -velocity, aim, WheelStop::SecondMove::Upwards)));
}

Routine Wheelspin3DWheel::Spin(WheelMotion::Course course) {
  Manager()->OnWheelspinStart();
  auto turnTo = [this](float degrees) { SetRotY(degrees); };
  co_await motion.Spin(course, {turnTo, [this] { return fxVelocity01; }, true});
  Manager()->OnWheelspinStop();
}

void Wheelspin3DWheel::SetReadyToSpin(bool ready) {
  for (const Ref<Object>& part : enableOnPaid) part->SetActive(ready);
  SetBlinking(ready);
}

void Wheelspin3DWheel::SetBlinking(bool isBlinking) {
  // The running coroutine is itself the blinking state, so a repeated call neither restarts the
  // rhythm nor switches the parts again.
  if (isBlinking == readyToSpin.IsStarted()) return;
  for (const Ref<Object>& part : enableOnReady) part->SetActive(isBlinking);
  if (isBlinking) return readyToSpin.Start(ReadyToSpin());
  readyToSpin.Stop();
  // The loop can be stopped with half of the spikes lit, so they are put out here.
  for (const Ref<Wheelspin3DSlot>& each : Manager()->Slots) each->LightSpike(false);
}

Routine Wheelspin3DWheel::ReadyToSpin() {
  // Even slots light up first, then odd ones, in turns; the loop has no end of its own and relies
  // on SetBlinking to stop it.
  for (int toggle = 0;; toggle = 1 - toggle) {
    for (int i = 0; i < Manager()->Slots.Count(); ++i) Manager()->Slots[i]->LightSpike(i % 2 == toggle);
    co_await Seconds(kBlink);
  }
}

}  // namespace game
