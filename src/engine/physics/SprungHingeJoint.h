#pragma once

#include "engine/physics/Joint.h"

namespace engine {

// A hinge between two stops, which swings back to the pose of its first step: a flap, a swing door.
class SprungHingeJoint : public HingeJoint {
  DESCRIBED(SprungHingeJoint, HingeJoint)

 public:
  FIELD(minAngle, float) = -90;
  FIELD(maxAngle, float) = 90;
  // Whatever it weighs: its acceleration for each degree away from rest, and for each degree a second.
  FIELD(spring, float) = 100;
  FIELD(damper, float) = 10;

  float Angle() const;  // about its axis, from rest

  Form Measure() const override;
  void OnPhysicsStep() override;

 private:
  Quaternion AgainstOther() const;

  std::optional<Quaternion> m_RestRotation;
};

}  // namespace engine
