#pragma once

#include "engine/world/Component.h"
#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace engine {
ENUM_NAMES(Space, World, Self)
}

namespace game {

// Turns what is only seen: fans, rotors.
class ConstantTransformRotation : public Component {
  DESCRIBED(ConstantTransformRotation, Component)

 public:
  FIELD(targets, List<Ref<Transform>>);
  FIELD(eulerAngles, Vector3);  // in a second
  FIELD(space, Space) = Space::World;

  void OnEachFrame() override;
};

// Lets wheels roll as its object moves.
class FakeWheelController : public Component {
  DESCRIBED(FakeWheelController, Component)

 public:
  FIELD(wheels, List<Ref<Transform>>);
  FIELD(anglePerUnit, float) = 360;
  FIELD(axis, Vector3) = Vector3::Forward();  // each wheel's own

  void OnCreate() override { prevPosition = GetTransform()->Position(); }
  void OnEachFrame() override;

 private:
  Vector3 prevPosition;
};

}  // namespace game
