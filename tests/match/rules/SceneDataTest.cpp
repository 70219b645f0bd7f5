/*
 * Checks how a scene picks its starting mode and where the settings of scenes and modes come from.
 * The fixture starts the rooftop scene and keeps its SceneData; Start() writes the selection and
 * the pick method into it, asks for the start mode and returns its id, or "none". Since both
 * inputs are set anew on every call, calls don't depend on one another. Other tests cover settings
 * sent by the backend, defaults and overrides, and sprite tags.
 */
#include "match/rules/SceneData.h"

#include "engine/base/Json.h"
#include "engine/world/Resources.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameplayConst.h"
#include "match/rules/GameplaySettings.h"
#include "match/rules/SpriteConst.h"
#include "models/ShippedData.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct SceneDataTest : TestWorld {
  SceneDataTest() {
    world.Start("Rooftop");
    scene = SceneData::Inst();
  }
  Ref<SceneData> scene;

  static Ref<GameMode> Mode(const Text& name) {
    auto mode = Resources::Make<GameMode>();
    mode->SetName(name);
    mode->OnLoaded();
    return mode;
  }
  Text Start(const Text& selected, PickMethod method = PickMethod::First) {
    scene->selectedGameMode = selected;
    scene->Settings()->onStartPickMode = method;
    Ref<GameMode> mode = scene->GetStartMode();
    return mode ? mode->Settings()->Id() : "none";
  }
};

TEST_F(SceneDataTest, ModesComeInTheOrderOfTheScene) {
  scene->gameplaySettings->allModes = {Mode("Brawl"), Mode("Football"), Mode("Crown")};
  scene->Settings()->supportedModes = {"crown", "race", "brawl"};
  // Race is supported but has no mode here, and football has a mode but isn't supported. That
  // leaves crown and brawl, in the scene's order and not in that of allModes.
  ASSERT_EQ(scene->AllAllowedModes().Count(), 2);
  EXPECT_EQ(Start(""), "crown");
  EXPECT_EQ(Start("brawl"), "brawl");
  // A selection that isn't allowed gives no mode at all; it doesn't fall back to the first one.
  EXPECT_EQ(Start("football"), "none");
  EXPECT_EQ(Start("", PickMethod::None), "none");
  std::set<Text> drawn;
  // With two modes equally likely, 50 draws miss one of them about once in 2^49 runs.
  for (int i = 0; i < 50; ++i) drawn.insert(Start("", PickMethod::Random));
  EXPECT_EQ(drawn, (std::set<Text>{"brawl", "crown"}));
  // Picking a start mode doesn't start it.
  EXPECT_FALSE(scene->Mode()) << "none is running";
}

TEST_F(SceneDataTest, BackendsSettingsComeFirst) {
  const GameplaySettings& all = *scene->gameplaySettings;
  EXPECT_EQ(all.GetScene("Rooftop")->preferredTotalPlayerCount, 6);
  EXPECT_EQ(all.GetMode("brawl")->MaxDuration, 120);
  // The values are JSON text inside strings, as the backend sends them. The lookups below use the
  // same settings object as before, so they must consult the new data at the time of the call.
  Title::Update({{"scene_settings", R"([{"id": "Rooftop", "preferredTotalPlayerCount": 4}])"},
                 {"mode_settings", R"([{"mode": 0, "MaxDuration": 60}])"}});
  EXPECT_EQ(all.GetScene("Rooftop")->preferredTotalPlayerCount, 4);
  // The update gives no supported modes, and the list is empty: the record stands alone and isn't
  // filled up from the shipped one.
  EXPECT_TRUE(all.GetScene("Rooftop")->supportedModes.IsEmpty());
  EXPECT_EQ(all.GetMode("brawl")->MaxDuration, 60);
  // A scene that the update leaves out is still found in the shipped settings.
  EXPECT_TRUE(all.GetScene("PracticeRoom"));
  EXPECT_FALSE(all.GetScene(nullptr));
  EXPECT_FALSE(all.GetMode("chess"));
}

TEST_F(SceneDataTest, SettingsAnswerForTheirMode) {
  GameModeSettings mode;
  EXPECT_EQ(mode.MinRequiredPlayers(), 2);
  EXPECT_EQ(mode.MaxPossiblePlayers(), 6);
  mode.gameplayType = GameplayType::Solo;
  mode.maxPossiblePlayers = 4;
  EXPECT_EQ(mode.MaxPossiblePlayers(), 4);
  // 28 is 4 + 8 + 16, so three status flags are set.
  EXPECT_EQ(int(mode.whenToSpawnCharacters), 28);
  EXPECT_TRUE(IsFlagSet(mode.whenToSpawnCharacters, MatchStatus::Active));
  EXPECT_FALSE(IsFlagSet(mode.whenToSpawnCharacters, MatchStatus::Finished));
  EXPECT_FALSE(IsFlagSet(mode.whenToSpawnCharacters, MatchStatus::None));

  auto pairs = FromJson<List<GameModeFloatPair>>(R"([{"value": 5}, {"value": 7}, {"gameplay": "Race"}])");
  // A pair without a gameplay counts for Brawl, and of several that match the last wins: 7, not 5.
  // Crown has no pair and gets the fallback, 1.
  EXPECT_EQ(GameModeFloatPair::Override(pairs, GameplayMode::Brawl, 1), 7);
  EXPECT_EQ(GameModeFloatPair::Override(pairs, GameplayMode::Crown, 1), 1);
}

TEST_F(SceneDataTest, IconsHaveTheirTags) {
  EXPECT_EQ(GameplayConst::Scenes::ALL.Count(), 18);
  EXPECT_EQ(GameplayConst::Modes::GetModeSpriteTag("race"), "<sprite name=flag>");
  EXPECT_EQ(GameplayConst::Modes::GetModeSpriteTag("crown"), "<sprite name=crown>");
  EXPECT_EQ(GameplayConst::Modes::GetModeSpriteTag("practice"), "");
  EXPECT_EQ(SpriteConst::ALL.Count(), 11);
  EXPECT_EQ(SpriteConst::GetCurrencySpriteTag(StoreCurrency::AD), "");
}

}  // namespace
}  // namespace game
