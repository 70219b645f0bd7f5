#pragma once

#include "engine/physics/RigidBody.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class Hero_VolumeTrigger;

// Pushes the heroes in its object's volume in each step: a fan, a belt.
class HeroForceVolume : public Component {
  DESCRIBED(HeroForceVolume, Component)

 public:
  FIELD(forceMode, ForceMode) = ForceMode::Force;
  FIELD(force, Vector3);
  FIELD(forceMultiplier, float) = 1;
  FIELD(onlyWhenOnGround, bool) = true;
  FIELD(localSpace, bool) = false;  // the force turns with its object

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  Ref<Hero_VolumeTrigger> volume;
};

}  // namespace game
