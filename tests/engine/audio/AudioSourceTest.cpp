/*
 * Plays short known tones and checks the source's clock as well as the samples that reach the
 * speaker. The fixture loads its clips from the tests' own content, and Run moves playback and the
 * recording on together. Peak then measures a stretch of that recording, so its times count from
 * the call to Record and not from the start of the sound. Most expected values follow from the
 * beep's length of 0.5 s and its height of 0.5.
 */
#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/Speaker.h"
#include "engine/base/Json.h"
#include "engine/graphics/Camera.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

struct AudioSourceTest : TestWorld {
  // Static, as it is called for the base's constructor, before the fixture's own fields exist.
  static WorldSettings WithContent() {
    WorldSettings settings = Settings();
    settings.content = "tests/content";
    return settings;
  }
  AudioSourceTest() : TestWorld(WithContent()) { source->SetClip(beep); }

  // The highest sample between two moments of the recording, on the left (0), the right (1) or either side.
  static float Peak(double from, double to, std::optional<size_t> side = {}) {
    // The recording holds 48000 pairs of samples a second, left before right. So 0.1 s begins at
    // index 9600, and an index's remainder by 2 tells its side.
    const std::vector<float>& heard = Speaker::Current->Recorded();
    EXPECT_GE(heard.size(), size_t(to * 48000) * 2);
    float peak = 0;
    for (size_t i = size_t(from * 48000) * 2; i < std::min(size_t(to * 48000) * 2, heard.size()); ++i)
      if (!side || i % 2 == *side) peak = std::max(peak, std::abs(heard[i]));
    return peak;
  }

  AudioSource* source = Add<AudioSource>();
  Ref<AudioClip> beep = Resources::Load<AudioClip>("Sounds/Beep");  // an even tone of half a second, 0.5 high
};

TEST_F(AudioSourceTest, EndsWhenItsClipDoes) {
  EXPECT_FLOAT_EQ(beep->Length(), 0.5f);
  EXPECT_FALSE(source->IsPlaying());
  source->SetPitch(1.1f);
  source->Play();
  // At a pitch of 1.1, 0.44 s of playing cover 0.484 s of the clip. After 0.02 s more it would be
  // at 0.506, past the end at 0.5, so it has stopped and its time is 0 again.
  Run(0.44);
  EXPECT_TRUE(source->IsPlaying());
  EXPECT_NEAR(source->Time(), 0.484f, 1e-4f);
  Run(0.02);
  EXPECT_FALSE(source->IsPlaying());
  EXPECT_EQ(source->Time(), 0);
}

TEST_F(AudioSourceTest, KeepsItsPlaceThroughPausesAndChanges) {
  Clock::SetScale(0);  // sound runs in real time
  source->Play();
  Run(0.1);
  source->Pause();
  EXPECT_FALSE(source->IsPlaying());
  Run(1);
  EXPECT_NEAR(source->Time(), 0.1f, 1e-4f);
  source->Play();
  // A pitch of 0 holds the place but still counts as playing. From 0.1, a pitch of 2 then covers
  // 0.2 in 0.1 s, which gives 0.3.
  source->SetPitch(0);
  Run(1);
  EXPECT_TRUE(source->IsPlaying());
  source->SetPitch(2);
  Run(0.1);
  EXPECT_NEAR(source->Time(), 0.3f, 1e-4f);
  // A time past the end finishes a source that does not loop.
  source->SetTime(99);
  EXPECT_FALSE(source->IsPlaying());
  source->SetLoop(true);
  source->Play();
  source->SetTime(0.4f);
  Run(0.1);
  // The pitch is still 2: 0.4 + 0.2 = 0.6, which is 0.1 into the next round of the 0.5 s clip.
  EXPECT_NEAR(source->Time(), 0.1f, 1e-4f);
  // Play goes on after a pause, but on a source that is already playing it starts over.
  source->Play();
  EXPECT_EQ(source->Time(), 0);
  source->GetObject()->SetActive(false);
  EXPECT_FALSE(source->IsPlaying());
  // Play on an inactive object does nothing.
  source->Play();
  EXPECT_FALSE(source->IsPlaying());
  source->GetObject()->SetActive(true);
  source->SetLoop(false);
  source->PlayDelayed(0.3);
  Run(0.3);
  EXPECT_TRUE(source->IsPlaying());
  EXPECT_NEAR(source->Time(), 0, 1e-4f);
}

