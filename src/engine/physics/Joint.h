#pragma once

#include "engine/base/Maths.h"
#include "engine/physics/BodyPose.h"
#include "engine/world/Component.h"

class btDiscreteDynamicsWorld;
class btRigidBody;
class btTypedConstraint;

namespace engine {

class RigidBody;
struct JointLoad;

// Ties its object's body to another one, or to the still world. A new joint ties to `connectedBody` in the next step,
// in the pose that both have then. While it holds, the two don't collide. It lasts through deactivation and ends with
// the other body.
class Joint : public Component {
  DESCRIBED(Joint, Component)

 public:
  Joint();
  ~Joint() override;

  FIELD(connectedBody, Ref<RigidBody>);
  FIELD(anchor, Vector3);  // in its object's space
  FIELD(axis, Vector3) = Vector3::Right();
  FIELD(breakForce, float) = INFINITY;  // a step that asks for more destroys the joint
  FIELD(breakTorque, float) = INFINITY;
  FIELD(enableCollision, bool) = false;

  void Connect(RigidBody* other);  // in the present pose; none: the still world
  void Release();
  bool IsHolding() const;

  // How far the own body may move and turn against the other one, from the pose in which they were tied.
  struct Form {
    struct Range {
      float low = 0, high = 0;  // low over high: free
      friend bool operator==(const Range&, const Range&) = default;
    };
    static constexpr Range kFree{1, -1};
    Range linear[3], angular[3];  // along and about x = axis, y = secondary axis, z; in degrees
    Vector3 anchor, axis, secondaryAxis = Vector3::Up();

    bool IsFree() const;
    friend bool operator==(const Form&, const Form&) = default;
  };
  virtual Form Measure() const;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

  // Before each step, with what stands for the still world.
  virtual void Pull(btRigidBody& ground) {}
  void PullTogether(btRigidBody& ground, float spring, float damper, float tolerance);

 private:
  friend class Contacts;
  friend class Simulation;

  void Update(btDiscreteDynamicsWorld& world, btRigidBody& ground);
  void TakeRestPose();
  void Tie(RigidBody& own, RigidBody* other, btDiscreteDynamicsWorld& world, btRigidBody& ground);
  void Untie();
  bool IsOverloaded() const;

  enum class Grip { New, Holding, Loose } m_Grip = Grip::New;
  BodyPose m_Rest;  // of the own body in the other one's space

  // While both bodies are in the simulation.
  RigidBody* m_Own = nullptr;
  RigidBody* m_Other = nullptr;  // none: the still world
  Form m_Form;
  Vector3 m_OwnPoint, m_OtherPoint;  // the anchor, from the centres of mass
  std::unique_ptr<JointLoad> m_Load;
  btDiscreteDynamicsWorld* m_World = nullptr;
  std::unique_ptr<btTypedConstraint> m_Constraint;
};

class FixedJoint : public Joint {
  DESCRIBED(FixedJoint, Joint)
};

// Turns about its axis.
class HingeJoint : public Joint {
  DESCRIBED(HingeJoint, Joint)

 public:
  Form Measure() const override;
};

// Pulls the two anchor points together.
class SpringJoint : public Joint {
  DESCRIBED(SpringJoint, Joint)

 public:
  FIELD(spring, float) = 10;
  FIELD(damper, float) = 0.2f;
  FIELD(tolerance, float) = 0.025f;  // a gap that doesn't pull

  Form Measure() const override;

 protected:
  void Pull(btRigidBody& ground) override { PullTogether(ground, spring, damper, tolerance); }
};

enum class JointMotion { Locked, Limited, Free };
ENUM_NAMES(JointMotion, Locked, Limited, Free)

enum class RotationDriveMode { XYAndZ, Slerp };
ENUM_NAMES(RotationDriveMode, XYAndZ, Slerp)

enum class JointProjectionMode { None, PositionAndRotation };
ENUM_NAMES(JointProjectionMode, None, PositionAndRotation)

struct SoftJointLimitSpring {
  DESCRIBED(SoftJointLimitSpring)
  FIELD(spring, float) = 0;
  FIELD(damper, float) = 0;
};

struct SoftJointLimit {
  DESCRIBED(SoftJointLimit)
  FIELD(limit, float) = 0;
  FIELD(bounciness, float) = 0;
  FIELD(contactDistance, float) = 0;
};

struct JointDrive {
  DESCRIBED(JointDrive)
  FIELD(positionSpring, float) = 0;
  FIELD(positionDamper, float) = 0;
  FIELD(maximumForce, float) = 0;
};

// Each of its six motions is locked, limited or free.
class ConfigurableJoint : public Joint {
  DESCRIBED(ConfigurableJoint, Joint)

 public:
  FIELD(secondaryAxis, Vector3) = Vector3::Up();
  FIELD(xMotion, JointMotion) = JointMotion::Free;
  FIELD(yMotion, JointMotion) = JointMotion::Free;
  FIELD(zMotion, JointMotion) = JointMotion::Free;
  FIELD(angularXMotion, JointMotion) = JointMotion::Free;
  FIELD(angularYMotion, JointMotion) = JointMotion::Free;
  FIELD(angularZMotion, JointMotion) = JointMotion::Free;
  FIELD(linearLimit, SoftJointLimit);
  FIELD(lowAngularXLimit, SoftJointLimit);
  FIELD(highAngularXLimit, SoftJointLimit);
  FIELD(angularYLimit, SoftJointLimit);  // either way
  FIELD(angularZLimit, SoftJointLimit);

  // Known to content, without effect.
  FIELD(autoConfigureConnectedAnchor, bool) = true;
  FIELD(connectedAnchor, Vector3);
  FIELD(enablePreprocessing, bool) = true;
  FIELD(massScale, float) = 1;
  FIELD(connectedMassScale, float) = 1;
  FIELD(linearLimitSpring, SoftJointLimitSpring);
  FIELD(angularXLimitSpring, SoftJointLimitSpring);
  FIELD(angularYZLimitSpring, SoftJointLimitSpring);
  FIELD(targetPosition, Vector3);
  FIELD(targetVelocity, Vector3);
  FIELD(xDrive, JointDrive);
  FIELD(yDrive, JointDrive);
  FIELD(zDrive, JointDrive);
  FIELD(targetRotation, Quaternion);
  FIELD(targetAngularVelocity, Vector3);
  FIELD(rotationDriveMode, RotationDriveMode) = RotationDriveMode::XYAndZ;
  FIELD(angularXDrive, JointDrive);
  FIELD(angularYZDrive, JointDrive);
  FIELD(slerpDrive, JointDrive);
  FIELD(projectionMode, JointProjectionMode) = JointProjectionMode::None;
  FIELD(projectionDistance, float) = 0;
  FIELD(projectionAngle, float) = 0;
  FIELD(configuredInWorldSpace, bool) = false;
  FIELD(swapBodies, bool) = false;

  Form Measure() const override;
};

}  // namespace engine
