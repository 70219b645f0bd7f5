#pragma once

#include "engine/physics/RigidBody.h"
#include "foundation/core/Engine.h"

namespace game {

// Steers bodies.
struct PhysX {
  static void AddVelocityForce(RigidBody& rigidbody, Vector3 force) { rigidbody.Add(force, ForceMode::VelocityChange); }
  static void AddImpulseForce(RigidBody& rigidbody, Vector3 force) { rigidbody.Add(force, ForceMode::Impulse); }

  // The turn from one direction to the other beyond the one about the vertical. In degrees, and used as radians a
  // second: all tuning rests on it.
  static Vector3 GetRotateTowardsVector(Vector3 fromDirection, Vector3 toDirection, float speed = 1);
  static void RotateTowards(RigidBody& rigid, Vector3 fromDirection, Vector3 toDirection, float speed = 1) {
    rigid.SetAngularVelocity(GetRotateTowardsVector(fromDirection, toDirection, speed));
  }

  // Pulls an axis of the body to the target, as it will lie `stability / speed` seconds from now.
  static void ATV1(RigidBody& rigid, Vector3 alignmentVector, Vector3 targetVector, float stability, float speed);
};

}  // namespace game