TEST_F(AudioSourceTest, IsHeardToTheSample) {
  Speaker::Current->Record();
  Run(0.1);
  // At 1.25 the clip lasts 0.4 s, so it is heard from 0.1 to 0.5 of the recording.
  source->SetPitch(1.25f);
  source->Play();
  Run(0.6);
  EXPECT_EQ(Peak(0, 0.1), 0);
  EXPECT_NEAR(Peak(0.1, 0.12), 0.5f, 1e-3f);
  EXPECT_NEAR(Peak(0.45, 0.495), 0.5f, 1e-3f);
  EXPECT_EQ(Peak(0.5, 0.7), 0);
  // 480 Hz, a quarter faster: 80 samples a turn, so that this one is a turn after the first.
  const std::vector<float>& heard = Speaker::Current->Recorded();
  // The sound begins at pair 4800. Five turns of 80 and a quarter turn of 20 lead to a crest. The
  // line below compares the two sides of the first crest.
  EXPECT_NEAR(heard[(4800 + 80 * 5 + 20) * 2], 0.5f, 2e-3f);
  EXPECT_EQ(heard[9601 + 40], heard[9600 + 40]);
}

TEST_F(AudioSourceTest, FollowsItsMixer) {
  Ref<AudioMixer> mixer = Resources::Load<AudioMixer>("Sounds/Mixer");
  source->mixer = mixer;
  source->mixerGroup = "Music Volume";
  source->SetLoop(true);
  source->Play();
  Speaker::Current->Record();
  Run(0.1);
  // The group's own gain is 0.1, and 0.5 * 0.1 = 0.05.
  EXPECT_NEAR(Peak(0.05, 0.1), 0.05f, 1e-3f);
  EXPECT_TRUE(mixer->SetFloat("Music Volume", -80));
  Run(0.1);
  // Exactly 0, though -80 dB as a plain factor would leave 0.00005. The stretch starts 0.03 s
  // after the change to leave out the fade.
  EXPECT_EQ(Peak(0.13, 0.2), 0);
  EXPECT_TRUE(mixer->SetFloat("Music Volume", 0));
  // -6.0206 dB is a factor of 0.5, so with the music group at 0 dB the peak is 0.25.
  EXPECT_TRUE(mixer->SetFloat("Master Volume", -6.0206f));
  Run(0.1);
  EXPECT_NEAR(Peak(0.23, 0.3), 0.25f, 1e-3f);
  EXPECT_TRUE(mixer->ClearFloat("Music Volume"));
  EXPECT_TRUE(mixer->ClearFloat("Master Volume"));
  EXPECT_FLOAT_EQ(mixer->Gain("Music Volume"), 0.1f);
  // The step is gradual: nothing changes at once, the gain is halved from 0.1 to 0.05 after 0.9 s,
  // and by 1.9 s it is back.
  mixer->StepBack("Music Volume", -6.0206f, 1);
  EXPECT_FLOAT_EQ(mixer->Gain("Music Volume"), 0.1f);
  Run(0.9);
  EXPECT_FLOAT_EQ(mixer->Gain("Music Volume"), 0.05f);
  EXPECT_EQ(mixer->Gain("SFX Volume"), 1);
  Run(1);
  EXPECT_FLOAT_EQ(mixer->Gain("Music Volume"), 0.1f);
  EXPECT_FALSE(mixer->SetFloat("Volume of Everything", 0));
  EXPECT_FALSE(mixer->ClearFloat("Volume of Everything"));
}

TEST_F(AudioSourceTest, GetsSofterWithItsDistance) {
  Camera* camera = Add<Camera>();
  camera->GetTransform()->SetPosition({0, 0, 3});
  source->minDistance = 2;
  source->maxDistance = 10;
  source->SetLoop(true);
  source->Play();
  Speaker::Current->Record();
  double from = 0;
  // Full up to minDistance, then falling as minDistance / distance: at 8 it is 0.5 * 2 / 8 =
  // 0.125. Beyond maxDistance it is silent, where that rule alone would still give about 0.095.
  for (auto [distance, volume] : {std::pair(0.0f, 0.5f), {2.0f, 0.5f}, {8.0f, 0.125f}, {10.5f, 0.0f}}) {
    source->GetTransform()->SetPosition({0, distance, 3});
    Run(0.1);
    // Only the second half of each tenth is measured, after the move has faded in.
    EXPECT_NEAR(Peak(from + 0.05, from + 0.1), volume, 1e-3f) << distance;
    from += 0.1;
  }
}

