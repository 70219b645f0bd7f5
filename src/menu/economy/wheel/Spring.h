#pragma once

#include "engine/base/Described.h"
#include "engine/base/Quaternion.h"
#include "foundation/core/Engine.h"

namespace game {

// A number that swings towards its target, by one physics step with each update.
struct Spring {
  float value = 0, velocity = 0, targetValue = 0;

  void Update(float stiffness, float damping);
};

// A rotation that does so, the short way. Its value is not normalised.
class SpringQuaternion {
  DESCRIBED(SpringQuaternion)

 public:
  SpringQuaternion() = default;
  SpringQuaternion(float stiffness, float damping) : stiffness(stiffness), damping(damping) {}

  FIELD(stiffness, float) = 0;
  FIELD(damping, float) = 0;

  Quaternion Value() const { return Read(&Spring::value); }
  Quaternion Velocity() const { return Read(&Spring::velocity); }
  Quaternion TargetValue() const { return Read(&Spring::targetValue); }
  void SetTargetValue(Quaternion target) { Write(&Spring::targetValue, target); }

  void Update();
  void Reset(Quaternion rotation);  // at rest there

 private:
  Quaternion Read(float Spring::*member) const { return {x.*member, y.*member, z.*member, w.*member}; }
  void Write(float Spring::*member, Quaternion q);

  Spring x, y, z, w;
};

}  // namespace game
