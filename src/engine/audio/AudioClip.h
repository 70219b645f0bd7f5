#pragma once

#include "engine/audio/SoundRecipe.h"
#include "engine/world/Asset.h"
#include "engine/world/Workers.h"

namespace engine {

struct SoundPlan;
struct SoundSamples;

// A sound as content describes it: tones and noises, or the notes of a piece of music.
class AudioClip : public Asset {
  DESCRIBED(AudioClip, Asset)

 public:
  float Length() const { return m_Length; }       // seconds
  float Loop() const { return m_Loop; }           // seconds after which it begins again when it loops
  std::shared_ptr<const SoundSamples> Samples();  // made on a worker; who asks is served first
  SoundPlan Plan() const;

  void OnLoaded() override;
  void Shrink() override;

  FIELD(volume, float) = 0.8f;  // of its loudest moment
  FIELD(layers, List<SoundLayer>);

  FIELD(step, float) = 0.125f;  // seconds
  FIELD(swing, float) = 0;      // every second step comes later by so much of one
  FIELD(order, List<Text>);     // the parts, as they are played
  FIELD(tracks, List<SoundTrack>);

  FIELD(echo, float) = 0;  // seconds between echoes
  FIELD(echoVolume, float) = 0.3f;
  // Seconds, for endless loops: what still sounds then is laid over the beginning. Parts that come later are an ending:
  // only who jumps there hears it.
  FIELD(loopAfter, float) = 0;

 private:
  void Make(SoundPlan plan);

  float m_Length = 0, m_Loop = 0;
  std::shared_ptr<SoundSamples> m_Samples;
  Workers::Job m_Making;
};

}  // namespace engine
