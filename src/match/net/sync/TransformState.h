#pragma once

#include "engine/base/Quaternion.h"
#include "foundation/core/Engine.h"
#include "foundation/core/Flags.h"

namespace game {

// The values of a transform that travel, in wire order. One message says with them what follows.
enum class TransformFlags : uint16_t {
  Idle = 0,
  Teleport = 1,  // it jumps there
  PosX = 2,
  PosY = 4,
  PosZ = 8,
  Pos = PosX | PosY | PosZ,
  RotX = 16,
  RotY = 32,
  RotZ = 64,
  Rot = RotX | RotY | RotZ,
  ScaleX = 128,
  ScaleY = 256,
  ScaleZ = 512,
  ScaleUnified = 1024,  // one value for all three
  Scale = ScaleX | ScaleY | ScaleZ | ScaleUnified,
};
constexpr TransformFlags operator|(TransformFlags a, TransformFlags b) { return TransformFlags(int(a) | int(b)); }
constexpr TransformFlags operator&(TransformFlags a, TransformFlags b) { return TransformFlags(int(a) & int(b)); }
constexpr TransformFlags operator-(TransformFlags a, TransformFlags b) { return TransformFlags(int(a) & ~int(b)); }
constexpr TransformFlags& operator|=(TransformFlags& a, TransformFlags b) { return a = a | b; }

// Where the sender had a transform. Whatever isn't flagged is as it was before.
struct TransformState {
  double timeStamp = 0;  // of the sender's clock, s
  Vector3 position, eulerAngles;
  Quaternion rotation;
  Vector3 scale = Vector3(1);
  TransformFlags payloadFlags = TransformFlags::Idle;

  bool HasPosition() const { return IsFlagSet(payloadFlags, TransformFlags::Pos); }
  bool HasRotation() const { return IsFlagSet(payloadFlags, TransformFlags::Rot); }
  bool HasScale() const { return IsFlagSet(payloadFlags, TransformFlags::Scale); }
};

}  // namespace game
