/*
 * Checks the settings service: the size the world is drawn at, the quality level, the volumes and
 * the screen timeout. Raising OnSceneLoading makes the service choose a size, full for menus and
 * smaller for matches, counted from the first resolution it saw. QualityGovernor watches the pace
 * of frames after Start, steps the level down during a slow match and raises it when a scene
 * loads. What must outlast a run is kept in Preferences, and calling Start again stands for the
 * next run.
 */
#include "engine/audio/AudioMixer.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Haptics.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Device.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/settings/GameSettings.h"
#include "ui/settings/QualityGovernor.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

using namespace GameTools;

struct SettingsTest : TestWorld {
  SettingsTest() {
    // The resolution comes before the service, which takes it as the size to scale from, and the
    // frame lets the service start.
    Screen::SetResolution(2340, 1080);
    Clone(Resources::Load<GameSettings>("Prefabs/Services/GameSettings"));
    Frame();
  }
};

TEST_F(SettingsTest, MatchesHaveFewerPixelsThanMenus) {
  EXPECT_EQ(Clock::FrameRate(), 60);
  EXPECT_EQ(Haptics::Fallback(), HapticPreset::HeavyImpact);
  // A height of 1080 is brought to 720, two thirds, and the width follows: 2340 becomes 1560.
  EXPECT_EQ(Screen::WorldSize(), Vector2(1560, 720)) << "this scene is no menu";
  EXPECT_EQ(Screen::Size(), Vector2(2340, 1080)) << "the interface stays sharp";
  Device::Facts->type = "Handheld";
  auto sizeIn = [](const Text& scene) {
    UISceneLoader::OnSceneLoading->Raise(scene);
    return Screen::WorldSize();
  };
  EXPECT_EQ(sizeIn("main_menu"), Vector2(2340, 1080));
  EXPECT_EQ(sizeIn("Rooftop"), Vector2(1560, 720)) << "counted from the first size, not from the present one";
  EXPECT_EQ(sizeIn("MainMenu"), Vector2(2340, 1080));
  // A scene without a name counts as a match.
  EXPECT_EQ(sizeIn({}), Vector2(1560, 720));
  EXPECT_EQ(Preferences::GetText("screen_default"), R"({"x":2340.0,"y":1080.0})");
  Destroy(GameSettings::Inst()->GetObject());
  Frame();
  EXPECT_EQ(sizeIn("MainMenu"), Vector2(1560, 720)) << "nobody listens any more";
}

TEST_F(SettingsTest, ResizedWindowIsNotStretched) {
  Screen::SetResolution(1600, 1200);
  Frame();
  // 1200 is brought to 720, a factor of 0.6, so 1600 becomes 960 and the shape stays 4:3.
  EXPECT_EQ(Screen::WorldSize(), Vector2(960, 720));
  UISceneLoader::OnSceneLoading->Raise("MainMenu");
  EXPECT_EQ(Screen::WorldSize(), Vector2(1600, 1200));
}

TEST_F(SettingsTest, QualityStartsAtWhatTheDeviceCanDo) {
  // This is a renderer that draws on the processor, so the governor begins at a coarse level: 480
  // high, and 2340 × 480 / 1080 = 1040 wide.
  Device::Facts->graphics.name = "llvmpipe (256 bits)";
  QualityGovernor::Start();
  Frame();
  EXPECT_EQ(Screen::WorldSize(), Vector2(1040, 480));
  EXPECT_TRUE(Screen::IsCoarse());
  UISceneLoader::OnSceneLoading->Raise("MainMenu");
  EXPECT_TRUE(!Screen::IsCoarse() && Screen::WorldScale() == 1);

  UISceneLoader::OnSceneLoading->Raise("Rooftop");
  WorldSettings::Current->arguments = {"-quality", "2"};
  QualityGovernor::Start();
  // Ten seconds at ten frames a second would lower the level had it not been given as an argument.
  for (int i = 0; i < 100; ++i) world.Frame(0.1);
  EXPECT_EQ(Screen::QualityLevel(), 2) << "it was asked for";
}

TEST_F(SettingsTest, MatchThatStaysSlowStepsDown) {
  QualityGovernor::Start();
  // Plays the given seconds at an even rate and returns the level reached. At 0.2 this makes two
  // frames of five seconds each, which count as stalls and not as a slow match.
  auto play = [&](double seconds, double rate) {
    for (int i = 0; i < seconds * rate; ++i) world.Frame(1 / rate);
    return Screen::QualityLevel();
  };
  EXPECT_EQ(play(10, 0.2), 2) << "two stalls";
  EXPECT_EQ(play(10, 30), 2);
  EXPECT_EQ(play(5, 20), 1);
  EXPECT_EQ(play(10, 30), 1);
  Screen::SetQualityLevel(2);
  QualityGovernor::Start();
  // The level learned in the last run is used again, although somebody set another in between.
  EXPECT_EQ(Screen::QualityLevel(), 1) << "the next run";
  UISceneLoader::OnSceneLoading->Raise("MainMenu");
  // Slow frames in a menu do not count against the level.
  EXPECT_EQ(play(10, 12), 1);
}

TEST_F(SettingsTest, AHostWhoseWorldIsQuickButNotHisPicturesStepsDownToo) {
  QualityGovernor::Start();
  for (int i = 0; i < 5 * 60; ++i) {
    // One frame in three is drawn, so the world runs at 60 while 20 pictures a second appear, the
    // rate that lowers the level in the test above.
    Painter::Current->isLeftOut = i % 3 != 0;
    world.Frame(1.0 / 60);
  }
  EXPECT_EQ(Screen::QualityLevel(), 1);
}

