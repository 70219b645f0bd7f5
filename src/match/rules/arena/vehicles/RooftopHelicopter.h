#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "models/MinMax.h"

namespace engine {
class ParticleSystem;
}

namespace game {

class Hero;
class Hero_VolumeTrigger;
class PathFollowerTrackGroup;

// Its downwash blows heroes away from below it, the harder the nearer they are. Whoever dives is hardly moved.
class RooftopHelicopter : public Component {
  DESCRIBED(RooftopHelicopter, Component)

 public:
  FIELD(trackGroup, Ref<PathFollowerTrackGroup>);  // that flies it
  FIELD(trigger, Ref<Hero_VolumeTrigger>);         // a cylinder
  FIELD(windForce, MinMaxFloat) = {10, 20};        // from the rim to the centre: a change of speed in each step
  FIELD(windForceDivingMultiplier, float) = 0.1f;
  FIELD(windNoiseFrequency, float) = 3;
  FIELD(windNoiseAmplitude, float) = 0.3f;
  FIELD(maxWindVelocity, float) = 15;
  FIELD(minAmountOfMatches, int) = 0;  // a host that has finished fewer has no helicopter

  void OnFirstFrame() override;
  void OnPhysicsStep() override;

 private:
  void SetUp();
  void Blow(Hero& hero, float gust) const;
};

// The dust that it raises from the ground.
class RooftopHelicopterFX : public Component {
  DESCRIBED(RooftopHelicopterFX, Component)

 public:
  FIELD(helicopter, Ref<Component>);  // any part of it, for its place
  FIELD(groundDustFX, Ref<ParticleSystem>);
  FIELD(sfxPitch, MinMaxFloat) = {0.9f, 1.1f};  // kept only

  void OnFirstFrame() override;
  void OnEachFrame() override;
};

}  // namespace game
