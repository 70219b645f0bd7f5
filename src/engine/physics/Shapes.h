#pragma once

#include "engine/physics/Collider.h"

class btVector3;

namespace engine {

std::unique_ptr<btCollisionShape> MakeShape(const Collider::Form& form, bool isHull);

// A shape filled evenly: its inertia is that of one kilogram about its centre of mass.
struct Solid {
  float volume = 0;
  Vector3 centre;
  Vector3 inertia;
};
Solid Fill(const Collider::Form& form);

// Of a mesh: whether something that moves this way comes from behind the triangle.
bool IsBack(const btCollisionObject& object, int triangle, const btVector3& way);

}  // namespace engine