TEST_F(SettingsTest, QuickMatchesRaiseTheLevelAgainUnlessThePlayerChoseIt) {
  // Gives the level at the end of the play and the level after the next match begins to load, so a
  // rise shows as a difference within the pair.
  auto play = [&](double seconds, double rate) {
    for (int i = 0; i < seconds * rate; ++i) world.Frame(1 / rate);
    const int before = Screen::QualityLevel();
    UISceneLoader::OnSceneLoading->Raise("Rooftop");
    return std::pair(before, Screen::QualityLevel());
  };
  QualityGovernor::Start();
  // Nine seconds at 20 are enough for both steps down.
  EXPECT_EQ(play(9, 20), std::pair(0, 0));
  EXPECT_EQ(play(300, 30), std::pair(0, 0)) << "it has nothing to spare";
  EXPECT_EQ(play(100, 60), std::pair(0, 0));
  QualityGovernor::Start();  // the next run
  EXPECT_EQ(play(30, 60), std::pair(0, 1)) << "between matches, where nobody sees it";
  // The raised level proves too slow and falls back. After that 130 quick seconds no longer
  // suffice, though 30 did before, and it takes a second stretch of 130 to rise.
  EXPECT_EQ(play(5, 20), std::pair(0, 0));
  EXPECT_EQ(play(130, 60), std::pair(0, 0)) << "the second trial waits longer";
  EXPECT_EQ(play(130, 60), std::pair(0, 1));
  EXPECT_EQ(play(500, 60), std::pair(1, 2));
  EXPECT_EQ(play(500, 60), std::pair(2, 2));

  WorldSettings::Current->arguments = {"-quality", "0"};
  QualityGovernor::Start();
  WorldSettings::Current->arguments = {};
  // The level from the argument is remembered as a choice, so even a run without the argument does
  // not raise it.
  QualityGovernor::Start();
  EXPECT_EQ(play(500, 60), std::pair(0, 0));
}

TEST_F(SettingsTest, ScaledSizesStayWithinTheirBounds) {
  const GraphicsSettings& graphics = GraphicsSettings::Inst();
  struct Case {
    Vector2 size;
    float scale;
    Vector2 wanted;
  };
  // Heights are held between 720 and 1080: 1440 × 0.05 = 72 is lifted to 720, and 2160 × 0.9 =
  // 1944 is cut to 1080. A screen that is smaller already is not enlarged, and sizes with a zero
  // come back unchanged.
  for (auto [size, scale, wanted] : {Case{{1280, 720}, 0.6f, {1280, 720}},
                                     {{1280, 720}, 1.5f, {1280, 720}},
                                     {{2560, 1440}, 0.05f, {1280, 720}},
                                     {{3840, 2160}, 0.9f, {1920, 1080}},
                                     {{640, 360}, 0.6f, {640, 360}},
                                     {{0, 0}, 0.6f, {0, 0}},
                                     {{1280, 0}, 0.6f, {1280, 0}}})
    EXPECT_EQ(graphics.CalculateScale(size, scale), wanted) << size.x << " x " << size.y << " by " << scale;
}

TEST_F(SettingsTest, VolumesAreKeptUnderTheirNames) {
  Ref<AudioMixer> mixer = Resources::Load<AudioMixer>("Sounds/Mixer");
  SoundSettings& sound = SoundSettings::Inst();
  // Volumes are decibels, so -20 is a gain of 10^(-20/20) = 0.1, and -80 counts as silence. The
  // last argument says whether the value is saved.
  sound.SetFloat("SFX Volume", -80, true);
  sound.SetFloat("SFX Volume", -20, false);
  EXPECT_NEAR(mixer->Gain("SFX Volume"), 0.1f, 1e-6f);
  // The unsaved -20 is forgotten. Loading returns the saved -80 and sets the mixer to it as well.
  EXPECT_EQ(sound.LoadFromDisk("SFX Volume", 0), -80);
  EXPECT_EQ(mixer->Gain("SFX Volume"), 0);
  sound.ClearFloat("SFX Volume", true);
  EXPECT_EQ(mixer->Gain("SFX Volume"), 1);
  EXPECT_FALSE(Preferences::Has("SFX Volume"));
  EXPECT_EQ(sound.LoadFromDisk("SFX Volume", -20), -20);

  sound.SetMasterVolume(-80);
  EXPECT_EQ(mixer->Gain("Music Volume"), 0);
  sound.SetFloat("Voice Volume", -5, false);  // no mixer has it
}

TEST_F(SettingsTest, WhatWasSwitchedOffIsSilentInASceneWithoutTheMenu) {
  // The value is stored before a new service starts, which must bring it to the mixer by itself.
  Preferences::SetFloat("Music Volume", -80);
  Destroy(GameSettings::Inst()->GetObject());
  Frame();
  Clone(Resources::Load<GameSettings>("Prefabs/Services/GameSettings"));
  Frame();
  EXPECT_EQ(Resources::Load<AudioMixer>("Sounds/Mixer")->Gain("Music Volume"), 0);
}

TEST_F(SettingsTest, ScreenDarkensAsWanted) {
  EXPECT_EQ(Screen::SleepTimeout(), -2);
  OtherSettings::SetScreenSleepTimeout(-1);
  EXPECT_EQ(Screen::SleepTimeout(), -1);
  EXPECT_EQ(OtherSettings::ScreenSleepTimeout(), -1);
}

}  // namespace
}  // namespace game
