/*
 * Turns a FireBreathing's changes of state into flames and sound. SetUp waits for the hero, hangs
 * the flames on his head, builds two volume tweens and then subscribes. From there OnActiveChanged
 * runs one tween and pauses the other, and the end of the fade-out stops roar and flames together.
 */
#include "match/powers/fire/FireBreathingFX.h"

#include "engine/audio/AudioSource.h"
#include "engine/graphics/Particles.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/Headless.h"
#include "match/powers/PowerTools.h"
#include "match/powers/fire/FireBreathing.h"

namespace game {

REGISTER(FireBreathingFX);

void FireBreathingFX::OnCreate() {
  if (!EndsOnHeadless(this)) super = Get<FireBreathing>();
}

void FireBreathingFX::OnDestroying() {
  // SetUp moved the mouth under the hero's head, so it no longer goes with this object. It is
  // unset if SetUp never got that far.
  if (mouth) Destroy(Ref(mouth->GetObject()));
}

Routine FireBreathingFX::SetUp() {
  co_await Until([this] { return super->Hero() && super->Hero()->IsReady(); });
  fireLoopSFX = GetInChildren<AudioSource>();
  mouth = particles[0]->GetTransform()->Parent();
  mouth->SetParent(super->Hero()->Syncher()->RenderRig->head.Get(), false);
  mouth->SetLocalPosition({0, 0, 0.6f});

  PowerTools::QuietenUnlessLocal(*fireLoopSFX, *super->Hero());
  auto fade = [this](float from, float to) {
    return Tweens::Value(fireLoopSFX.Get(), &AudioSource::Volume, &AudioSource::SetVolume, to, 0.3f)
        .From(from)
        .Ease(Ease::Linear);
  };
  // Both tweens take the loop's full volume from the source, so they must be built before it is
  // set to zero.
  sfxFadeIn = fade(0, fireLoopSFX->Volume());
  sfxFadeOut = fade(fireLoopSFX->Volume(), 0).OnDone(this, &FireBreathingFX::OnFadeOutSFXComplete);
  fireLoopSFX->SetVolume(0);
  super->trackIsActive.OnChanged.Add(this, &FireBreathingFX::OnActiveChanged);
}

void FireBreathingFX::OnActiveChanged(bool isActive) {
  (isActive ? sfxFadeOut : sfxFadeIn).Pause();
  (isActive ? sfxFadeIn : sfxFadeOut).Restart();
  (isActive ? onStartSFX : onEndSFX).PlayRandom();
  if (!isActive) return;
  fireLoopSFX->Play();
  for (const Ref<ParticleSystem>& flames : particles) flames->Play();
}

void FireBreathingFX::OnFadeOutSFXComplete() {
  if (!mouth || super->IsBreathing()) return;
  fireLoopSFX->Stop();
  for (const Ref<ParticleSystem>& flames : particles) flames->Stop();
}

}  // namespace game
