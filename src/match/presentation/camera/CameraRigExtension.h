#pragma once

#include "engine/base/Quaternion.h"
#include "engine/graphics/rig/Damp.h"
#include "foundation/core/Engine.h"

namespace game {

// Brings a value nearer to another: after `time` seconds a hundredth of the gap is left.
class CameraRigExtension {
 public:
  static float InverseDamp(float from, float to, float time, float dt) { return from + Damp(to - from, time, dt); }
  static Vector3 InverseDamp(Vector3 from, Vector3 to, float time, float dt) {
    return Vector3::Each([=](float a, float b) { return InverseDamp(a, b, time, dt); }, from, to);
  }
  static Quaternion InverseDamp(Quaternion from, Quaternion to, float time, float dt) {  // part by part
    return {InverseDamp(from.x, to.x, time, dt), InverseDamp(from.y, to.y, time, dt),
            InverseDamp(from.z, to.z, time, dt), InverseDamp(from.w, to.w, time, dt)};
  }
};

}  // namespace game
