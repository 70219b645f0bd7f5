/*
 * Turns a number of keys into a position among a season's tiers. Each function reads the last
 * tier, so the list mustn't be empty, and the search for the next tier needs key totals that
 * ascend.
 */
#include "models/BattlePassTires.h"

#include "engine/base/Numbers.h"

namespace game::BattlePassTires {

namespace {

int KeysBefore(const BattlePass& season, int index) { return index > 0 ? season.tires[index - 1].keys : 0; }

}  // namespace

int NextIndex(const BattlePass& season, int keys) {
  const BattlePassTire* next = season.tires.Find([&](const BattlePassTire& tire) { return tire.keys > keys; });
  return next ? int(next - season.tires.begin()) : season.tires.Count() - 1;
}

float ProgressValue(const BattlePass& season, int keys) {
  int index = NextIndex(season, keys);
  // With tiers at 10 and 30, 20 keys give index 1 and part 0.5, hence 0.5 in all. Both parts have
  // to stay between 0 and 1 for this sum to hold.
  float part = InverseLerp(float(KeysBefore(season, index)), float(season.tires[index].keys), float(keys));
  float extra = InverseLerp(float(season.tires.Last().keys), float(KeysOfExtraTire(season)), float(keys));
  return float(index - 1) + part + extra;
}

int KeysBeyondReached(const BattlePass& season, int keys) {
  int last = season.tires.Last().keys;
  // Once the last tier is reached, NextIndex still returns it, so its own keys are subtracted: 35
  // keys leave 5 beyond 30.
  return keys - (keys >= last ? last : KeysBefore(season, NextIndex(season, keys)));
}

int KeysOfExtraTire(const BattlePass& season) {
  return season.tires.Last().keys + (season.HasExtraTires() ? season.keysPerExtraTire : 0);
}

bool BoostReachesNext(const BattlePass& season, int keys, int boost) {
  int next = keys < season.tires.Last().keys ? season.tires[NextIndex(season, keys)].keys : KeysOfExtraTire(season);
  return next > keys && next - keys <= boost;
}

}  // namespace game::BattlePassTires
