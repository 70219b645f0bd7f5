#include "Bench.h"
#include "engine/audio/Synth.h"
#include "engine/audio/VoiceMixer.h"

using namespace engine;

// What the sound device's thread does, each time within a few milliseconds.
BENCH(audio) {
  auto sound = std::make_shared<SoundSamples>();
  sound->values.assign(48'000, 1000);
  sound->isReady = true;
  std::vector<VoiceMixer::Voice> voices;
  for (int i = 1; i <= 32; ++i) voices.push_back({.id = i, .sound = sound, .pitch = 1.1f, .gain = 0.1f, .loops = true});
  VoiceMixer mixer;
  mixer.Publish(voices);
  std::vector<float> heard(1024);
  mixer.Mix(heard);

  long before = bench::Allocations();
  for (int i = 0; i < 100; ++i) mixer.Mix(heard);
  long made = bench::Allocations() - before;
  bench::Count("allocations while mixing", 0, double(made));
  bench::Ratio(
      "mixing 32 sounds, to adding up their samples", 30, [&] { mixer.Mix(heard); },
      [&] {
        for (int voice = 0; voice < 32; ++voice)
          for (size_t i = 0; i < heard.size(); ++i) heard[i] += float(sound->values[i]) * 0.1f;
      });
}
