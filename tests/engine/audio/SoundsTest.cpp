// Nobody hears the sounds of a test, so their samples are measured. Each is left in build/sounds for whoever listens.
#include <fstream>

#include "engine/audio/AudioClip.h"
#include "engine/audio/Synth.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

void WriteWave(const std::string& file, const SoundSamples& sound) {
  std::filesystem::create_directories(std::filesystem::path(file).parent_path());
  std::ofstream out(file, std::ios::binary);
  auto number = [&](uint32_t value, int bytes) { out.write(reinterpret_cast<const char*>(&value), bytes); };
  uint32_t channels = uint32_t(sound.channels), size = uint32_t(sound.values.size() * 2);
  out << "RIFF", number(size + 36, 4), out << "WAVEfmt ", number(16, 4), number(1, 2), number(channels, 2);
  number(kSoundRate, 4), number(kSoundRate * channels * 2, 4), number(channels * 2, 2), number(16, 2);
  out << "data", number(size, 4);
  out.write(reinterpret_cast<const char*>(sound.values.data()), size);
}

struct Measures {
  explicit Measures(const SoundSamples& sound) {
    double sum = 0, energy = 0;
    int last = int(sound.values.size()) - 1, window = std::min(int(sound.values.size()), 2400 * sound.channels);
    for (int i = 0; i < int(sound.values.size()); ++i) {
      double value = sound.values[size_t(i)] / 32767.0;
      peak = std::max(peak, std::abs(value));
      sum += value;
      energy += value * value;
      if (i >= window) energy -= std::pow(sound.values[size_t(i - window)] / 32767.0, 2);
      loudness = std::max(loudness, std::sqrt(std::max(energy, 0.0) / window));
      if (i >= sound.channels) steepest = std::max(steepest, Step(sound, i - sound.channels, i));
    }
    shift = std::abs(sum) / double(sound.values.size());
    end = std::abs(sound.values.back()) / 32767.0;
    seam = Step(sound, last, sound.channels - 1);
  }
  static double Step(const SoundSamples& sound, int from, int to) {
    return std::abs(sound.values[size_t(from)] - sound.values[size_t(to)]) / 32767.0;
  }
  double peak = 0, loudness = 0;  // the latter of the loudest 50 ms
  double shift = 0, end = 0;
  double steepest = 0, seam = 0;  // between neighbours, and where a loop closes
};

TEST_F(TestWorld, SoundsAreWellMade) {
  int count = 0;
  for (const Text& path : Resources::PathsBelow("Sounds/")) {
    Ref<AudioClip> clip = Resources::Load<AudioClip>(path);
    if (!clip || path.StartsWith("Sounds/Instruments/")) continue;
    SCOPED_TRACE(path.Str());
    SoundSamples sound;
    clip->Plan().Render(sound);
    WriteWave("build/sounds/" + path.Str().substr(7) + ".wav", sound);
    Measures measures(sound);
    EXPECT_NEAR(measures.peak, clip->volume, 0.001);
    EXPECT_GT(measures.loudness, 0.05);
    EXPECT_LT(measures.loudness, 0.45);
    EXPECT_LT(measures.shift, 0.003);
    if (clip->loopAfter > 0)
      EXPECT_LT(measures.seam, measures.steepest * 1.1);
    else
      EXPECT_LT(measures.end, 0.003);
    ++count;
  }
  EXPECT_GT(count, 45);
}

// The match's music is set to its last 33 seconds when 30 are left, at a pitch of 1.1.
TEST_F(TestWorld, MatchMusicEndsWithThePressingPart) {
  Ref<AudioClip> music = Resources::Load<AudioClip>("Sounds/Music/Match");
  int parts = music->order.IndexOf("press");
  EXPECT_EQ(music->order.Count() - parts, 4);
  music->order = List<Text>(music->order.begin(), music->order.begin() + parts);
  EXPECT_DOUBLE_EQ(music->Plan().length, music->Length() - 33);
}

}  // namespace
}  // namespace engine
