#pragma once

#include "engine/world/Component.h"
#include "engine/world/Layers.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class TrailRenderer;
}

namespace game {

class FastShadowProjector;
class PlayerData;
enum class FootballEventType : uint8_t;

// The ball's trail and sounds, where somebody watches. Its trigger notices what the ball hits, on clients too.
class BallFX : public Component {
  DESCRIBED(BallFX, Component)

 public:
  FIELD(collisionSFXMask, LayerMask);
  FIELD(dynamicCollisionSFX, SoundIdentityReferenceArray);  // in the air
  FIELD(envirCollisionSFX, SoundIdentityReferenceArray);    // on the ground
  FIELD(crossbarCollisionSFX, SoundIdentityReferenceArray);

  void OnCreate() override;
  void OnEachFrame() override;
  void OnTriggerBegin(Collider& other) override;

 private:
  void OnFootbalEvent(FootballEventType type, Ref<PlayerData> player);
  void OnBallOwnerChanged(Ref<PlayerData> previous, Ref<PlayerData> owner);
  static void ShakeCrossbar(Transform* crossbar);

  Vector3 prevPosition, velocity;    // the second: as seen in the last frame, in a second
  double nextCollisionPlayTime = 0;  // game time
  Ref<FastShadowProjector> shadowProjector;
  Ref<TrailRenderer> trail;
};

}  // namespace game
