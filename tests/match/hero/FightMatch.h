#pragma once

#include "foundation/core/Prefabs.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/NetworkSceneObject.h"
#include "models/HeroConfig.h"
#include "online/records/SceneSettings.h"
#include "support/match/HeroStage.h"
#include "support/match/RoofMatch.h"

namespace game {

// Heroes of a dedicated host, each with its player's client. The test moves them, and everything is real.
struct FightMatch : RoofMatch {
  static constexpr Vector3 kSky{0, 300, 0};  // above all that the arena has

  Peer& host = Host("");
  const Vector3 ring;  // where they fight

  explicit FightMatch(Vector3 ring = kSky) : ring(ring) {
    Join("ann");
    Join("bob", "h_wolf");
    Run(0.3);
    if (ring == kSky)
      host.In([] {
        HeroStage::AddGround(kSky, {30, 2, 30});
        for (NetworkSceneObject& prop : *NetworkSceneObject::Spawned) prop.SetActivity(false);  // for equal fights
        SceneData::Inst()->Settings()->bounds.Add({kSky - Vector3(50), kSky + Vector3(50)});
      });
  }

  void Adapt(GameModeSettings& rules) override {  // the match never starts
    RoofMatch::Adapt(rules);
    rules.minRequiredPlayersPerTeam = 100;
    rules.maxWaitDuration = -1;
  }

  // As a match does it. Nobody is lucky.
  Hero& Spawn(const Text& playerId, Vector3 place, float turn, uint8_t team, List<Text> actions = {},
              List<Text> skins = {}) {
    return host.In([&]() -> Hero& {
      PlayerData& record = *PlayerData::FindById(playerId);
      record.SetTeamID(team);
      for (const Text& id : actions) record.ragdollActions.Add(id);
      for (const Text& id : skins) record.skins.Add(id);
      record.HeroConfig->critChance = {0, 0};
      auto prefab = Prefabs::GetCharacter<NetworkCharacter>(record.HeroId());
      NetworkCharacter* character = CloneInactive(prefab, ring + place, Euler(0, turn, 0));
      character->SetControllerID(record.ControllerID());
      character->IgnoreNetworkInput = true;
      character->Hero()->SpawnSuperpower = false;
      character->GetObject()->SetActive(true);
      net::NetworkServer::Spawn(character->GetObject());
      return *character->Hero();
    });
  }

  // The same hero on another peer.
  static Hero& On(Peer& peer, const Hero& hero) {
    uint32_t id = const_cast<Hero&>(hero).Character()->NetId();
    return peer.In([&]() -> Hero& { return *NetworkCharacter::Find(id)->Hero(); });
  }

  void Press(DigitalState& button, double seconds = 0.02) {
    host.In([&] { button.Set(true); });
    Run(seconds);
    host.In([&] { button.Set(false); });
  }
};

}  // namespace game
