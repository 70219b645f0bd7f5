/*
 * Gives a bot the data that a player would have fetched: on the host, Fetch lists all heroes at
 * one level and passes them on with the record's name, or with one that FreeName draws.
 */
#include "match/players/AI_BackendData.h"

#include "engine/world/Random.h"
#include "foundation/core/Tools.h"
#include "match/players/PlayerData.h"

namespace game {

REGISTER(AI_BackendData);

void AI_BackendData::Fetch() {
  if (!net::HostOnly()) return;
  const PlayerData& record = *Player();
  // Where name and id differ the name was set before, so none is drawn.
  bool isNamed = record.PlayerName() != record.PlayerID();  // a clone bears its owner's name
  auto heroes = List<Shared<InventoryHero>>::Empty();
  for (const Text& id : GD::IDs::HERO_IDS) {
    Shared<InventoryHero>& hero = heroes.Add(Shared<InventoryHero>::Make(id));
    hero->lvl = FakeHeroLvl;
    hero->trophy = id == record.HeroId() ? FakeHeroTrophies : 0;
  }
  SetDataManually(isNamed ? record.PlayerName() : FreeName(), 0, 0, heroes);
}

Text AI_BackendData::FreeName() const {
  auto isTaken = [](const Text& name) {
    return Tools::Exists(*Spawned,
                         [&](const PlayerBackendData& other) { return other.Player()->PlayerName() == name; });
  };
  auto free = List<Text>::Empty();
  for (const char* name : DisplayNames)
    if (!isTaken(name)) free.Add(name);
  // Once all names are taken, the id serves as the name.
  return free.IsEmpty() ? Player()->PlayerID() : Tools::RandomElement(free);
}

}  // namespace game
