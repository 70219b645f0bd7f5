/*
 * Checks how published voices sound once mixed, at three levels: a mixer called directly, a mixer
 * shared by two threads, and a whole World whose sound goes to a file. The mixer tests hand over
 * the full list of voices with Publish and look at what the next Mix puts in a buffer. The speaker
 * tests share LoudestBeep, which runs a world to its end and only then reads the file back.
 */
#include "engine/audio/VoiceMixer.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <thread>

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Speaker.h"
#include "engine/audio/Synth.h"
#include "engine/world/Object.h"
#include "engine/world/Resources.h"
#include "engine/world/World.h"

namespace engine {
namespace {

// A constant sound makes the mix predictable: 16384 of 32768 is heard as 0.5.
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
    // Each voice is 0.25 loud, so six would add up to 1.5. The sound is far longer than six
    // buffers, so no voice ends in between.
    voices.push_back({.id = id, .sound = Level(8192, 48000)});
    mixer.Publish(voices);
    mixer.Mix(heard);
    EXPECT_GT(heard.back(), former);
    EXPECT_LE(heard.back(), 0.9f);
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
  // The voice lost nothing while it waited: its 480 frames fill all 960 values, two per frame, and
  // the mix after that is silent.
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
    // Ten rounds in a row share their ids, so voices go on between them, then new ids begin. In
    // round 25, voice 3 has the id 25 / 10 * 80 + 3 + 1 = 164. The count falls back to 0 every 80
    // rounds, which drops all voices at once.
    for (int i = 0; i < round % 80; ++i)
      voices.push_back(
          {.id = round / 10 * 80 + i + 1, .sound = Level(300, 100 + i), .pitch = 0.7f, .loops = i % 2 == 0});
    mixer.Publish(voices);
  }
  isOver = true;
  // The plain float may be read only after the join, as the device thread writes it until then.
  device.join();
  EXPECT_LE(loudest, 1);
  EXPECT_GT(loudest, 0);
}

// SDL's driver for tests writes what would be heard into a file.
struct SpeakerTest : testing::Test {
  const std::string file = testing::TempDir() + "heard" + std::to_string(getpid());
  ~SpeakerTest() override { std::filesystem::remove(file); }

  float LoudestBeep(const std::function<void()>& afterTheStart = nullptr) {
    // Both variables must be set before the world is made, since SDL reads them when it opens the
    // device.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
    {
      WorldSettings settings;
      settings.content = "tests/content";
      settings.headless = false;
      World world(settings);
      EXPECT_TRUE(Speaker::Current->IsHeard());
      if (afterTheStart) afterTheStart();
      AudioSource* source = NewObject("Source")->AddComponent<AudioSource>();
      source->SetClip(Resources::Load<AudioClip>("Sounds/Beep"));
      source->SetLoop(true);
      source->Play();
      // Only frames that find the file count, so this waits for the device as long as it takes and
      // then plays 20 frames more.
      for (int left = 20; left > 0; left -= std::filesystem::exists(file)) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        world.Frame(0.01);
      }
    }
    std::ifstream stream(file, std::ios::binary);
    std::vector<char> bytes(std::istreambuf_iterator<char>(stream), {});
    std::span heard(reinterpret_cast<const float*>(bytes.data()), bytes.size() / sizeof(float));
    return heard.empty() ? 0 : *std::ranges::max_element(heard);
  }
};
TEST_F(SpeakerTest, PlaysThroughTheDevice) { EXPECT_NEAR(LoudestBeep(), 0.5f, 0.01f); }

TEST_F(SpeakerTest, PlaysOnOnceALostDeviceIsBack) {
  // Without this, the first write to a pipe without a reader would end the process.
  signal(SIGPIPE, SIG_IGN);  // the device is a pipe whose reader leaves
  mkfifo(file.c_str(), 0600);
  // O_NONBLOCK lets the open return at once although nobody writes yet.
  const int reader = open(file.c_str(), O_RDONLY | O_NONBLOCK);
  // Closing the reader makes writes fail; removing the pipe frees the path for an ordinary file.
  auto lose = [&] {
    close(reader);
    std::filesystem::remove(file);
  };
  EXPECT_NEAR(LoudestBeep(lose), 0.5f, 0.01f);
}

TEST_F(SpeakerTest, PlaysOnceThereIsADevice) {
  std::filesystem::create_directory(file);  // where the device writes
  // Frames run until the speaker has noticed that it can't write, and only then the directory
  // makes way.
  auto plugIn = [&] {
    while (Speaker::Current->IsHeard()) World::Current().Frame(0.01);
    std::filesystem::remove(file);
  };
  EXPECT_NEAR(LoudestBeep(plugIn), 0.5f, 0.01f);
}

}  // namespace
}  // namespace engine
