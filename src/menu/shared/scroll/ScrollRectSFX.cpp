/*
 * Ties the volume and pitch of a sound to the fastest of several scroll views. A movement enables
 * the component, which starts the sound, and near the bottom of velocityRange it disables itself
 * again.
 */
#include "menu/shared/scroll/ScrollRectSFX.h"

#include "engine/audio/AudioSource.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(ScrollRectSFX);

void ScrollRectSFX::OnCreate() {
  for (const Ref<ScrollView>& rect : rects) rect->OnMoved.Add(this, [this](Vector2) { SetEnabled(true); });
  SetEnabled(false);
}

void ScrollRectSFX::OnEnabled() {
  AudioSource& source = *Get<AudioSource>();
  source.SetVolume(0);
  source.SetPitch(pitchRange.min);
  source.Play();
}

void ScrollRectSFX::OnDisabled() {
  if (Ref<AudioSource> source = Get<AudioSource>()) source->Stop();
}

void ScrollRectSFX::OnEachFrame() {
  float speed = 0;
  for (const Ref<ScrollView>& rect : rects)
    if (rect) speed = std::max(speed, Length(rect->velocity));
  // With the default ranges a speed of 0.9 is halfway, and aims at volume 0.5 and pitch 0.9.
  float haste = velocityRange.InverseLerp(speed), share = Clock::RealShare(0.4f);
  AudioSource& source = *Get<AudioSource>();
  source.SetVolume(Lerp(source.Volume(), volumeRange.Lerp(haste), share));
  source.SetPitch(Lerp(source.Pitch(), pitchRange.Lerp(haste), share));
  if (haste < 0.001f) SetEnabled(false);
}

}  // namespace game
