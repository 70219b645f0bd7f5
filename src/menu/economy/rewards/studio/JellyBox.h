#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"
#include "models/MinMax.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

// What chest and present share: they drop, wobble and creak. Speeds are for each 60th of a second.
class JellyBox : public Component {
  DESCRIBED(JellyBox, Component)

 public:
  FIELD(shadow, Ref<SpriteRenderer>);
  FIELD(squashSfx, Ref<AudioSource>);
  FIELD(tension, float) = 0.1f;
  FIELD(dampening, float) = 0.15f;
  FIELD(movementInertiaEffect, float) = 30;
  FIELD(dropDuration, float) = 0.3f;
  FIELD(dropHeight, MinMaxFloat) = MinMaxFloat{0, 6};

  float SquashStretch() const { return squashStretch; }  // from -1, squashed, to 1, stretched
  void SetSquashStretch(float value);

  void OnEachFrame() override;

 protected:
  static constexpr float kFrame = 1.0f / 60;

  virtual void ShowShape() = 0;
  virtual void ResetValues();
  void Shape(SkinnedMeshRenderer& renderer) const;
  void Begin(Routine routine);  // in place of the one that runs
  Routine Fall(const SoundIdentityReference* swish, const SoundIdentityReference* bounce);
  Routine Squeeze(float seconds, float from, float to, std::function<void(float)> alongside = {});
  void Creak();
  void Silence();
  void Freeze(float seconds);
  void Vanish();

  float targetHeight = 0;  // the squash that it is pulled to

 private:
  void SetHeight(float height) { GetTransform()->SetLocalPosition(Vector3(0, height, 0)); }

  float squashStretch = 0, speed = 0;
  double delayJellinessUntil = 0;
  Vector3 prevPosition;
  RoutineHandle coroutine;
};

}  // namespace game
