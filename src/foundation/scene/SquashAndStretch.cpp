/*
 * Derives velocity and its change from the positions of successive physics steps and eases the
 * object's scale towards a deformation made from that change.
 */
#include "foundation/scene/SquashAndStretch.h"

#include "engine/graphics/Renderer.h"
#include "engine/world/Clock.h"
#include "engine/world/Transform.h"

namespace game {

REGISTER(SquashAndStretch);

void SquashAndStretch::OnCreate() {
  childRenderer->GetTransform()->SetLocalPosition({});
  m_PrevPosition = GetTransform()->Position();
}

void SquashAndStretch::OnPhysicsStep() {
  Transform &own = *GetTransform(), &child = *childRenderer->GetTransform();
  Vector3 position = own.Position(), velocity = (position - m_PrevPosition) / float(kStep);
  Vector3 change = velocity - m_Velocity;
  m_PrevPosition = position;
  m_Velocity = velocity;

  // What one axis gains, the other two lose by half.
  Vector3 target = Vector3::Each(
      [&](float part) { return std::clamp(part * 1.5f - change.Sum() / 2, -scaleClamp, scaleClamp); }, change);
  // A change of (2, 0, 0) gives the target (2, -1, -1); from rest, a tenth of it makes the scale
  // (0.92, 1.04, 1.04).
  m_SquashStretchVector = Lerp(m_SquashStretchVector, target, scaleSpeed);

  // Read before the parent's rotation is cleared, which would turn the child along.
  Quaternion facing = child.Rotation();
  own.SetRotation({});
  own.SetLocalScale(Vector3(1) - m_SquashStretchVector * scaleFactor);
  child.SetRotation(facing);
}

}  // namespace game
