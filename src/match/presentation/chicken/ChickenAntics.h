#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class ParticleSystem;
}

namespace game {

class ChickenRendering;

// Legs, wings, neck and voice, from how the chicken is seen to move: it struts and clucks, and when it runs or is off
// the ground it flaps, squawks and loses feathers.
class ChickenAntics : public Component {
  DESCRIBED(ChickenAntics, Component)

 public:
  FIELD(rendering, Ref<ChickenRendering>);
  FIELD(legs, List<Ref<Transform>>);   // left, right
  FIELD(wings, List<Ref<Transform>>);  // the same
  FIELD(neck, Ref<Transform>);
  FIELD(feathers, Ref<ParticleSystem>);
  FIELD(clucks, SoundIdentityReferenceArray);
  FIELD(squawks, SoundIdentityReferenceArray);
  FIELD(panicSpeed, float) = 1.4f;

  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  void Pose();
  void Cry();

  Vector3 m_LastPlace;
  float m_Speed = 0, m_Panic = 0;            // both smoothed; panic from 0 to 1
  float m_Stride = 0;                        // radians
  double m_NextCluck = 0, m_NextSquawk = 0;  // game time
};

}  // namespace game
