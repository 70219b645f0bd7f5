/*
 * Both components turn the transforms they list in every frame: one at a fixed rate, the other by
 * how far its object has moved.
 */
#include "match/rules/arena/scenery/ConstantTransformRotation.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(ConstantTransformRotation);
REGISTER(FakeWheelController);

void ConstantTransformRotation::OnEachFrame() {
  for (const Ref<Transform>& target : targets)
    if (target) target->Turn(eulerAngles * float(Clock::Delta()), space);
}

void FakeWheelController::OnEachFrame() {
  const Vector3 position = GetTransform()->Position(), way = position - std::exchange(prevPosition, position);
  // Going backwards rolls the wheel backwards: 0.5 units against the object's forward direction at
  // 360 a unit give -180 degrees.
  const float angle = Length(way) * anglePerUnit * (Dot(way, GetTransform()->Forward()) < 0 ? -1.0f : 1.0f);
  for (const Ref<Transform>& wheel : wheels)
    if (wheel) wheel->SetLocalRotation(Normalized(wheel->LocalRotation() * AngleAxis(angle, axis)));
}

}  // namespace game
