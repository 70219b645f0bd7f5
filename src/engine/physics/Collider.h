#pragma once

#include "engine/base/Bounds.h"
#include "engine/base/FunctionRef.h"
#include "engine/physics/BodyPose.h"
#include "engine/world/Asset.h"
#include "engine/world/Component.h"
#include "engine/world/Transform.h"

class btCollisionObject;
class btCollisionShape;

namespace engine {

class RigidBody;
class Surface;

// How things slide and bounce. A pair takes the product of both.
class PhysicsMaterial : public Asset {
  DESCRIBED(PhysicsMaterial, Asset)

 public:
  FIELD(friction, float) = 1;
  FIELD(bounciness, float) = 0;
};

// A shape that others run into: a part of the nearest body on its object or above, else of the still world. A trigger
// only notices them. Everything about it may change at any time, and its transform's scale counts.
class Collider : public Component, private TransformWatcher {
  DESCRIBED(Collider, Component)

 public:
  Collider();
  ~Collider() override;

  FIELD(isTrigger, bool) = false;
  FIELD(material, Ref<PhysicsMaterial>);  // none: friction 1, no bounce

  RigidBody* Body() const;
  engine::Bounds Bounds() const;  // around it in the world

  // In world units, before the transform's rotation.
  struct Form {
    enum Kind { Sphere, Capsule, Box, Mesh } kind = Sphere;
    Vector3 center;    // from the transform's position
    float radius = 0;  // of spheres and capsules
    float length = 0;  // of capsules: between the centres of their caps
    int axis = 1;      // along which a capsule lies
    Vector3 size;      // half a box; a mesh's scale
    const Surface* surface = nullptr;

    friend bool operator==(const Form&, const Form&) = default;
  };
  virtual Form Measure() const = 0;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class Physics;
  friend class Contacts;
  friend class Simulation;
  friend class Touches;
  void OnMoved() override;
  float Friction() const { return material ? material->friction : 1; }
  float Bounciness() const { return material ? material->bounciness : 0; }
  RigidBody* FindBody(FunctionRef<bool(const RigidBody&)> counts) const;  // the nearest

  std::vector<Collider*> m_Ignored;  // for ever

  // While it is in the simulation.
  int m_Place = -1;         // among its colliders
  bool m_IsListed = false;  // as changed
  RigidBody* m_Body = nullptr;
  BodyPose m_Offset;  // in its body
  Form m_Form;
  int m_Layer = 0;
  bool m_WasTrigger = false;
  std::unique_ptr<btCollisionShape> m_Shape;
  std::unique_ptr<btCollisionObject> m_Object;  // unless it is a part of a body
};

class SphereCollider : public Collider {
  DESCRIBED(SphereCollider, Collider)

 public:
  FIELD(center, Vector3);
  FIELD(radius, float) = 0.5f;

  Form Measure() const override;
};

class CapsuleCollider : public Collider {
  DESCRIBED(CapsuleCollider, Collider)

 public:
  enum class Direction { X, Y, Z };
  FIELD(center, Vector3);
  FIELD(radius, float) = 0.5f;
  FIELD(height, float) = 1;  // with its caps
  FIELD(direction, Direction) = Direction::Y;

  Form Measure() const override;
};
ENUM_NAMES(CapsuleCollider::Direction, X, Y, Z)

class BoxCollider : public Collider {
  DESCRIBED(BoxCollider, Collider)

 public:
  FIELD(center, Vector3);
  FIELD(size, Vector3) = Vector3(1);

  Form Measure() const override;
};

// The triangles of a mesh; on a body, or as a trigger, its convex hull.
class MeshCollider : public Collider {
  DESCRIBED(MeshCollider, Collider)

 public:
  FIELD(mesh, Ref<Surface>);

  Form Measure() const override;
};

}  // namespace engine
