#pragma once

#include "engine/graphics/Particles.h"
#include "foundation/core/ResourceReference.h"
#include "menu/economy/rewards/studio/JellyBox.h"
#include "menu/economy/rewards/studio/Studio.h"

namespace game {

class LocalizedText;
class MenuBoxScene;

// A chest that drops in, and springs open at a tap.
class MenuBoxAnimator : public JellyBox {
  DESCRIBED(MenuBoxAnimator, JellyBox)

 public:
  FIELD(renderers, List<Ref<SkinnedMeshRenderer>>);
  FIELD(doorAnimation, Ref<TweenAnimation>);
  FIELD(dropSwishSFX, SoundIdentityReference);
  FIELD(dropBounceSFX, SoundIdentityReference);
  FIELD(unlockSfx, SoundIdentityReference);
  FIELD(backgroundColor, Color);
  FIELD(burstSize, float) = 1;         // of the light that bursts out of it
  FIELD(confettiCount, int) = 40;      // and of the confetti
  FIELD(shineDuration, float) = 0.2f;  // s that it stands open

  void Init(MenuBoxScene* scene);
  void Animate();

 private:
  void ShowShape() override;
  void ResetValues() override;
  Routine DropCoroutine();
  Routine ReleaseCoroutine();
  Routine ShineCoroutine();
  void ShowBurst(float size);

  Ref<MenuBoxScene> Scene;
};

using MenuBoxAnimatorReference = ResourceReference<MenuBoxAnimator>;

//   MenuBoxScene::Animate("c_golden", {this, &Shelf::OnOpened});
class MenuBoxScene : public StudioScene<MenuBoxScene> {
  DESCRIBED(MenuBoxScene, MonoSingleton<MenuBoxScene>)

 public:
  FIELD(shadow, Ref<SpriteRenderer>);
  FIELD(squashSfx, Ref<AudioSource>);
  FIELD(tapHint, Ref<Object>);
  FIELD(title, Ref<LocalizedText>);  // the chest's name
  FIELD(burst, Ref<Transform>);      // beam and rays, at the chest's mouth
  FIELD(confetti, List<Ref<ParticleSystem>>);
  FIELD(boxPrefabs, List<MenuBoxAnimatorReference>);  // each with its chest's id in its path

  static void Animate(const Text& boxId, const Callback<>& onFinishedCallback);  // one at a time

 private:
  void Init(const Text& boxId, const Callback<>& callback);
};

}  // namespace game
