/*
 * Runs a timed cycle of rest, way out, hold and way back, and steers a physics body after it. In a
 * physics step UpdateState comes first: it moves the state on and derives the normalized time,
 * from which the subclasses work out a target and set a velocity towards it. The phases are
 * measured from startTimestamp, which lies ahead during a rest. Rewind resets the cycle when
 * playing starts or is stopped, and the body with it unless the mechanism is only shown.
 */
#include "match/rules/arena/yoyo/YoyoRigidbody.h"

#include "engine/physics/Path.h"
#include "engine/world/Clock.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(YoyoRigidbody);
REGISTER(YoyoMoveSettings);
REGISTER(YoyoMoveRigidbody);
REGISTER(YoyoMovePathRigidbody);
REGISTER(YoyoRotateRigidbody);

namespace {

// One without length is over.
float PartOfPhase(float start, float end, float time) { return start < end ? InverseLerp(start, end, time) : 1; }

}  // namespace

// ---- The cycle

void YoyoRigidbody::OnCreate() {
  PhysicsObject::OnCreate();
  initialPos = GetTransform()->Position();
  initialRot = GetTransform()->Rotation();
  rigid->SetKinematic(true);
}

void YoyoRigidbody::OnFirstFrame() {
  if (playOnStart) Play();
}

// It stands fast through its first rest only.
void YoyoRigidbody::SetState(YoYoState state) {
  if (state == m_state) return;
  // m_state is still the state being left: going from Disabled to Delay makes the body kinematic,
  // going on to Attack frees it.
  if (!Mechanism::IsShownOnly()) rigid->SetKinematic(m_state == YoYoState::Disabled);
  m_state = state;
  OnStateChanged.RaiseGuarded(state);
}

void YoyoRigidbody::SetNormalizedTime(float time) {
  if (std::abs(time - m_normalizedTime) <= 0.01f) return;
  m_normalizedTime = time;
  OnNomalizedTimeChanged.RaiseGuarded(time);
}

float YoyoRigidbody::ElapsedTime() { return float(Clock::Now() - startTimestamp) + delayBetween.Value(); }

void YoyoRigidbody::Rewind() {
  SetNormalizedTime(0);
  currentLoop = 0;
  if (Mechanism::IsShownOnly()) return;
  GetTransform()->SetPose(initialPos, initialRot);
  rigid->SetVelocity({});
  rigid->SetAngularVelocity({});
}

void YoyoRigidbody::Play() {
  if (m_state != YoYoState::Disabled || !rigid) return;
  Rewind();
  SetState(YoYoState::Delay);
  startTimestamp = Clock::Now() + delayInitial.Value();
}

void YoyoRigidbody::Stop() {
  if (!rigid) return;  // it was never switched on
  Rewind();
  SetState(YoYoState::Disabled);
}

void YoyoRigidbody::StopDeferred() {
  if (m_state != YoYoState::Disabled) currentLoop = -1;
}

void YoyoRigidbody::UpdateState() {
  const float time = float(Clock::Now() - startTimestamp);
  const float out = attack.Value(), turn = out + sustain.Value(), back = turn + decay.Value();
  // One call makes at most one change, and the curves are read after it. So an attack of length 0
  // still gets a step of its own, in which PartOfPhase gives 1.
  if (m_state == YoYoState::Delay && time > 0)
    SetState(YoYoState::Attack);
  else if (m_state == YoYoState::Attack && time > out)
    SetState(YoYoState::Sustain);
  else if (m_state == YoYoState::Sustain && time > turn)
    SetState(YoYoState::Decay);
  else if (m_state == YoYoState::Decay && time > back)
    EndCycle();

  if (m_state == YoYoState::Attack) SetNormalizedTime(inCurve.Evaluate(PartOfPhase(0, out, time)));
  // With the default times, turn is 1.5 and back 2.5, so at time 2 half the way back is done and
  // the linear curve gives 0.5.
  if (m_state == YoYoState::Decay) SetNormalizedTime(1 - outCurve.Evaluate(PartOfPhase(turn, back, time)));
}

void YoyoRigidbody::EndCycle() {
  // currentLoop counts from 0, so loops = 2 makes three cycles; the -1 from StopDeferred ends it
  // whatever loops is.
  if (currentLoop < 0 || (loops > 0 && currentLoop >= loops)) return SetState(YoYoState::Disabled);
  ++currentLoop;
  SetState(YoYoState::Delay);
  for (RandomValue* seconds : {&delayBetween, &attack, &sustain, &decay}) seconds->Refresh();
  startTimestamp = Clock::Now() + delayBetween.Value();
}

// ---- The movements

void YoyoRigidbody::Approach(Vector3 target, float velocityMultiplier) {
  // The speed shrinks with the gap: 2 units away with a multiplier of 20 gives 40 units a second,
  // 1 unit away gives 20.
  rigid->SetVelocity((target - GetTransform()->Position()) * velocityMultiplier);
}

Vector3 YoyoMoveSettings::GetPosition(const Transform& transform, float t) const {
  // Unclamped, so a curve that overshoots carries the target past its end: from 0 to 10, t = 1.2
  // gives 12.
  return Convert(transform, LerpUnclamped(Vector3(fromX, fromY, fromZ), Vector3(toX, toY, toZ), t));
}

Vector3 YoyoMoveSettings::Convert(const Transform& transform, Vector3 place) const {
  const Vector3 own = transform.LocalPosition();
  return Mechanism::FromParent(transform,
                               {HasX() ? place.x : own.x, HasY() ? place.y : own.y, HasZ() ? place.z : own.z});
}

void YoyoMoveRigidbody::OnCreate() {
  YoyoRigidbody::OnCreate();
  // Both ends are taken once, as world points, before the cycle moves the body; axes not chosen
  // keep the place they have now.
  startPos = settings.GetStartPosition(*GetTransform());
  endPos = settings.GetEndPosition(*GetTransform());
}

void YoyoMoveRigidbody::OnPhysicsStep() {
  UpdateState();
  Approach(LerpUnclamped(startPos, endPos, NormalizedTime()), velocityMultiplier);
}

void YoyoMovePathRigidbody::OnPhysicsStep() {
  UpdateState();
  const float time = NormalizedTime();  // exactly 1 is the path's end, not its start
  Approach(path->Point(time, Path::Unit::Normalized, time == 1 ? Path::Ends::Stop : Path::Ends::Wrap),
           velocityMultiplier);
}

void YoyoRotateRigidbody::OnPhysicsStep() {
  UpdateState();
  const Transform* parent = GetTransform()->Parent();
  const Quaternion space = localSpace && parent ? parent->Rotation() : Quaternion();
  const Quaternion swing =
      Alignment(localAlignmentDirection, SlerpUnclamped(fromDirection, toDirection, NormalizedTime()),
                Cross(fromDirection, toDirection));
  // A lerpVelocity of 1 replaces the old angular velocity, 0.25 goes a quarter of the way in a
  // step. Without a turn the velocity stays as it is.
  if (auto turn = TurnBetween(GetTransform()->Rotation(), space * swing))
    rigid->SetAngularVelocity(Lerp(rigid->AngularVelocity(), *turn * forceMultiplier, lerpVelocity));
}

}  // namespace game
