/*
 * Moves a number towards its target as a damped spring, and a rotation as four such springs with
 * common stiffness and damping.
 */
#include "menu/economy/wheel/Spring.h"

#include "engine/physics/Physics.h"

namespace game {

REGISTER(SpringQuaternion);

void Spring::Update(float stiffness, float damping) {
  constexpr float step = Physics::kStep, kRest = 1e-4f;
  // The floor of 0 keeps strong damping from reversing the velocity.
  velocity = velocity * std::max(0.0f, 1 - step * damping) + step * (targetValue - value) * stiffness;
  value += velocity * step;
  // Both must be small: a spring that rushes through its target is near it, but not at rest.
  if (std::abs(value - targetValue) >= kRest || std::abs(velocity) >= kRest) return;
  value = targetValue;
  velocity = 0;
}

void SpringQuaternion::Write(float Spring::*member, Quaternion q) {
  x.*member = q.x, y.*member = q.y, z.*member = q.z, w.*member = q.w;
}

void SpringQuaternion::Update() {
  // The same rotation with the other sign; its velocity turns along, or it would jerk back.
  float sign = Dot(Value(), TargetValue()) < 0 ? -1 : 1;
  for (Spring* part : {&x, &y, &z, &w}) {
    part->value *= sign;
    part->velocity *= sign;
    part->Update(stiffness, damping);
  }
}

void SpringQuaternion::Reset(Quaternion rotation) {
  Write(&Spring::value, rotation);
  Write(&Spring::targetValue, rotation);
  Write(&Spring::velocity, {0, 0, 0, 0});
}

}  // namespace game
