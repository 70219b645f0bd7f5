/*
 * Writes the hero, skins and abilities to be tried into a human player's record just before the
 * base spawns his character, so the overrides must be set by then. AI players keep what they have.
 */
#include "match/rules/modes/practice/PracticeModeManager.h"

#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"

namespace game {

REGISTER(PracticeModeManager);

Ref<NetworkCharacter> PracticeModeManager::SpawnCharacter(PlayerData* record) {
  if (!net::HostOnly()) return {};
  // Read before the base spawns him, since afterwards the record may have a character.
  const bool isNew = !record->HasCharacter(), isAI = record->Backend()->IsAI();
  if (isNew && !isAI) Equip(*record);
  Ref<NetworkCharacter> character = ModeManagerBase::SpawnCharacter(record);
  if (isNew && character) character->Hero()->SpawnSuperpower = isAI ? spawnAISuperpower : spawnPlayerSuperpower;
  return character;
}

void PracticeModeManager::Equip(PlayerData& player) const {
  if (overrideHero) {
    List<Shared<InventoryHero>>& heroes = player.Backend()->Heroes.Value;
    auto own = heroes.Find([&](const Shared<InventoryHero>& hero) { return hero->id == overrideHero->id; });
    // An owned hero with the same id is replaced, so the list doesn't get that id twice.
    own ? * own = overrideHero : heroes.Add(overrideHero);
    player.SetHeroId(overrideHero->id);
  }
  // Skins replace the player's own, while the abilities below only add to his.
  if (!overrideSkins.IsAbsent()) {
    player.skins.Clear();
    for (const Text& skin : overrideSkins) player.skins.Add(skin);
  }
  for (const Text& action : extraRagdollActions)
    if (!player.ragdollActions.Contains(action)) player.ragdollActions.Add(action);
  player.SetTeamID(Team::BLUE);
}

// A second call changes nothing and only logs an error.
void PracticeModeManager::FinishMatch() {
  if (MatchStatus() != game::MatchStatus::Active)
    return net::Log::Error("Match Status should be Active in order to Finish the match!");
  SetStatus(game::MatchStatus::Finished);
}

}  // namespace game
