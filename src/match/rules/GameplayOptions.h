#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/math/RandomDrop.h"
#include "online/records/MatchTypes.h"

namespace game {

class Hero;

// What an arena remembers of its matches: which heroes its bots take, and the energy of players whose heroes are gone.
class GameplayOptions : public MonoSingleton<GameplayOptions> {
  DESCRIBED(GameplayOptions, MonoSingleton<GameplayOptions>)

 public:
  FIELD(AIHeroIdDrop, RandomStringDrop);    // empty: filled for the first bot, by the mode's rules
  Map<Text, float> CachedHeroEnergyValues;  // by player id

  void OnCreate() override;

 private:
  void OnHeroSpawned(Hero* hero);
  void OnHeroDestroyed(Hero* hero);
  void OnMatchCreated(GameplayMode) { CachedHeroEnergyValues.Clear(); }
};

}  // namespace game
