#pragma once

#include "engine/audio/SoundRecipe.h"
#include "engine/world/Asset.h"

namespace engine {

struct SoundPlan;
struct SoundSamples;

// A sound as content describes it: tones and noises, or the notes of a piece of music.
class AudioClip : public Asset {
  DESCRIBED(AudioClip, Asset)

 public:
  float Length() const { return m_Length; }       // seconds
  std::shared_ptr<const SoundSamples> Samples();  // made on a worker, from the first call on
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
  FIELD(loopAfter, float) = 0;  // seconds: what sounds later is laid over the beginning, for endless loops

 private:
  float m_Length = 0;
  std::shared_ptr<SoundSamples> m_Samples;
};

}  // namespace engine
