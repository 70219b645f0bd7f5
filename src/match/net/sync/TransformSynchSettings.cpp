/*
 * Decides for one transform which values travel, and turns them into bytes and back. On the sender
 * FindChanges compares the pose with what was sent last, stores the values worth sending, and
 * Serialize writes from that store. On the receiver Deserialize lays the values that came over the
 * last known state, and Lerp mixes two such states for display. All three walk the same table of
 * axes, which keeps the order of the bytes equal on both sides.
 */
#include "match/net/sync/TransformSynchSettings.h"

#include "foundation/core/Tools.h"
#include "foundation/fastio/FastConverter.h"
#include "net/Reader.h"

namespace game {

REGISTER(TransformSynchSettings);

namespace {

using Settings = TransformSynchSettings;

// The values in wire order, and where both sides keep them.
struct Axis {
  TransformFlags flag;
  // Pointers to members, so that one constant table serves all settings and states.
  CompressionSettings Settings::*compress;
  float Settings::*threshold;
  Vector3 Settings::*sent;
  Vector3 TransformState::*received;
  // Index into the vectors: 0 for x, 1 for y, 2 for z.
  int part;
};
constexpr Axis Position(TransformFlags flag, CompressionSettings Settings::*compress, int part) {
  return {flag, compress, &Settings::positionThreshold, &Settings::lastSentPos, &TransformState::position, part};
}
constexpr Axis Rotation(TransformFlags flag, CompressionSettings Settings::*compress, int part) {
  return {flag, compress, &Settings::rotationThreshold, &Settings::lastSentRot, &TransformState::eulerAngles, part};
}
constexpr Axis Scale(TransformFlags flag, CompressionSettings Settings::*compress, int part) {
  return {flag, compress, &Settings::scaleThreshold, &Settings::lastSentScale, &TransformState::scale, part};
}
// The order here is the order on the wire, not that of the flag bits: the uniform scale comes
// before ScaleX. Both use the x slot and its compression, which doesn't clash, as Axes gives one
// or the other.
constexpr Axis kAxes[] = {
    Position(TransformFlags::PosX, &Settings::posXCompress, 0),
    Position(TransformFlags::PosY, &Settings::posYCompress, 1),
    Position(TransformFlags::PosZ, &Settings::posZCompress, 2),
    Rotation(TransformFlags::RotX, &Settings::rotXCompress, 0),
    Rotation(TransformFlags::RotY, &Settings::rotYCompress, 1),
    Rotation(TransformFlags::RotZ, &Settings::rotZCompress, 2),
    Scale(TransformFlags::ScaleUnified, &Settings::scaleXCompress, 0),
    Scale(TransformFlags::ScaleX, &Settings::scaleXCompress, 0),
    Scale(TransformFlags::ScaleY, &Settings::scaleYCompress, 1),
    Scale(TransformFlags::ScaleZ, &Settings::scaleZCompress, 2),
};

// The axes of each mode: x 1, y 2, z 4.
constexpr int kPlaceModes[] = {7, 3, 5, 6, 1, 2, 4, 0};  // of position and scale
// Indexed by RotationSyncMode, so both must keep the same order. Y has index 2 and gives 2, which
// times RotX, 16, is 32, RotY.
constexpr int kTurnModes[] = {7, 1, 2, 4, 0};

// To the bit: the smallest steps add up.
bool IsSamePose(const TransformState& a, const TransformState& b) {
  // The angles are left out, as FindChanges hasn't worked them out yet when it compares.
  auto isSame = [](const auto& x, const auto& y) { return std::memcmp(&x, &y, sizeof(x)) == 0; };
  return isSame(a.position, b.position) && isSame(a.rotation, b.rotation) && isSame(a.scale, b.scale);
}

}  // namespace

Vector3 Settings::Position() const {
  return positionSpace == TransformSpace::Global ? target->Position() : target->LocalPosition();
}
Quaternion Settings::Rotation() const {
  return rotationSpace == TransformSpace::Global ? target->Rotation() : target->LocalRotation();
}
void Settings::SetPosition(Vector3 value) const {
  positionSpace == TransformSpace::Global ? target->SetPosition(value) : target->SetLocalPosition(value);
}
void Settings::SetRotation(Quaternion value) const {
  rotationSpace == TransformSpace::Global ? target->SetRotation(value) : target->SetLocalRotation(value);
}

void Settings::Validate() {
  auto loss = [this](CompressionSettings Settings::*compress) { return (this->*compress).MaxPrecisionLoss() / 10; };
  // The least exact axis sets the floor for rotation and scale, but the most exact one for
  // position. Losses of 0.5, 0.2 and 1 raise a position threshold of 0.01 to 0.02, but a scale
  // threshold of 0.02 to 0.1.
  positionThreshold =
      std::max(positionThreshold,
               std::min({loss(&Settings::posXCompress), loss(&Settings::posYCompress), loss(&Settings::posZCompress)}));
  rotationThreshold = std::max(
      {rotationThreshold, loss(&Settings::rotXCompress), loss(&Settings::rotYCompress), loss(&Settings::rotZCompress)});
  scaleThreshold = std::max({scaleThreshold, loss(&Settings::scaleXCompress), loss(&Settings::scaleYCompress),
                             loss(&Settings::scaleZCompress)});
}

TransformFlags Settings::Axes() const {
  // UNIFORM is 10, beyond the end of kPlaceModes, so it must be sorted out before the lookup.
  int scale = scaleSynchMode == ScaleSyncMode::UNIFORM ? int(TransformFlags::ScaleUnified)
                                                       : kPlaceModes[int(scaleSynchMode)] * int(TransformFlags::ScaleX);
  return TransformFlags(kPlaceModes[int(positionSynchMode)] * int(TransformFlags::PosX) |
                        kTurnModes[int(rotationSynchMode)] * int(TransformFlags::RotX) | scale);
}

// ---- The sender

TransformFlags Settings::FindChanges(bool all) {
  TransformState now{.payloadFlags = Axes()};
  // Without a target nothing is flagged, but Serialize still writes the empty flags, and the
  // receiver's reading stays in step.
  if (!target) return TransformFlags::Idle;
  // A part that doesn't travel keeps its default in every pose compared, so its movement never
  // counts as a change.
  if (now.HasPosition()) now.position = Position();
  if (now.HasRotation()) now.rotation = Rotation();
  if (now.HasScale()) now.scale = Scale();
  // Most objects of an arena stand still: the costly angles are for those that don't.
  if (!all && lastSeen && IsSamePose(now, *lastSeen)) return TransformFlags::Idle;
  lastSeen = now;
  if (now.HasRotation()) now.eulerAngles = engine::EulerAngles(now.rotation);
  auto changed = TransformFlags::Idle;
  for (const Axis& axis : kAxes) {
    if (!IsFlagSet(now.payloadFlags, axis.flag)) continue;
    float value = (now.*axis.received)[axis.part], &last = (this->*axis.sent)[axis.part];
    float change = std::abs(value - last);  // of angles, too: from 359 to 1 is far
    // With `all`, any difference is sent, however small. Otherwise the negated comparison also
    // skips a NaN, which would fail a plain test for being below the threshold.
    if (all ? change == 0 : !(change >= this->*axis.threshold)) continue;
    // Updated just when the value is to be sent, so slow drift adds up: at 0.004 a call and a
    // threshold of 0.01, the third call sees 0.012 and sends.
    last = value;
    changed |= axis.flag;
  }
  return changed;
}

// Takes the values from what FindChanges stored, not from the target, so that has to run first,
// even for axes flagged without a change.
void Settings::Serialize(std::span<uint8_t> buffer, int& position, TransformFlags flags) const {
  FastConverter().Write(uint16_t(flags), buffer, position);
  for (const Axis& axis : kAxes)
    if (IsFlagSet(flags, axis.flag))
      NetworkCompression::WriteCompressed(buffer, position, this->*axis.compress, (this->*axis.sent)[axis.part]);
}

// ---- The receiver

TransformState Settings::Deserialize(net::Reader& reader, double timeStamp, const TransformState& last) const {
  // Starting from the last state fills in whatever the message leaves out.
  TransformState state = last;
  state.timeStamp = timeStamp;
  state.payloadFlags = reader.Read<TransformFlags>();
  for (const Axis& axis : kAxes) {
    if (!IsFlagSet(state.payloadFlags, axis.flag)) continue;
    float value = NetworkCompression::ReadCompressedSingle(reader, this->*axis.compress);
    // The value has been read in any case, so the next axis starts at the right byte; one that
    // isn't finite leaves the axis as it was.
    if (std::isfinite(value)) (state.*axis.received)[axis.part] = value;
  }
  if (IsFlagSet(state.payloadFlags, TransformFlags::ScaleUnified)) state.scale = Vector3(state.scale.x);
  // Needs all three angles, so those that didn't come are taken from the last state.
  if (state.HasRotation()) state.rotation = Euler(state.eulerAngles);
  return state;
}

TransformState Settings::Lerp(const TransformState& target, const TransformState& start, const TransformState& end,
                              double t) {
  // The pose stops at either end, while the time stamp below gets t as it is. Angles aren't mixed,
  // since halfway from 359 to 1 would be 180; the rotation turns the short way instead.
  float part = Clamp01(float(t));
  return {.timeStamp = Tools::Lerp(start.timeStamp, end.timeStamp, t),
          .position = engine::Lerp(start.position, end.position, part),
          .eulerAngles = target.eulerAngles,
          .rotation = Slerp(start.rotation, end.rotation, part),
          .scale = engine::Lerp(start.scale, end.scale, part),
          .payloadFlags = end.payloadFlags};
}

}  // namespace game
