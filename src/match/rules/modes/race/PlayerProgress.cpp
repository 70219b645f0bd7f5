/*
 * Searches the list from its start; as that is kept sorted, an entry's index is the runner's
 * place, from 0.
 */
#include "match/rules/modes/race/PlayerProgress.h"

#include "match/players/PlayerData.h"

namespace game {

PerWorld<List<PlayerProgress>> PlayerProgress::List;

PlayerProgress* PlayerProgress::Get(const Ref<PlayerData>& player) {
  // An absent player matches no entry.
  return List->Find([&](const PlayerProgress& entry) { return player && entry.player == player; });
}

int PlayerProgress::IndexOf(const Ref<PlayerData>& player) {
  const PlayerProgress* entry = Get(player);
  return entry ? int(entry - List->begin()) : -1;
}

}  // namespace game
