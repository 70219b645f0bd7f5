#pragma once

#include "engine/audio/VoiceMixer.h"
#include "engine/base/Described.h"
#include "engine/world/Component.h"

namespace engine {

class AudioClip;
class AudioMixer;

// Plays one sound at its object's place, in real time. The world's clock decides where it is, heard or not.
class AudioSource : public Component {
  DESCRIBED(AudioSource, Component)

 public:
  CALLABLE(Play) void Play();  // from the start, or on after a pause
  void PlayDelayed(double seconds);
  CALLABLE(Pause) void Pause();
  CALLABLE(Stop) void Stop();
  bool IsPlaying() const;  // false when paused or at its end; true while it waits for its start

  const Ref<AudioClip>& Clip() const { return clip; }
  void SetClip(const Ref<AudioClip>& value);  // another one stops it
  float Volume() const { return Clamp01(volume); }
  void SetVolume(float value) { volume = Clamp01(value); }
  float Pitch() const { return std::max(pitch, 0.0f); }  // speed, too; 0 stands still
  void SetPitch(float value);
  bool Loop() const { return loop; }
  void SetLoop(bool value);
  float Time() const;  // seconds of the clip
  void SetTime(float seconds);

  // Full volume up to the one, silence beyond the other.
  FIELD(minDistance, float) = 1;
  FIELD(maxDistance, float) = 500;
  FIELD(mixer, Ref<AudioMixer>);
  FIELD(mixerGroup, Text);  // which of its volumes

  void OnEnabled() override;
  void OnDisabled() override;

  // What the mixer needs at a moment of real time, if it sounds then; `ear` is none without a camera.
  std::optional<VoiceMixer::Voice> VoiceAt(double now, const Ref<Transform>& ear) const;

 private:
  enum class State { Stopped, Playing, Paused };
  double Length() const;
  double PlaceAt(double now) const;  // seconds of the clip, beyond it when it is over
  double PlaceInClip(double now) const;
  void GoOnFrom(double seconds);

  FIELD(clip, Ref<AudioClip>);
  FIELD(volume, float) = 1;
  FIELD(pitch, float) = 1;
  FIELD(loop, bool) = false;

  State m_State = State::Stopped;
  double m_From = 0;   // seconds of the clip
  double m_Since = 0;  // real time at which it is there
  int m_Voice = 0;     // another one for each start
};

}  // namespace engine
