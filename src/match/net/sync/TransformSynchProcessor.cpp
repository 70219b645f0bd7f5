/*
 * Keeps a short history of received states for one transform and moves the transform along it.
 * Deserialize files each new state through AddState, or rewrites the history through Teleport when
 * the sender jumped. Synchronize then picks a way for the shown time: between two states, at rest
 * on the newest, onward from the newest, or a jump. The result goes through targetState to
 * ApplyState, while m_Unfinished remembers which axes still have to reach their last value.
 */
#include "match/net/sync/TransformSynchProcessor.h"

#include "engine/world/Clock.h"
#include "match/net/sync/StreamClock.h"
#include "net/Reader.h"

namespace game {
namespace {

constexpr float kFrame = 1 / 60.0f;  // s
constexpr float kNothing = std::numeric_limits<float>::denorm_min();
constexpr float kStandsStill = 0.001f;  // units or degrees in a second
constexpr double kClockRestarted = 3;   // s back

// Replace looks at the flags of single axes, so the one flag of a uniform scale has to stand for
// all three here.
TransformFlags AllScales(TransformFlags flags) {
  return IsFlagSet(flags, TransformFlags::ScaleUnified) ? flags | TransformFlags::Scale : flags;
}

// `now`, with those of the three axes that are flagged.
Vector3 Replace(Vector3 now, Vector3 value, TransformFlags flags, TransformFlags x) {
  // The flags of three axes are neighbouring bits, x first: from RotX, 16, a shift by 2 gives 64,
  // RotZ.
  for (int i = 0; i < 3; ++i)
    if (IsFlagSet(flags, TransformFlags(int(x) << i))) now[i] = value[i];
  return now;
}

// `state`, with what a later one tells.
TransformState Update(const TransformState& state, const TransformState& later) {
  TransformFlags flags = AllScales(later.payloadFlags);
  TransformState updated = later;
  updated.position = Replace(state.position, later.position, flags, TransformFlags::PosX);
  updated.eulerAngles = Replace(state.eulerAngles, later.eulerAngles, flags, TransformFlags::RotX);
  // A quaternion can't be replaced axis by axis, so it is made anew from the merged angles.
  updated.rotation = Euler(updated.eulerAngles);
  updated.scale = Replace(state.scale, later.scale, flags, TransformFlags::ScaleX);
  return updated;
}

float ShortWay(float degrees) { return degrees > 180 ? degrees - 360 : degrees; }
Vector3 ShortWay(Vector3 angles) { return {ShortWay(angles.x), ShortWay(angles.y), ShortWay(angles.z)}; }

bool IsMoving(Vector3 velocity) {
  return std::abs(velocity.x) >= kStandsStill || std::abs(velocity.y) >= kStandsStill ||
         std::abs(velocity.z) >= kStandsStill;
}

// Room for the delay at twice the message rate, as AddState can store two states for one message.
// A delay of 0.252 s at interval 0 counts as 15 frames and gives 32; at 0.1 s it gives 6, raised
// to 10.
int CountFor(float delay, float sendInterval) {
  return std::clamp(int(delay / std::max(sendInterval, kFrame)) * 2 + 2, TransformSynchProcessor::MIN_BUFFER_COUNT,
                    TransformSynchProcessor::MAX_BUFFER_COUNT);
}

}  // namespace

// Buffer is declared before m_Settings, so its size is read from the parameter before that is
// moved away. The body has to use the member.
TransformSynchProcessor::TransformSynchProcessor(Shared<TransformSynchSettings> settings, float sendInterval)
    : Buffer(CountFor(settings->interpolationBackTime + StreamClock::kPause, sendInterval)),
      m_Settings(std::move(settings)) {
  TransformState start;  // messages tell only what has changed
  if (m_Settings->target) {
    start.position = m_Settings->Position();
    start.rotation = m_Settings->Rotation();
    start.eulerAngles = EulerAngles(start.rotation);
    start.scale = m_Settings->Scale();
  }
  // Two states from the outset, since Interpolate and Extrapolate need a pair.
  Buffer.PushBack(start);
  Buffer.PushBack(start);
}

// ---- What comes

void TransformSynchProcessor::Deserialize(net::Reader& reader, double time, double before) {
  if (reader.Remaining() < int(sizeof(TransformFlags))) return;
  TransformState state = m_Settings->Deserialize(reader, time, Buffer.Front());
  IsFlagSet(state.payloadFlags, TransformFlags::Teleport) ? Teleport(state) : AddState(state, before);
}

// Drops a state up to 3 s older than the newest as overtaken; one from farther back counts as a
// restarted clock. With the newest at 20 s, 19 s is dropped and 16 s is taken.
void TransformSynchProcessor::AddState(const TransformState& state, double before) {
  TransformState newest = Buffer.Front();
  double later = state.timeStamp - newest.timeStamp;
  if (later < 0 && later > -kClockRestarted) return;
  // A resting sender leaves a gap in the history. After rest at 10 s and a move at 12 s, a copy of
  // the rest at 11.95 s keeps the transform from creeping through the whole two seconds.
  if (newest.payloadFlags == TransformFlags::Idle && before > newest.timeStamp && before < state.timeStamp) {
    newest.timeStamp = before;
    Buffer.PushFront(newest);
  }
  Buffer.PushFront(state);
  m_Unfinished |= state.payloadFlags;
}

void TransformSynchProcessor::Teleport(const TransformState& state) {
  TransformState known = state;
  // From the oldest to the newest, so that no interpolation crosses the jump. States up to its
  // time become the jump itself; later ones keep what they flag and take the rest from it. If x
  // was sent after the jump, x stays and y and z come from the jump.
  for (int i = Buffer.Size(); i-- > 0;) {
    if (Buffer[i].timeStamp > state.timeStamp) known = Update(known, Buffer[i]);  // it has overtaken the jump
    Buffer[i] = known;
  }
  targetState = known;
  ApplyState(known, state.payloadFlags, 1);
  m_Unfinished = TransformFlags::Idle;
}

// ---- What is shown

void TransformSynchProcessor::Synchronize(double time) {
  const TransformState& newest = Buffer.Front();
  auto moving = TransformFlags::Idle;
  if (Interpolate(time)) {
    LastSynchState = SynchState::Interpolation;
    for (int i = 0; i < Buffer.Size() && Buffer[i].timeStamp > time; ++i) moving |= Buffer[i].payloadFlags;
  } else if (newest.payloadFlags == TransformFlags::Idle) {
    targetState = newest;
  } else if (Extrapolate(time)) {
    LastSynchState = SynchState::Extrapolation;
    moving = newest.payloadFlags;
  } else {
    if (Teleport()) LastSynchState = SynchState::Teleport;
    return;
  }
  if (IsFlagSet(moving, TransformFlags::Rot)) moving |= TransformFlags::Rot;  // a rotation moves as a whole
  ApplyState(targetState, moving, Clock::RealShare(m_Settings->lerpSpeed));
  // What nothing moves any more goes the rest of its way at once.
  ApplyState(targetState, m_Unfinished - moving, 1);
  // Axes still moving stay noted for a later call. If x and y were unfinished and only y moves, x
  // has just been set exactly and drops out, while y goes on easing.
  m_Unfinished = m_Unfinished & moving;
}

bool TransformSynchProcessor::Interpolate(double time) {
  if (Buffer.Size() < 2 || Buffer.Front().timeStamp <= time) return false;
  // Stops at the first state that isn't later than the time, or at the oldest. With states at
  // 10.10, 10.05 and 10.00, a time of 10.06 falls between the first two, at t = 0.2.
  int i = 1;
  while (i < Buffer.Size() - 1 && Buffer[i].timeStamp > time) ++i;
  const TransformState &newer = Buffer[i - 1], &older = Buffer[i];
  double between = newer.timeStamp - older.timeStamp;
  // Equal times occur after a jump and at the start; the newer state then counts in full.
  double t = between > 0 ? (time - older.timeStamp) / between : 1;
  targetState = TransformSynchSettings::Lerp(targetState, older, newer, t);
  return true;
}

bool TransformSynchProcessor::Extrapolate(double time) {
  const TransformState& newest = Buffer.Front();
  // Begins again from the newest state when another way was in use before or news has come;
  // otherwise targetState keeps the steps already added.
  if (LastSynchState != SynchState::Extrapolation || targetState.timeStamp < newest.timeStamp) {
    targetState = newest;
    m_TimeSpentExtrapolating = 0;
  }
  double limit = m_Settings->extrapolateLimitTime;
  if (limit <= 0.001 || newest.timeStamp + limit < time || limit < m_TimeSpentExtrapolating || Buffer.Size() < 2)
    return false;
  const TransformState& former = Buffer[1];
  float between = float(newest.timeStamp - former.timeStamp);
  if (between <= 0) return false;
  Vector3 velocity = (newest.position - former.position) / between;
  Vector3 turning = ShortWay(EulerAngles(newest.rotation * Inverse(former.rotation))) / between;
  if (!IsMoving(velocity) && !IsMoving(turning)) return false;

  // Only the time since the previous call: with the newest state at 10 s and 0.02 s spent, a time
  // of 10.035 s adds 0.015 s.
  float step = float(time - (targetState.timeStamp + m_TimeSpentExtrapolating));
  if (IsMoving(velocity)) targetState.position += velocity * step;
  if (IsMoving(turning)) targetState.rotation = AngleAxis(Length(turning) * step, turning) * targetState.rotation;
  m_TimeSpentExtrapolating = time - targetState.timeStamp;
  return true;
}

bool TransformSynchProcessor::Teleport() {
  // With a back time, a jump must follow interpolation, so it isn't repeated each frame once
  // LastSynchState says Teleport.
  bool canJump = LastSynchState == SynchState::Interpolation || m_Settings->interpolationBackTime <= kNothing;
  if (m_Settings->extrapolateLimitTime > kNothing || !canJump) return false;
  // A copy, because the other Teleport rewrites the buffer while it still reads its argument.
  Teleport(TransformState(Buffer.Front()));
  return true;
}

void TransformSynchProcessor::ApplyState(const TransformState& state, TransformFlags flags, float lerpSpeed) const {
  const TransformSynchSettings& target = *m_Settings;
  if (!target.target) return;
  float t = Clamp01(lerpSpeed);
  if (IsFlagSet(flags, TransformFlags::Pos)) {
    // Axes without a flag keep the transform's present value, so whatever else moves them isn't
    // overwritten.
    Vector3 now = target.Position();
    target.SetPosition(Lerp(now, Replace(now, state.position, flags, TransformFlags::PosX), t));
  }
  if (IsFlagSet(flags, TransformFlags::Rot)) target.SetRotation(Slerp(target.Rotation(), state.rotation, t));
  if (IsFlagSet(flags, TransformFlags::Scale)) {
    Vector3 now = target.Scale();
    target.SetScale(Lerp(now, Replace(now, state.scale, AllScales(flags), TransformFlags::ScaleX), t));
  }
}

}  // namespace game
