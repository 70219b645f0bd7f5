/*
 * These lookups accept players who may be missing: nobody, or one without a character, gives false
 * or null, and without a local player LocalRecord returns an empty reference.
 */
#include "match/players/Players.h"

#include "match/players/NetworkCharacter.h"

namespace game {

bool IsLocal(const Ref<PlayerData>& player) { return player && player->IsControlledLocally(); }

Hero* HeroOf(const Ref<PlayerData>& player) {
  return player && player->HasCharacter() ? player->Character()->Hero().Get() : nullptr;
}

Ref<PlayerData> LocalRecord() {
  for (PlayerData& record : *PlayerData::Spawned)
    if (record.IsControlledLocally()) return &record;
  return {};
}

}  // namespace game
