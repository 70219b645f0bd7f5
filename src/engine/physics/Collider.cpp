/*
 * Measures colliders in world units and finds the body they belong to. Each kind of collider turns
 * its fields and its transform's scale into a Form, from which Bounds makes a box along the
 * world's axes. Enabling, disabling and moving are passed to the Simulation.
 */
#include "engine/physics/Collider.h"

#include <btBulletCollisionCommon.h>

#include "engine/physics/RigidBody.h"
#include "engine/physics/Simulation.h"
#include "engine/world/Object.h"
#include "engine/world/Surface.h"

namespace engine {

REGISTER(PhysicsMaterial);
REGISTER(Collider);
REGISTER(SphereCollider);
REGISTER(CapsuleCollider);
REGISTER(BoxCollider);
REGISTER(MeshCollider);

namespace {

Vector3 Absolute(Vector3 v) {
  return Vector3::Each([](float part) { return std::abs(part); }, v);
}

// Any shape has some size, and none that Bullet can't bear; no number at all counts as nothing.
float Sound(float size) { return std::min(std::max(1e-4f, size), 1e5f); }

}  // namespace

// Defined here with the destructor because the header only declares the Bullet types that its
// unique pointers own.
Collider::Collider() = default;

Collider::~Collider() {
  // Ignoring is recorded on both sides, so a collider that goes has to be struck from the others'
  // lists.
  for (Collider* other : m_Ignored) std::erase(other->m_Ignored, this);
}

RigidBody* Collider::Body() const {
  // A disabled body is passed over and the search goes on upwards.
  return FindBody([](const RigidBody& body) { return body.IsEnabled(); });
}

RigidBody* Collider::FindBody(FunctionRef<bool(const RigidBody&)> counts) const {
  for (const Transform* at = GetTransform(); at; at = at->Parent())
    for (Component* component : at->GetObject()->Components())
      if (component->Info().IsA(ClassOf<RigidBody>()) && counts(*static_cast<RigidBody*>(component)))
        return static_cast<RigidBody*>(component);
  return nullptr;
}

engine::Bounds Collider::Bounds() const {
  Form form = Measure();
  Quaternion rotation = GetTransform()->Rotation();
  Vector3 center = GetTransform()->Position() + rotation * form.center;
  if (form.kind == Form::Mesh) {
    std::vector<Vector3> corners;
    if (form.surface) corners = form.surface->Corners();
    // Starts from a real corner so that the box holds no point outside the mesh; without corners
    // it is a point.
    engine::Bounds bounds{corners.empty() ? center : GetTransform()->ToWorld(corners[0]), {}};
    for (Vector3 corner : corners) bounds.Include(GetTransform()->ToWorld(corner));
    return bounds;
  }
  Vector3 half = form.size;
  if (form.kind == Form::Capsule) half[form.axis] = form.length / 2;
  // Adds up how far each half axis reaches. A box with halves of 1, turned by 45 degrees about y,
  // reaches 1.41 along x and z and 1 along y.
  Vector3 reach = Absolute(rotation * Vector3(half.x, 0, 0)) + Absolute(rotation * Vector3(0, half.y, 0)) +
                  Absolute(rotation * Vector3(0, 0, half.z));
  return {center, reach + Vector3(form.radius)};
}

void Collider::OnEnabled() { Simulation::Current->Enter(*this); }
void Collider::OnDisabled() { Simulation::Current->Leave(*this); }
void Collider::OnMoved() { Simulation::Current->MarkMoved(*this); }

// ---- Shapes

Collider::Form SphereCollider::Measure() const {
  Vector3 scale = GetTransform()->WorldScale(), size = Absolute(scale);
  Form form{.kind = Form::Sphere, .center = scale * center};
  // A sphere stays round under uneven scale and takes the largest part: radius 0.5 at scale (1, 2,
  // 3) becomes 1.5.
  form.radius = Sound(radius * std::max({size.x, size.y, size.z}));
  return form;
}

Collider::Form CapsuleCollider::Measure() const {
  Vector3 scale = GetTransform()->WorldScale(), size = Absolute(scale);
  Form form{.kind = Form::Capsule, .center = scale * center, .axis = std::clamp(int(direction), 0, 2)};
  form.radius = Sound(radius * std::max(size[(form.axis + 1) % 3], size[(form.axis + 2) % 3]));
  // Height 2 with radius 0.5 leaves 1 between the centres. A height below twice the radius ends at
  // the least size, which is nearly a sphere.
  form.length = Sound(height * size[form.axis] - 2 * form.radius);
  return form;
}

Collider::Form BoxCollider::Measure() const {
  Vector3 scale = GetTransform()->WorldScale();
  return {.kind = Form::Box, .center = scale * center, .size = Vector3::Each(Sound, Absolute(scale * size) / 2)};
}

Collider::Form MeshCollider::Measure() const {
  // The scale keeps its signs, since they tell whether the mesh is mirrored.
  return {.kind = Form::Mesh, .size = GetTransform()->WorldScale(), .surface = mesh.Get()};
}

}  // namespace engine
