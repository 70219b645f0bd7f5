#pragma once

#include <span>

#include "engine/base/FunctionRef.h"
#include "engine/base/Maths.h"
#include "engine/physics/BodyPose.h"
#include "engine/world/Component.h"
#include "engine/world/Transform.h"

class btCompoundShape;
class btRigidBody;

namespace engine {

class Collider;
class Joint;

enum class ForceMode { Force, Acceleration, Impulse, VelocityChange };
ENUM_NAMES(ForceMode, Force, Acceleration, Impulse, VelocityChange)

enum class Detection { Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative };
ENUM_NAMES(Detection, Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative)

enum class Interpolation { None, Interpolate, Extrapolate };
ENUM_NAMES(Interpolation, None, Interpolate, Extrapolate)

// Lets physics move its object. Members may be written at any time, the next step uses them; any write wakes it.
class RigidBody : public Component, private TransformWatcher {
  DESCRIBED(RigidBody, Component)

 public:
  RigidBody();
  ~RigidBody() override;

  FIELD(mass, float) = 1;
  FIELD(drag, float) = 0;
  FIELD(angularDrag, float) = 0.05f;
  FIELD(useGravity, bool) = true;
  FIELD(constraints, int) = 0;  // what stands still: position x 2, y 4, z 8; rotation x 16, y 32, z 64
  FIELD(collisionDetection, Detection) = Detection::Discrete;  // others never pass through walls
  FIELD(interpolation, Interpolation) = Interpolation::None;   // others show a blend between steps
  FIELD(maxAngularVelocity, float) = 7;
  FIELD(maxDepenetrationVelocity, float) = 10;  // how fast it leaves what it overlaps
  FIELD(sleepThreshold, float) = 0.005f;        // energy for each kilogram

  // Kinematic: moved by code only. It pushes and carries others and feels nothing.
  bool IsKinematic() const { return isKinematic; }
  void SetKinematic(bool kinematic);

  // Radians per second. Set velocities count and read back at once.
  Vector3 Velocity() const { return m_Velocity; }
  Vector3 AngularVelocity() const { return m_AngularVelocity; }
  void SetVelocity(Vector3 velocity);
  void SetAngularVelocity(Vector3 velocity);

  // Collected until the simulation: velocities that are read before it don't show them.
  void Add(Vector3 force, ForceMode mode = ForceMode::Force);
  void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
  void AddLocalTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
  // Away from a point `lift` below the centre, weaker with the distance, the same for every mass.
  void AddExplosion(float strength, Vector3 centre, float radius, float lift = 0);

  // Arrive in the next step; a kinematic body carries and pushes on its way.
  void MoveTo(Vector3 position);
  void TurnTo(Quaternion rotation);

  // From the solid colliders, until set by hand. In its own axes.
  Vector3 InertiaTensor() const;
  void SetInertiaTensor(Vector3 inertia);
  Vector3 CentreOfMass() const;  // in the world
  void SetCentreOfMass(Vector3 local);

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class Collider;
  friend class Contacts;
  friend class Joint;
  friend class Physics;
  friend class Simulation;

  struct Changes {  // collected for the next step
    Vector3 impulse, velocity;
  };
  struct Weight {
    Vector3 centre, inertia;
  };

  void OnMoved() override;
  void Wake() { m_IsWoken = true; }
  void ForgetWay();
  bool Accepts(bool isFinite);
  float SoundMass() const { return std::min(std::max(1e-4f, mass), 1e9f); }
  void Collect(Changes& changes, Vector3 force, ForceMode mode);
  std::vector<Collider*> FindSolids(FunctionRef<bool(const Collider&)> counts) const;
  Weight Weigh() const;
  Weight Weigh(std::span<Collider* const> solids) const;

  FIELD(isKinematic, bool) = false;

  Vector3 m_Velocity, m_AngularVelocity;
  Changes m_Linear, m_Angular;
  std::optional<Vector3> m_MoveTo;
  std::optional<Quaternion> m_TurnTo;
  std::optional<Vector3> m_OwnInertia, m_OwnCentre;
  bool m_ToldOfFault = false;
  bool m_IsWoken = false;   // something was written
  bool m_IsPlaced = false;  // the next step doesn't count how it came where it is

  // While it is in the simulation.
  bool m_IsIn = false;
  bool m_IsListed = false;        // as changed
  bool m_IsBuilt = false;         // of its present colliders
  bool m_HasMoved = false;        // by code
  bool m_IsCarried = false;       // by a body above it: keeps its own pose
  bool m_IsBetweenSteps = false;  // shows a blend
  bool m_WasKinematic = false;
  int m_Held = 0;   // by its constraints, and by gravity
  int m_Depth = 0;  // below other transforms
  float m_Mass = 0;
  Weight m_Weight;
  BodyPose m_Now, m_Before;  // after the last step and the one before
  BodyPose m_Shown;          // written to the transform
  std::vector<Collider*> m_Solids;
  std::vector<Joint*> m_Joints;                 // that hold it
  std::unique_ptr<btCompoundShape> m_Compound;  // of several colliders, or of one beside the centre of mass
  std::unique_ptr<btRigidBody> m_Rigid;
};

}  // namespace engine
