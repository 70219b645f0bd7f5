/*
 * Opens an arena with a settings file for its switches and checks that the match, its heroes and
 * its rules come out as the file says. Open adds a preset that hosts the match, and AwaitHeroes
 * then waits until it is active with the right number of heroes. The tests read the results from
 * the heroes, the bots and the loaded mode, or tap the tool's own buttons. Two tests at the end
 * call OpenRooftop themselves, as no match begins in them.
 */
#include "devtools/ArenaToolTest.h"
#include "devtools/switches/DebugLines.h"
#include "devtools/switches/GameplayTestTool.h"
#include "engine/audio/AudioSource.h"
#include "engine/canvas/Canvas.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/Superpower.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/status/PlayerDamagePopUI.h"
#include "match/presentation/visuals/GameplayParticles.h"
#include "match/rules/GameMode.h"
#include "match/rules/ModeManagerBase.h"
#include "net/NetworkManager.h"
#include "online/TesselUserInventory.h"

namespace game {
namespace {

struct SwitchesTest : ArenaToolTest {
  // Hosts at any free port.
  void Open(const Text& settings) {
    // The preset is put in by replacing text, so the settings must hold the key and its brace
    // spaced just like this. It ends with a comma, so at least one more member has to follow in
    // the tool's object.
    OpenRooftop({"-switches", FileWith(settings.Replace(R"("GameplayTestTool": {)", R"("GameplayTestTool": {
        "autoconnectionPreset": { "enabled": true, "editorOnly": false, "peer": "Host", "port": "0" },)"))});
    Await([] { return ModeManagerBase::HasInstance(); });
  }
  // The switches follow a comma and so cannot be empty.
  void OpenWith(const Text& switches) {
    Open(R"({ "components": { "GameplayTestTool": { "selectedGameMode": "Modes/Brawl", )" + switches + "} } }");
  }
  // The count must match exactly: with more heroes than asked for, this waits in vain.
  void AwaitHeroes(int count) {
    Await([&] { return Match().MatchStatus() == MatchStatus::Active && Hero::Spawned->Count() == count; });
  }
  static ModeManagerBase& Match() { return *ModeManagerBase::Inst(); }
  static bool IsOpponent(const AI_Controller& bot) { return bot.player->TeamID() != Teams::LocalTeam(); }
};

TEST_F(SwitchesTest, TheExampleSetsUpItsMatch) {
  Open(Files::ReadText(std::filesystem::absolute("docs/tools/switches.json")));
  AwaitHeroes(4);
  Run(3.5);
  Save("switches");
  EXPECT_EQ(Match().GameplayMode(), GameplayMode::Crown);
  for (AI_Controller& bot : *AI_Controller::Spawned) {
    EXPECT_EQ(bot.player->HeroId(), "h_panda");
    EXPECT_EQ(bot.Difficulty(), Difficulty::Hard);
    // The example switches off the bots on the player's own team only, and the debug lines
    // likewise show on opponents alone.
    EXPECT_EQ(bot.IsEnabled(), IsOpponent(bot));
    EXPECT_EQ(bool(bot.GetInChildren<DebugLines>(ActiveOnly)), IsOpponent(bot));
  }
  EXPECT_EQ(LocalHero()->GetInChildren<DebugLines>()->aim->PointCount(), 2);
  EXPECT_TRUE(Shows("bot h_panda, team "));
  // One power, not two: the chosen jetpack replaces the hero's own instead of joining it.
  EXPECT_EQ(LocalHero()->GetAllInChildren<Superpower>().Count(), 1);
  EXPECT_EQ(LocalHero()->Status->superpower->Name(), Resources::Load<Object>("Prefabs/Superpowers/jetpack")->Name());
  EXPECT_EQ(LocalHero()->Status->Energy(), 100);
  EXPECT_FALSE(Scenes::FindObject("Music")->Get<AudioSource>()->IsEnabled());
}

TEST_F(SwitchesTest, ItsTriggerFiresOnceTheMatchIsHosted) {
  Open(R"({ "components": { "GameplayTestTool": { "selectedGameMode": "Modes/Brawl", "skipTeamIntro": true },
      "KadraActionTrigger": { "useDelay": true, "delaySeconds": 3, "target": [["/Switches", "FinishMatch"]] } } })");
  EXPECT_NE(Match().MatchStatus(), MatchStatus::Finished);
  Run(4);
  EXPECT_EQ(Match().MatchStatus(), MatchStatus::Finished);
}

TEST_F(SwitchesTest, ItsButtonsActOnTheMatch) {
  // The action is listed twice but must reach the hero once. With the AI controllers off, no bot's
  // blow can pass for the work of the Damage button.
  OpenWith(R"("skipTeamIntro": true, "maxPossiblePlayersPerTeam": 1, "disableAIControllers": "All",
      "extraRagdollActions": ["jump_kick", "jump_kick"])");
  AwaitHeroes(2);
  EXPECT_EQ(std::ranges::count(LocalHero()->Character()->Data()->ragdollActions, Text("jump_kick")), 1);
  // The match starts with one hero a side. The first spawn joins blue, making 2 to 1, and the
  // second joins red, making 2 to 2, which is players - 2 for red.
  for (int players : {3, 4}) {
    Tap("Actions/Spawn");
    AwaitHeroes(players);
    EXPECT_EQ(Teams::GetTeam(Team::BLUE)->Players.Count(), 2);
    EXPECT_EQ(Teams::GetTeam(Team::RED)->Players.Count(), players - 2);
  }
  Run(3);
  Tap("Actions/Energy");
  EXPECT_EQ(LocalHero()->Status->Energy(), 100);
  float health = LocalHero()->Status->Health();
  Tap("Actions/Damage");
  EXPECT_LT(LocalHero()->Status->Health(), health);
  Tap("Actions/Finish");
  EXPECT_EQ(Match().MatchStatus(), MatchStatus::Finished);
}

TEST_F(SwitchesTest, ThePlayerGetsAHeroWhomHeDoesNotOwn) {
  OpenWith(R"("skipTeamIntro": true, "maxPossiblePlayersPerTeam": 1, "selectedHero": "h_shark")");
  AwaitHeroes(2);
  // The hero stays locked in the inventory: the switch lends it for the match and does not unlock
  // it.
  EXPECT_FALSE(Session().Inventory->Heroes.Find("h_shark")->IsUnlocked());
  EXPECT_EQ(LocalHero()->HeroId(), "h_shark");
}

TEST_F(SwitchesTest, TheModeGetsItsOwnRulesBack) {
  // A reference to the loaded mode's own settings, which the tool changes in place, so its changes
  // show here without loading again.
  GameModeSettings& rules = *Resources::Load<GameMode>("Modes/Brawl")->Settings();
  rules.maxPossiblePlayersPerTeam = 2;
  rules.maxPreperationDuration = 30;
  // Taken after the two changes above, so the tool has to bring back these values and not those of
  // the mode's file.
  const Text before = ToJson(rules);
  OpenWith(R"("accelerateModeStart": true, "skipTeamIntro": true, "maxPossiblePlayersPerTeam": 1)");
  // A thousandth of the 30 set above.
  EXPECT_FLOAT_EQ(rules.maxPreperationDuration, 0.03f);
  // One player for each of two teams, in place of the 2 a team set above.
  EXPECT_EQ(rules.MaxPossiblePlayers(), 2);
  // Destroyed at once, since the rules are compared on the next line with no frame in between.
  DestroyNow(Scenes::Find<GameplayTestTool>()->GetObject());
  EXPECT_EQ(ToJson(rules), before);
}

TEST_F(SwitchesTest, AFightGoesOnWithoutAllThatShowsIt) {
  OpenWith(R"("skipTeamIntro": true, "maxPossiblePlayersPerTeam": 2, "disableHeroRenderers": true,
      "disableParticleFX": true, "disableHealthPopFX": true, "disableSuperCoolEffect": true, "disableGameUi": true,
      "disableWorldSpaceUi": true, "disableAISkins": "All")");
  AwaitHeroes(4);
  Run(1);
  for (Hero& hero : *Hero::Spawned) {
    EXPECT_FALSE(hero.Refs->skinnedMeshRenderer->IsEnabled() || hero.Refs->statusCanvas->IsEnabled());
    EXPECT_FALSE(hero.GetInChildren<PlayerDamagePopUI>());
    EXPECT_EQ(hero.Character()->Data()->skins.Count(), 0);
  }
  EXPECT_FALSE(Scenes::Find<GameplayParticles>() || Scenes::Find<SuperCoolEffect>());
  EXPECT_FALSE(GameUI::Inst()->Get<Canvas>()->IsEnabled());
  // Heavy damage calls for the very effects that are switched off. Nothing is compared afterwards:
  // the match just has to run on for 8 s without them.
  Scenes::Find<GameplayTestTool>()->DamageLocalHero(60000);
  Run(8);
}

TEST_F(SwitchesTest, WithoutGameplayNoMatchBegins) {
  // Open would wait for a mode manager, which never comes here, so the preset is written out. The
  // 2 s after hosting give a match the time to begin if it wrongly did.
  OpenRooftop({"-switches", FileWith(R"({ "components": { "GameplayTestTool": { "disableGameplay": true,
      "autoconnectionPreset": { "enabled": true, "editorOnly": false, "peer": "Host", "port": "0" } } } })")});
  Await([] { return net::NetworkManager::Peer() == net::PeerType::Host; });
  Run(2);
  EXPECT_FALSE(Scenes::Find<ModeManagerBase>());
  EXPECT_EQ(AI_Controller::Spawned->Count(), 0);
}

TEST_F(SwitchesTest, AMissingFileIsTold) {
  // Expected before the world opens, as the line is logged while it does.
  ExpectLine("nowhere.json");
  OpenRooftop({"-switches", "nowhere.json"});
  EXPECT_FALSE(Scenes::Find<GameplayTestTool>());
}

}  // namespace
}  // namespace game
