#pragma once

#include "match/players/PlayerData.h"

namespace game {

class Hero;

// The match's events name players who may be missing, or between two heroes.
bool IsLocal(const Ref<PlayerData>& player);  // controlled on this device
Hero* HeroOf(const Ref<PlayerData>& player);  // null without one
Ref<PlayerData> LocalRecord();

// The first of the nearest; those for which `placeOf` gives nothing don't count.
template <class T, class PlaceOf>
Ref<T> Nearest(Registry<T>& items, Vector3 position, PlaceOf placeOf) {
  Ref<T> nearest;
  float least = INFINITY;
  for (T& item : items)
    if (std::optional<Vector3> place = placeOf(item); place && LengthSquared(*place - position) < least) {
      least = LengthSquared(*place - position);
      nearest = &item;
    }
  return nearest;
}

}  // namespace game
