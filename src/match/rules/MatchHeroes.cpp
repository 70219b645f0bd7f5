/*
 * Runs the life cycle of characters on the host: spawning, removal of the dead and of those out of
 * bounds, and respawning. SpawnCharacters and Respawn go through the match's SpawnCharacter rather
 * than calling the one here. Update removes first and respawns by the time since a player's
 * character was destroyed.
 */
#include "match/rules/MatchHeroes.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

void MatchHeroes::SpawnCharacters() {
  for (PlayerData& record : *PlayerData::Created)
    if (!record.HasCharacter() && record.Backend()->IsFetched && record.IsReady()) m_Match.SpawnCharacter(&record);
}

Ref<NetworkCharacter> MatchHeroes::SpawnCharacter(PlayerData& record) {
  if (Ref<NetworkCharacter> present = record.Character()) {
    net::Log::Error("Can't spawn charatcer, Player already has one PlayerID : " + record.PlayerID());
    return present;
  }
  Ref<NetworkCharacter> hero = record.Backend()->CharacterPrefab();
  if (!hero) return {};  // he has none; that was logged
  auto [position, rotation] = m_Match.GetSpawnpoint(&record);
  // The clone stays inactive until its controller id is set, so whatever runs on activation
  // already finds it.
  NetworkCharacter* character = CloneInactive(hero, position, rotation);
  character->SetControllerID(record.ControllerID());
  character->GetObject()->SetActive(true);
  character->Initialize();
  character->SetControllerEnabled(m_Match.CanCharactersBeControlled());
  // Comes last, so that the network announces a character that is initialized and has its control
  // state.
  net::NetworkServer::Spawn(character->GetObject());
  return character;
}

bool MatchHeroes::DestroyCharacters() {
  bool wereThere = false;
  for (PlayerData& record : *PlayerData::Spawned)
    if (Ref<NetworkCharacter> character = record.Character()) {
      // Held from before NetworkDestroy, as DestroyNow still needs the object afterwards.
      Ref<Object> object = character->GetObject();
      character->NetworkDestroy();
      DestroyNow(object);
      wereThere = true;
    }
  return wereThere;
}

void MatchHeroes::Update() {
  RemoveDead();
  Respawn();
  RemoveLost();
}

void MatchHeroes::RemoveDead() const {
  const double delay = m_Match.SceneSettings()->onKilledDestroyCharactersDelay;
  // Goes from the last, so a character dropping out of the list doesn't shift those still to be
  // visited. With a delay of 3, one that died at 10 goes after 13.
  NetworkCharacter::Spawned->ForEachFromLast([&](NetworkCharacter& character) {
    bool isDead = character.HealthState() == HealthState::Dead;
    if (isDead && Clock::Now() - character.HealthStateTimestamp > delay) character.NetworkDestroy();
  });
}

void MatchHeroes::Respawn() const {
  const GameModeSettings& rules = *m_Match.Settings();
  const MatchStatus status = m_Match.MatchStatus();
  // whenToRespawnCharacters is a set of status flags; a finished match brings nobody back,
  // whatever they say.
  if (status == MatchStatus::Finished || !IsFlagSet(rules.whenToRespawnCharacters, status)) return;
  for (PlayerData& record : *PlayerData::Created) {
    bool hasWaited = Clock::Now() - record.characterDestroyTimestamp > rules.respawnDelay;
    if (hasWaited && record.IsReady() && !record.HasCharacter()) m_Match.SpawnCharacter(&record);
  }
}

void MatchHeroes::RemoveLost() const {
  const Shared<SceneSettings> scene = m_Match.SceneSettings();
  Hero::Spawned->ForEachFromLast([&](Hero& hero) {
    // The breast's position decides, so a limb may stick out of the bounds without costing the
    // hero.
    if (!VolumeExtension::IsInside(scene->bounds, hero.Body->Breast.Position())) hero.Character()->NetworkDestroy();
  });
}

}  // namespace game
