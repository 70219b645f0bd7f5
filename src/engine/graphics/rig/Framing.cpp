/*
 * Moves the camera without turning it, so that the target comes to lie straight ahead at a
 * distance within the range. The gap is split along the camera's axes and Damp closes a part of
 * each.
 */
#include "engine/graphics/rig/Framing.h"

#include "engine/graphics/rig/Damp.h"
#include "engine/graphics/rig/TargetGroup.h"
#include "engine/world/Clock.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(Framing);

void Framing::Follow(const Transform* target, float fieldOfView, float aspect) {
  if (!target) return;
  Transform& camera = *GetTransform();
  const Vector3 point = target->Position(), forward = camera.Forward();
  float distance = Dot(point - camera.Position(), forward);
  if (Ref<TargetGroup> group = target->Get<TargetGroup>()) {
    const float tall = std::tan(fieldOfView * kDegToRad / 2);
    // The sphere just touches the sides of the view: at 60 degrees and an aspect of 1, a radius of
    // 3 needs 3 / sin(30) = 6.
    distance = group->Radius() / std::sin(std::atan(tall * std::min(aspect, 1.0f)));
  }
  distance = std::max(minDistance, std::min(distance, maxDistance));

  const Vector3 gap = point - forward * distance - camera.Position();
  // After a frame without Follow the whole gap is taken at once.
  const bool isJump = m_LastFrame != Clock::Frames() - 1;
  m_LastFrame = Clock::Frames();
  const float dt = Clock::Delta();
  auto close = [dt](float part, float time) { return Damp(part, time, dt); };
  const Vector3 move = camera.DirectionToWorld(Vector3::Each(close, camera.DirectionToLocal(gap), damping));
  camera.SetPosition(camera.Position() + (isJump ? gap : move));
}

}  // namespace engine
