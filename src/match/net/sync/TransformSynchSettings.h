#pragma once

#include "engine/world/Transform.h"
#include "match/net/sync/NetworkCompression.h"
#include "match/net/sync/TransformState.h"

namespace game {

enum class TransformSpace { Global, Local };
ENUM_NAMES(TransformSpace, Global, Local)
enum class PositionSyncMode { XYZ, XY, XZ, YZ, X, Y, Z, NONE };
ENUM_NAMES(PositionSyncMode, XYZ, XY, XZ, YZ, X, Y, Z, NONE)
enum class RotationSyncMode { XYZ, X, Y, Z, NONE };
ENUM_NAMES(RotationSyncMode, XYZ, X, Y, Z, NONE)
enum class ScaleSyncMode { XYZ, XY, XZ, YZ, X, Y, Z, NONE, UNIFORM = 10 };
ENUM_NAMES(ScaleSyncMode, XYZ, XY, XZ, YZ, X, Y, Z, NONE, UNIFORM)

// One of the transforms that a NetworkTransform shares: what of it travels, and how. Both sides must hold the same.
struct TransformSynchSettings {
  DESCRIBED(TransformSynchSettings)
  FIELD(target, Ref<Transform>);
  FIELD(interpolationBackTime, float) = 0.002f;  // s by which it is shown late, at least
  FIELD(extrapolateLimitTime, float) = 5;        // s that it may go on without news
  FIELD(lerpSpeed, float) = 0.85f;               // part of its way that it goes in a frame
  FIELD(positionSpace, TransformSpace) = TransformSpace::Global;
  FIELD(rotationSpace, TransformSpace) = TransformSpace::Global;
  FIELD(positionSynchMode, PositionSyncMode) = PositionSyncMode::XYZ;
  FIELD(rotationSynchMode, RotationSyncMode) = RotationSyncMode::XYZ;
  FIELD(scaleSynchMode, ScaleSyncMode) = ScaleSyncMode::NONE;
  // The smallest changes that are sent.
  FIELD(positionThreshold, float) = 0.01f;
  FIELD(rotationThreshold, float) = 0.1f;  // degrees
  FIELD(scaleThreshold, float) = 0.02f;
  FIELD(posXCompress, CompressionSettings);
  FIELD(posYCompress, CompressionSettings);
  FIELD(posZCompress, CompressionSettings);
  FIELD(rotXCompress, CompressionSettings);
  FIELD(rotYCompress, CompressionSettings);
  FIELD(rotZCompress, CompressionSettings);
  FIELD(scaleXCompress, CompressionSettings);  // of a uniform scale, too
  FIELD(scaleYCompress, CompressionSettings);
  FIELD(scaleZCompress, CompressionSettings);

  Vector3 lastSentPos, lastSentRot, lastSentScale;
  std::optional<TransformState> lastSeen;  // when changes were looked for

  TransformSynchSettings() = default;
  TransformSynchSettings(Ref<Transform> target, TransformSpace positionSpace, TransformSpace rotationSpace)
      : target(target), positionSpace(positionSpace), rotationSpace(rotationSpace) {}

  // Of the target.
  Vector3 Position() const;
  Quaternion Rotation() const;
  Vector3 EulerAngles() const { return engine::EulerAngles(Rotation()); }
  Vector3 Scale() const { return target->LocalScale(); }
  void SetPosition(Vector3 value) const;
  void SetRotation(Quaternion value) const;
  void SetScale(Vector3 value) const { target->SetLocalScale(value); }

  void Validate();  // once all is set: no threshold finer than what travels can tell

  TransformFlags Axes() const;  // all that travel
  // Takes over what has changed since the last time by its threshold, or at all.
  TransformFlags FindChanges(bool all);
  // Writes these of the values that were taken over last, at `position`, which moves behind them.
  void Serialize(std::span<uint8_t> buffer, int& position, TransformFlags flags) const;
  TransformState Deserialize(net::Reader& reader, double timeStamp, const TransformState& last) const;

  // The angles stay those of `target`.
  static TransformState Lerp(const TransformState& target, const TransformState& start, const TransformState& end,
                             double t);
};

}  // namespace game
