#include "engine/audio/AudioMixer.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Haptics.h"
#include "engine/storage/Preferences.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/settings/GameSettings.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

using namespace GameTools;

struct SettingsTest : TestWorld {
  SettingsTest() {
    Screen::SetResolution(2340, 1080);
    Clone(Resources::Load<GameSettings>("Prefabs/Services/GameSettings"));
    Frame();
  }
};

TEST_F(SettingsTest, MatchesHaveFewerPixelsThanMenus) {
  EXPECT_EQ(Clock::FrameRate(), 60);
  EXPECT_EQ(Haptics::Fallback(), HapticPreset::HeavyImpact);
  EXPECT_EQ(Screen::Size(), Vector2(1560, 720)) << "this scene is no menu";
  auto sizeIn = [](const Text& scene) {
    UISceneLoader::OnSceneLoading->Raise(scene);
    return Screen::Size();
  };
  EXPECT_EQ(sizeIn("main_menu"), Vector2(2340, 1080));
  EXPECT_EQ(sizeIn("Rooftop"), Vector2(1560, 720)) << "counted from the first size, not from the present one";
  EXPECT_EQ(sizeIn("MainMenu"), Vector2(2340, 1080));
  EXPECT_EQ(sizeIn({}), Vector2(1560, 720));
  EXPECT_EQ(Preferences::GetText("screen_default"), R"({"x":2340.0,"y":1080.0})");
  Destroy(GameSettings::Inst()->GetObject());
  Frame();
  EXPECT_EQ(sizeIn("MainMenu"), Vector2(1560, 720)) << "nobody listens any more";
}

TEST_F(SettingsTest, ScaledSizesStayWithinTheirBounds) {
  const GraphicsSettings& graphics = GraphicsSettings::Inst();
  struct Case {
    Vector2 size;
    float scale;
    Vector2 wanted;
  };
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
  sound.SetFloat("SFX Volume", -80, true);
  sound.SetFloat("SFX Volume", -20, false);
  EXPECT_NEAR(mixer->Gain("SFX Volume"), 0.1f, 1e-6f);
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

TEST_F(SettingsTest, ScreenDarkensAsWanted) {
  EXPECT_EQ(Screen::SleepTimeout(), -2);
  OtherSettings::SetScreenSleepTimeout(-1);
  EXPECT_EQ(Screen::SleepTimeout(), -1);
  EXPECT_EQ(OtherSettings::ScreenSleepTimeout(), -1);
}

}  // namespace
}  // namespace game
