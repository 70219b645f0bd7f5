#pragma once

#include "engine/base/Vector3.h"

namespace engine {

class Collider;
class RigidBody;
class Transform;

// What a contact hook is told, from the side of its object.
struct Contact {
  Collider* own;
  Collider* other;
  RigidBody* otherBody;    // none: a collider without a body
  Transform* otherObject;  // the body's, else the collider's
  Vector3 point;           // the deepest
  Vector3 normal;          // towards the own side
};

}  // namespace engine
