#include "engine/audio/VoiceMixer.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/audio/Synth.h"

namespace engine {
namespace {

std::shared_ptr<SoundSamples> Level(int16_t value, int frames) {
  auto sound = std::make_shared<SoundSamples>();
  sound->values.assign(size_t(frames), value);
  sound->isReady = true;
  return sound;
}

TEST(VoiceMixerTest, PressesLoudSoundsTogetherInsteadOfCutting) {
  VoiceMixer mixer;
  std::vector<VoiceMixer::Voice> voices;
  std::vector<float> heard(960);
  float former = 0;
  for (int id = 1; id <= 6; ++id) {
    voices.push_back({.id = id, .sound = Level(8192, 48000)});
    mixer.Publish(voices);
    mixer.Mix(heard);
    EXPECT_GT(heard.back(), former);
    EXPECT_LE(heard.back(), 1);
    former = heard.back();
  }
}

TEST(VoiceMixerTest, WaitsForASoundThatIsBeingMade) {
  VoiceMixer mixer;
  auto sound = Level(16384, 480);
  sound->isReady = false;
  mixer.Publish(std::vector<VoiceMixer::Voice>{{.id = 1, .sound = sound}});
  std::vector<float> heard(960);
  mixer.Mix(heard);
  EXPECT_EQ(heard[0], 0);
  sound->isReady = true;
  mixer.Mix(heard);
  EXPECT_EQ(heard[0], 0.5f);
  EXPECT_EQ(heard[959], 0.5f);
  mixer.Mix(heard);
  EXPECT_EQ(heard[0], 0);
}

// The sound device's thread mixes at any moment, whatever the main thread starts, stops and forgets meanwhile.
TEST(VoiceMixerTest, ThreadsNeverMeet) {
  VoiceMixer mixer;
  std::atomic<bool> isOver = false;
  float loudest = 0;
  std::thread device([&] {
    std::vector<float> heard(256);
    while (!isOver) {
      mixer.Mix(heard);
      for (float value : heard) loudest = std::max(loudest, std::abs(value));
    }
  });
  for (int round = 0; round < 3000; ++round) {
    std::vector<VoiceMixer::Voice> voices;
    for (int i = 0; i < round % 80; ++i)
      voices.push_back({.id = round / 10 * 80 + i + 1, .sound = Level(300, 100 + i), .pitch = 0.7f, .loops = i % 2 == 0});
    mixer.Publish(voices);
  }
  isOver = true;
  device.join();
  EXPECT_LE(loudest, 1);
  EXPECT_GT(loudest, 0);
}

}  // namespace
}  // namespace engine
