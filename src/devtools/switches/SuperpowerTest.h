#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "models/SuperpowerConfig.h"

namespace game {

class Hero;

// Gives the hosting player's hero another power, and energy to try it with.
class SuperpowerTest : public Component {
  DESCRIBED(SuperpowerTest, Component)

 public:
  FIELD(targetHero, Ref<Hero>);             // none: each new one of this device's player
  FIELD(heroEnergyValue, float) = 0;        // what it begins with at least
  FIELD(minHeroEnergyValue, float) = -1;    // what it never falls below
  FIELD(minPlayerEnergyValue, float) = -1;  // the same for the heroes of all humans
  FIELD(spawnSuperpower, bool) = true;
  FIELD(config, SuperpowerConfig);  // without an id it keeps its own
  FIELD(jsonConfig, Text);          // in its place

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void OnHeroSpawned(Hero* hero);
  Routine Equip(Ref<Hero> hero, SuperpowerConfig power);
};

}  // namespace game
