#pragma once

#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/rules/NetworkObjectSpawner.h"
#include "support/match/RoofMatch.h"

namespace game {

// A running match of one mode on a dedicated host, without bots. Ann plays for blue and Bob for red.
struct Duel : RoofMatch {
  Peer* host = nullptr;
  Peer* client = nullptr;  // Ann's

  void Adapt(GameModeSettings& rules) override {
    rules.MaxPossibleAIPlayers = 0;
    rules.maxPreperationDuration = 0.1f;
  }

  // The test spawns what it needs by itself.
  void Begin(const Text& mode) {
    host = &Host("");
    host->In([&] {
      SceneData& scene = *SceneData::Inst();
      scene.selectedGameMode = mode;
      for (auto& spawner : {scene.crownSpawner, scene.chickenSpawner})
        if (spawner) spawner->initialInterval = 1000;
    });
    client = &Join("ann");
    Join("bob");
    Run(1);
    host->In([&] {
      ASSERT_EQ(ModeManagerBase::Inst()->MatchStatus(), MatchStatus::Active);
      Player("ann").SetTeamID(Team::BLUE);
      Player("bob").SetTeamID(Team::RED);
    });
  }

  // In the current world.
  static PlayerData& Player(const Text& id) { return *PlayerData::FindById(id); }
  static Hero& HeroOf(const Text& id) { return *Player(id).Character()->Hero(); }
  template <class T>
  Ref<T> Spawn(const Text& path, Vector3 place) {
    return host->In([&] {
      Ref<T> item = Clone(Resources::Load<Object>(path), place, Quaternion())->Get<T>();
      net::NetworkServer::Spawn(item->GetObject());
      return item;
    });
  }
};

}  // namespace game
