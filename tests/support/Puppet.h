/*
 * Holds a jointed body upright by pushing and turning its parts before each physics step. `Puppet`
 * decides on the forces and `EngineParts` applies them to the bodies of a cloned prefab; a `Part`
 * is the number by which both mean the same body. `Stand` also sets the strength that scales
 * `Align`, so it comes before `Punch` in a step.
 */
#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/world/Object.h"
#include "engine/world/Resources.h"

namespace engine::puppet {

// These index `EngineParts::bodies`, which is filled in the order of the prefab's children, so the
// two orders must agree.
enum Part {
  Pelvis,
  LeftFemur,
  RightFemur,
  Middle,
  Anchor,
  LeftKnee,
  LeftFoot,
  RightKnee,
  RightFoot,
  Breast,
  Head,
  LeftShoulder,
  LeftArm,
  LeftHand,
  RightShoulder,
  RightArm,
  RightHand,
  Sphere,
  kPartCount
};

// These are meant to overlap.
constexpr std::pair<Part, Part> kIgnored[] = {
    {Breast, Head},          {Breast, LeftShoulder},     {Breast, LeftArm},        {Breast, RightShoulder},
    {Breast, RightArm},      {Breast, Middle},           {Pelvis, Breast},         {Pelvis, Middle},
    {Pelvis, LeftFemur},     {Pelvis, RightFemur},       {Pelvis, LeftKnee},       {Pelvis, RightKnee},
    {LeftArm, LeftShoulder}, {LeftArm, LeftHand},        {LeftShoulder, LeftHand}, {RightArm, RightShoulder},
    {RightArm, RightHand},   {RightShoulder, RightHand}, {LeftFemur, LeftKnee},    {RightFemur, RightKnee}};

// Keeps a body of 18 parts on its feet, in the way that heroes do: for tests and benchmarks of physics. `Parts` may be
// the engine's or another's.
template <class Parts>
class Puppet {
 public:
  explicit Puppet(Parts parts) : parts(std::move(parts)) {}

  // Another type in its place needs `Push`, `Turn`, `StopSpin`, `Spin`, `Up` and `Forward`, called
  // as here.
  Parts parts;
  Vector3 direction{0, 0, 1};
  bool isLimp = false;

  // Before each physics step.
  void Stand() {
    // Strength comes back over five steps after being limp, 0.2 at a time, so the body isn't
    // jerked upright.
    m_Strength = isLimp ? 0 : std::min(1.0f, m_Strength + 0.2f);
    if (isLimp) return;
    constexpr Vector3 up{0, 1, 0};
    Vector3 pull = up * (10.7f * m_Strength);
    parts.Push(Breast, pull);
    Align(Head, parts.Forward(Head), direction * 3, 3);
    Align(Head, parts.Up(Head), up, 5);
    // Torque grows with the target's length and the square of the speed: with a `direction` of
    // length 1, facing it weighs 10 * 64 = 640 against 64 for staying upright.
    for (int part : {Breast, Middle}) {
      Align(part, parts.Up(part), up, 8);
      Align(part, parts.Forward(part), direction * 10, 8);
    }
    for (int part : {Pelvis, LeftFemur, LeftKnee, RightFemur, RightKnee}) Align(part, parts.Up(part), up, 6);
    // Feet go down as the breast goes up, which stretches the body between them.
    for (int foot : {LeftFoot, RightFoot}) parts.Push(foot, -pull);
    parts.StopSpin(Sphere);
  }

  void Jump() {
    for (int part : {Breast, Middle, Pelvis}) parts.Push(part, {0, 35, 0});
  }

  // In each of the 7 steps of a punch.
  void Punch(Vector3 towards) {
    parts.Push(RightShoulder, towards * -23.3f);
    for (int part : {RightArm, RightHand}) parts.Push(part, towards * 8.775f);
    for (int part : {RightShoulder, RightArm}) Align(part, parts.Up(part), towards, 5);
  }

 private:
  // Turns an axis of the part, as it will be a moment later, towards the target.
  void Align(int part, Vector3 axis, Vector3 target, float speed) {
    // Looking ahead by the present spin damps the swing: at 2 rad/s and speed 5 the axis is taken
    // 2 * 0.1 / 5 = 0.04 rad further. The speed is a divisor, so the strength must be above 0.
    speed *= m_Strength;
    Vector3 spin = parts.Spin(part);
    Vector3 later = AngleAxis(Length(spin) * 0.1f / speed * kRadToDeg, spin) * axis;
    parts.Turn(part, Cross(later, target * 10) * (speed * speed));
  }

  float m_Strength = 0;
};

class EngineParts {
 public:
  explicit EngineParts(Vector3 position)
      : root(Clone(Resources::Load<Object>("Prefabs/Body"), position, Quaternion())) {
    for (Transform* part : root->GetTransform()->Children()) {
      RigidBody* body = part->GetObject()->Get<RigidBody>().Get();
      // Ten times the inertia makes the same torque change a part's spin a tenth as much.
      body->SetInertiaTensor(body->InertiaTensor() * 10);
      bodies.push_back(body);
    }
    // Comes after the loop, since `ColliderOf` looks into `bodies`.
    for (auto [part, other] : kIgnored) Physics::Ignore(*ColliderOf(part), *ColliderOf(other));
  }

  Object* root;
  std::vector<RigidBody*> bodies;

  Collider* ColliderOf(int part) const { return bodies[size_t(part)]->GetObject()->Get<Collider>().Get(); }
  Vector3 At(int part) const { return bodies[size_t(part)]->GetTransform()->Position(); }
  Vector3 Up(int part) const { return bodies[size_t(part)]->GetTransform()->Up(); }
  Vector3 Forward(int part) const { return bodies[size_t(part)]->GetTransform()->Forward(); }
  Vector3 Spin(int part) const { return bodies[size_t(part)]->AngularVelocity(); }
  void Push(int part, Vector3 velocity) { bodies[size_t(part)]->Add(velocity, ForceMode::VelocityChange); }
  void Turn(int part, Vector3 torque) { bodies[size_t(part)]->AddTorque(torque); }
  void StopSpin(int part) { bodies[size_t(part)]->SetAngularVelocity({}); }
};

}  // namespace engine::puppet
