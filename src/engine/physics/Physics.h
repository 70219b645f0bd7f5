#pragma once

#include <span>

#include "engine/base/Vector3.h"
#include "engine/physics/Contact.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Clock.h"
#include "engine/world/Layers.h"

namespace engine {

struct RayHit {
  Vector3 point;
  Vector3 normal;
  float distance = 0;
  Ref<Collider> collider;
  Ref<RigidBody> body;       // none: a collider without a body
  Ref<Transform> transform;  // the body's, else the collider's
};

enum class Triggers { Ignore, Hit };
ENUM_NAMES(Triggers, Ignore, Hit)

// The current world's simulation. Queries see whatever was moved or made before them.
class Physics {
 public:
  static constexpr float kStep = float(engine::kStep);

  static Vector3 Gravity();
  static void SetGravity(Vector3 gravity);  // until the next scene

  static void Ignore(Collider& a, Collider& b);  // they never meet again

  // The nearest hit. Any length of `direction` will do. What the start lies in and the backs of triangles aren't hit.
  static bool Ray(Vector3 from, Vector3 direction, float length, LayerMask layers, RayHit* hit = nullptr,
                  Triggers triggers = Triggers::Ignore);
  static bool SphereCast(Vector3 from, float radius, Vector3 direction, float length, LayerMask layers,
                         RayHit* hit = nullptr, Triggers triggers = Triggers::Ignore);

  // Fill `found` and return how many fitted.
  static int OverlapSphere(Vector3 centre, float radius, LayerMask layers, std::span<Collider*> found,
                           Triggers triggers = Triggers::Ignore);
  static int OverlapCapsule(Vector3 a, Vector3 b, float radius, LayerMask layers, std::span<Collider*> found,
                            Triggers triggers = Triggers::Ignore);
};

}  // namespace engine
