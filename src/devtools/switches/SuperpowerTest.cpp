/*
 * Picks a spawned hero to test on, lifts its energy and starts a routine that swaps its
 * superpower; each frame it then keeps energies from falling below their minimums. The spawn
 * handler and the frame loop share targetHero, which the first fitting hero fills if content named
 * none.
 */
#include "devtools/switches/SuperpowerTest.h"

#include "engine/base/Json.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/Superpower.h"
#include "match/hero/power/SuperpowerMaker.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"

namespace game {

REGISTER(SuperpowerTest);

namespace {

// Never lowers: 30 with a least of 50 becomes 50, while a least of -1 leaves 0 untouched.
void RaiseEnergy(Hero& hero, float least) {
  if (hero.Status->Energy() < least) hero.Status->SetEnergy(least);
}

}  // namespace

void SuperpowerTest::OnCreate() { Hero::OnSpawned->Add(this, &SuperpowerTest::OnHeroSpawned); }

void SuperpowerTest::OnHeroSpawned(Hero* hero) {
  if (!hero->IsActive() || (!targetHero && !hero->Character()->IsControlledLocally())) return;
  if (!targetHero) targetHero = hero;
  if (targetHero != hero) return;
  RaiseEnergy(*hero, heroEnergyValue);
  SuperpowerConfig power = jsonConfig.IsEmpty() ? config : FromJson<SuperpowerConfig>(jsonConfig);
  if (spawnSuperpower && !power.id.IsEmpty()) Start(Equip(hero, power));
}

// Its own can only be taken away once that has started.
Routine SuperpowerTest::Equip(Ref<Hero> hero, SuperpowerConfig power) {
  while (hero && !hero->Status->superpower && hero->GetInChildren<Superpower>()) co_await NextFrame();
  SuperpowerMaker::UnSpawn(hero.Get());
  // A frame passes between removal and replacement, so the hero is tested again afterwards.
  co_await NextFrame();
  if (hero) SuperpowerMaker::Spawn(hero.Get(), power);
}

void SuperpowerTest::OnEachFrame() {
  for (Hero& hero : *Hero::Spawned) {
    if (!hero.IsActive()) continue;
    if (targetHero == &hero) RaiseEnergy(hero, minHeroEnergyValue);
    Ref<PlayerData> record = hero.Character()->Data();
    // For a target that a human plays both minimums hold, so the higher one decides.
    if (record && record->HasNetPlayer()) RaiseEnergy(hero, minPlayerEnergyValue);
  }
}

}  // namespace game