TEST_F(AudioSourceTest, IsHeardFromItsSide) {
  Camera* camera = Add<Camera>();
  camera->GetTransform()->SetRotation(Euler(0, 90, 0));  // to the right is -Z
  // As far as the farthest place below, so that distance changes nothing and only the side is
  // heard.
  source->minDistance = 10;
  source->SetLoop(true);
  source->Play();
  Speaker::Current->Record();
  double from = 0;
  for (float aside : {-10.0f, -2.0f, 0.0f, 3.0f, 10.0f}) {
    source->GetTransform()->SetPosition({0, 0, -aside});
    Run(0.1);
    float left = Peak(from + 0.05, from + 0.1, 0), right = Peak(from + 0.05, from + 0.1, 1);
    // The squares of both sides keep their sum. In the middle each side has 0.5, and 0.25 + 0.25 =
    // 0.5.
    EXPECT_NEAR(left * left + right * right, 0.5f, 0.01f) << "as loud everywhere";
    EXPECT_GT(std::min(left, right), 0.2f) << "no ear is deaf";
    EXPECT_EQ(left<right, aside> 0) << aside;
    if (aside == 0) EXPECT_EQ(left, right);
    from += 0.1;
  }
}

TEST_F(AudioSourceTest, LoopsBeforeItsEnding) {
  Ref<AudioClip> tune = Resources::Load<AudioClip>("Sounds/Tune");  // 0.4 s of soft notes, 0.2 s of loud ones
  EXPECT_FLOAT_EQ(tune->Length(), 0.6f);
  source->SetClip(tune);
  source->SetLoop(true);
  source->Play();
  Speaker::Current->Record();
  Run(1);
  // The loop closes after the soft 0.4 s, so 1 s is two rounds and 0.2 more, and the loud notes
  // are never reached.
  EXPECT_NEAR(source->Time(), 0.2f, 1e-3f);
  EXPECT_NEAR(Peak(0.1, 1), 0.4f, 0.01f);
  source->SetPitch(0.5f);
  Run(0.2);
  EXPECT_NEAR(source->Time(), 0.3f, 1e-3f);
  source->SetPitch(1);
  // Set behind the point where the loop closes, it plays the last 0.1 s to the end at 0.6 and then
  // 0.2 s from the beginning. In the recording the loud part lies from 1.2 to 1.3.
  source->SetTime(0.5f);
  Run(0.3);
  EXPECT_NEAR(source->Time(), 0.2f, 1e-3f) << "and then from its beginning";
  EXPECT_GT(Peak(1.21, 1.29), 0.7f) << "the loud ones, a little pressed";
  EXPECT_NEAR(Peak(1.32, 1.5), 0.4f, 0.01f);
}

TEST_F(AudioSourceTest, NothingClicks) {
  Camera* camera = Add<Camera>();
  Speaker::Current->Record();
  source->SetLoop(true);
  source->Play();
  Run(0.11);
  source->SetVolume(0.1f);
  Run(0.11);
  // Volumes above 1 are held at 1.
  source->SetVolume(7);
  EXPECT_EQ(source->Volume(), 1);
  source->minDistance = 4;
  camera->GetTransform()->SetPosition({-3, 0, 0});
  // 0.2014 s is 96.67 turns of the 480 Hz tone, so the jump lands in the middle of a wave and
  // would click if it were not smoothed.
  source->SetTime(0.2014f);
  Run(0.11);
  // The pause lasts from about 0.33 to 1.33 in the recording, which goes on and holds silence.
  world.SetPaused(true);
  Run(1);
  world.SetPaused(false);
  Run(0.11);
  source->Stop();
  Run(0.1);
  EXPECT_EQ(Peak(0.4, 1.3), 0);
  EXPECT_EQ(Peak(1.5, 1.55), 0);
  const std::vector<float>& heard = Speaker::Current->Recorded();
  float steepest = 0;
  for (size_t i = 2; i < heard.size(); i += 2) steepest = std::max(steepest, std::abs(heard[i] - heard[i - 2]));
  // The tone has 100 samples a turn, so its steepest step is 0.5 * 2 * pi / 100 = 0.031. The limit
  // is about 0.038, while a bare jump could reach 1.
  EXPECT_LT(steepest, 0.5f * 2 * kPi / 100 * 1.2f);  // little more than the tone's own slope
}

TEST_F(AudioSourceTest, TellsOfWrongNotes) {
  ExpectLine("\"H2\" is no note");
  Resources::Load<AudioClip>("Sounds/WrongNote");
}

}  // namespace
}  // namespace engine
