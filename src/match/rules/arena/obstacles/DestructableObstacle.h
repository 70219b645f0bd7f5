#pragma once

#include "engine/motion/Tween.h"
#include "foundation/time/CoroutineX.h"
#include "match/net/NetworkObject.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class Collider;
class Renderer;
}  // namespace engine

namespace game {

// A tile that glows and shakes under a hero, vanishes and may come back. The host decides, all peers follow.
class DestructableObstacle : public NetworkBehaviour {
  DESCRIBED(DestructableObstacle, NetworkBehaviour)

 public:
  FIELD(disabled, bool) = false;  // it never comes back; with tweenColor it never breaks, and only glows
  FIELD(destructDelay, float) = 1.5f;
  FIELD(revive, bool) = false;
  FIELD(reviveDelay, float) = 5;

  FIELD(shakePosition, bool) = false;
  FIELD(shakePositionDuration, float) = 1.5f;
  FIELD(shakePositionVibrato, int) = 10;
  FIELD(shakePositionRandomness, float) = 90;
  FIELD(shakePositionStrength, Vector3) = Vector3(1, 0, 1);
  FIELD(shakePositionFadeOut, bool) = true;

  FIELD(tweenColor, bool) = false;
  FIELD(tweenColorDuration, float) = 1;
  FIELD(colorEase, Ease) = Ease::OutQuad;
  FIELD(colorId, Text) = "_Emission";
  FIELD(fromColor, Color) = Color(0, 0, 0, 1);
  FIELD(toColor, Color) = Color::White();
  FIELD(fadeOutDelay, float) = 1;  // of one that only glows
  FIELD(fadeOutDuration, float) = 3;

  FIELD(destructSfx, SoundIdentityReference);  // as it begins to break
  FIELD(enableWhenGone, List<Ref<Object>>);    // its rubble, a warning for bots

  Ref<Collider> coll;

  CALLABLE(Destruct) void Destruct();
  CALLABLE(Revive) void Revive();

  void OnCreate() override;
  void OnDestroying() override;

 private:
  enum Stage : uint8_t { Whole, Breaking, Gone };

  void SetStage(Stage stage);
  void Show(uint8_t stage);
  Routine Break();
  void Glow();
  Routine Fade();
  Color Tint() const;
  void SetTint(Color color);

  SyncVar<uint8_t> m_Stage{this, &DestructableObstacle::Show, Whole};
  ClientRpc<> RpcGlow{this, "RpcGlow", &DestructableObstacle::Glow, net::Unreliable};
  Ref<Renderer> rend;
  Tween colorTween, shakePositionTween;
  CoroutineX current{this};
  double fadeOutTimestamp = 0, m_NextGlowCall = 0;  // game time
};

// The host sets off the tiles that heroes stand on.
class DestructableObstacleTrigger : public Component {
  DESCRIBED(DestructableObstacleTrigger, Component)

 public:
  FIELD(targets, List<Ref<DestructableObstacle>>);  // none: all below it
  FIELD(radius, float) = 20;                        // heroes farther away don't count
  FIELD(updateRate, int) = 20;                      // looks in a second

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  double nextUpdateTimestamp = 0;
};

}  // namespace game
