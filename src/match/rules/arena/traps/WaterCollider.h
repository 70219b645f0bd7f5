#pragma once

#include "engine/world/Layers.h"
#include "foundation/time/CoroutineX.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class Collider;
class RigidBody;
}  // namespace engine

namespace game {

// A kinematic platform on water. It sinks when something lands on it, and comes up again.
class WaterCollider : public Component {
  DESCRIBED(WaterCollider, Component)

 public:
  FIELD(targetLayers, LayerMask) = LayerMask::Everything();
  FIELD(drownedPosition, Vector3) = Vector3(0, -1, 0);  // from where it floats
  FIELD(delay, float) = 0.5f;
  FIELD(drownDuration, float) = 2;
  FIELD(disabledDuration, float) = 1;
  FIELD(drownSfx, SoundIdentityReference);

  void OnCreate() override;
  void OnContactBegin(const Contact& contact) override;

 private:
  Routine Drown();

  CoroutineX enumerator{this};
  Vector3 defaultPosition;
  Ref<RigidBody> rigid;
  Ref<Collider> coll;
};

}  // namespace game
