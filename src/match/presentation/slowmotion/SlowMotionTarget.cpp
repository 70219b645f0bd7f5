/*
 * Keeps timestamped local poses of one transform in a ring buffer and shows the blend of the two
 * around a requested time. Callers must add snapshots in order of time and ask for times that do
 * not go back, since Interpolate drops what it has passed.
 */
#include "match/presentation/slowmotion/SlowMotionTarget.h"

#include "match/net/sync/TransformSynchSettings.h"

namespace game {

REGISTER(SlowMotionTarget);

SlowMotionTarget SlowMotionTarget::Create(const TransformSynchSettings& settings) {
  SlowMotionTarget target;
  target.trans = settings.target;
  target.trackPosition = settings.positionSynchMode != PositionSyncMode::NONE;
  target.trackRotation = settings.rotationSynchMode != RotationSyncMode::NONE;
  target.trackScale = settings.scaleSynchMode != ScaleSyncMode::NONE;
  return target;
}

SlowMotionTarget::Snapshot SlowMotionTarget::Take(const Transform& source, double timestamp) {
  return {timestamp, source.LocalPosition(), source.LocalRotation(), source.LocalScale()};
}

void SlowMotionTarget::Show(const Snapshot& pose) {
  if (trackPosition) trans->SetLocalPosition(pose.position);
  if (trackRotation) trans->SetLocalRotation(pose.rotation);
  if (trackScale) trans->SetLocalScale(pose.scale);
}

void SlowMotionTarget::KeepLivePose() { live = Take(*trans, 0); }

void SlowMotionTarget::AddSnapshot(const Transform& source, double timestamp, SlowMotionEffectState state) {
  int count = snapshots.Size();
  bool isTooSoon = count > 1 && timestamp - snapshots[count - 2].timestamp < frameIntervalOnDecay;
  // Only the decay leaves snapshots out; in the other states each call is recorded.
  if (state != SlowMotionEffectState::Decay || !isTooSoon) snapshots.PushBack(Take(source, timestamp));
}

void SlowMotionTarget::Interpolate(double time) {
  if (snapshots.IsEmpty()) return;
  // Grown from 90 to 136 when full, so that the next snapshot need not push out an old pose the
  // slow replay still has to show.
  if (snapshots.IsFull()) snapshots.SetCapacity(snapshots.Capacity() * 3 / 2 + 1);
  while (snapshots.Size() > 1 && snapshots[1].timestamp < time) snapshots.PopFront();
  // For 10.25 between 10.2 and 10.3, t is 0.5. A single snapshot serves as both ends, and t stays
  // 0.
  const Snapshot &from = snapshots[0], &to = snapshots[snapshots.Size() > 1 ? 1 : 0];
  double span = to.timestamp - from.timestamp;
  float t = span > 0 ? Clamp01(float((time - from.timestamp) / span)) : 0;
  Show(
      {time, Lerp(from.position, to.position, t), Slerp(from.rotation, to.rotation, t), Lerp(from.scale, to.scale, t)});
}

}  // namespace game
