#pragma once

#include "match/bots/BotMatch.h"
#include "match/bots/directors/DifficultyManager.h"
#include "match/bots/directors/MatchScenarioManager.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "online/data/FirstSteps.h"

namespace game {

// Ann hosts a match against five bots on her phone, whose files stay in a folder when it is switched off.
struct DirectedMatch : BotMatch {
  int trophies = 0, level = 0;  // of her hero

  void TestBody() override {}

  void SwitchOn(const std::filesystem::path& folder = {}, uint64_t seed = 1) {
    WorldSettings settings = TestWorld::Settings();
    settings.content = "content";
    settings.data = folder;
    settings.seed = seed;
    host = &peers.emplace_back(settings, line, arena, ClassOf<GameNetworkManager>());
    host->In([] { net::NetworkServer::OverrideHeadlessValue(false); });
  }
  void StartMatch() {
    host->In([&] { SceneData::Inst()->selectedGameMode = mode; });
    Start(*host, "ann");
    Run(0.2);
    host->In([&] {
      if (trophies > 0) Promote();
      ModeManagerBase::Inst()->FillEmptyPlayerSlotsWithAI();
    });
    for (int i = 0; i < 500 && !IsActive(); ++i) Frame();
    ASSERT_TRUE(IsActive());
  }

  void Promote() {
    auto hero = Shared<InventoryHero>::Make(Ann()->HeroId());
    hero->lvl = level, hero->trophy = trophies;
    Ann()->Backend()->SetDataManually("Ann", 0, 0, {hero});
    if (Ref<NetworkCharacter> weaker = Ann()->Character()) weaker->NetworkDestroy();
    for (PlayerData& record : *PlayerData::Created)  // bots are as strong as she was when they came
      if (record.Backend()->IsAI()) record.NetworkDestroy();
  }

  static PlayerData* Ann() { return PlayerData::FindById("ann").Get(); }
  static AI_Controller& Bot(bool isTeammate) {
    for (AI_Controller& bot : *AI_Controller::Spawned)
      if ((bot.player->TeamID() == Ann()->TeamID()) == isTeammate) return bot;
    throw std::logic_error("no such bot");
  }
};

// An empty folder that goes with the test.
struct ScratchFolder {
  std::filesystem::path path = std::filesystem::temp_directory_path() / ("directors-" + std::to_string(getpid()));
  ScratchFolder() { std::filesystem::create_directories(path); }
  ~ScratchFolder() { std::filesystem::remove_all(path); }
};

}  // namespace game
