/*
 * Makes a hero's power by cloning the prefab that its config names, and takes it away again. Spawn
 * hands the clone its character's net id and its config as JSON, and from the id the power finds
 * its hero by itself. UnSpawn works from the hero's status, where the power enters itself during
 * its start.
 */
#include "match/hero/power/SuperpowerMaker.h"

#include "engine/world/Object.h"
#include "foundation/core/Prefabs.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/Superpower.h"
#include "match/players/NetworkCharacter.h"

namespace game {

using net::NetworkServer;

bool SuperpowerMaker::TrySpawn(Hero* hero) {
  if (!hero->IsActive()) {
    Log::Error("Super should be spawned on an active hero!");
    return false;
  }
  Shared<SuperpowerConfig> config = SuperpowerConfig::Get(hero->HeroId(), hero->Character()->Level());
  return config && Spawn(hero, *config);
}

bool SuperpowerMaker::Spawn(Hero* hero, const SuperpowerConfig& config) {
  Ref<Superpower> kind = Prefabs::GetSuperpower<Superpower>(config.id);
  if (!kind) {
    Log::Warning("There is no superpower " + config.id);
    return false;
  }
  Superpower* power = Clone(kind);
  power->GetTransform()->SetParent(hero->GetTransform());
  power->SetCharacterNetId(hero->Character()->NetId());
  power->SetConfigJson(ToJson(config));
  if (NetworkServer::IsActive()) NetworkServer::Spawn(power->GetObject());
  return true;
}

void SuperpowerMaker::UnSpawn(Hero* hero) {
  Ref<Superpower> power = hero ? hero->Status->superpower : nullptr;
  if (!power) return;
  // On a server the object goes through the network layer, so that clients lose it too.
  if (NetworkServer::IsActive())
    NetworkServer::Destroy(power->GetObject());
  else
    Destroy(Ref(power->GetObject()));
}

}  // namespace game
