/*
 * Supplies the name, heroes, key tokens and boosters that a player brings into the match. Fetch
 * runs on the host and takes them from the local user's account if the record is his, and from
 * defaults otherwise. Both ways end in SetDataManually, which stores them and then has the record
 * check whether its player is ready.
 */
#include "match/rules/PlayerBackendData.h"

#include "engine/world/Object.h"
#include "foundation/core/Prefabs.h"
#include "match/net/NetworkCharacter.h"
#include "match/rules/PlayerData.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(PlayerBackendData);

Ref<PlayerData> PlayerBackendData::Player() const {
  // Looked up on first use and then kept; while nothing is found, each call tries again.
  if (!m_Player) m_Player = GetObject()->Get<PlayerData>();
  return m_Player;
}

void PlayerBackendData::Fetch() {
  if (!net::HostOnly()) return;
  const Text& id = Player()->PlayerID();
  if (id.IsEmpty()) return Log::Error("Player ID is not assigned.");
  if (id == LocalPlayerInfo::PlayerID() && TesselManager::HasInstanceCheck() &&
      TesselManager::Inst()->User->Data.HasValue())
    TakeOwnData();
  else
    TakeDefaults();
}

void PlayerBackendData::TakeOwnData() {
  const UserDataModel& user = *TesselManager::Inst()->User->Data.Value;
  const TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
  auto heroes = List<Shared<InventoryHero>>::Empty();  // the match has its own
  for (const Shared<InventoryHero>& hero : inventory.Heroes) heroes.Add(Shared<InventoryHero>::Make(*hero));
  SetDataManually(user.displayName, user.playerInfo ? user.playerInfo->keyTokens : 0,
                  inventory.Boosters.Find(GD::Boosters::KEY_DOUBLER_BOOSTER)->count, heroes);
}

// Nobody here knows him: he plays the hero that he has chosen, at its first level.
void PlayerBackendData::TakeDefaults() {
  const List<Text>& ids = GD::IDs::HERO_IDS;
  // An unknown hero id is replaced by the first of the list, so one hero is always chosen.
  const Text& chosen = ids.Contains(Player()->HeroId()) ? Player()->HeroId() : ids.First();
  auto heroes = List<Shared<InventoryHero>>::Empty();
  for (const Text& id : ids) heroes.Add(Shared<InventoryHero>::Make(id))->lvl = id == chosen ? 0 : -1;
  SetDataManually(Player()->PlayerID(), 0, 0, heroes);
}

void PlayerBackendData::SetDataManually(const Text& playerName, int keyTokens, int keyBoosters,
                                        const List<Shared<InventoryHero>>& heroes) {
  Player()->SetPlayerName(playerName);
  // An absent list keeps the heroes that are there, whereas an empty one replaces them.
  if (!heroes.IsAbsent()) {
    Heroes.UpdateValue(heroes);
    Heroes.RemoveExpired();
  }
  KeyTokens = keyTokens;
  KeyBoosters = keyBoosters;
  TotalTrophies = 0;
  for (const Shared<InventoryHero>& hero : Heroes) TotalTrophies += hero->trophy;
  IsFetched = true;
  Player()->UpdateHeroProperties();
  // Comes last, when heroes, tokens and trophies are in place.
  Player()->CheckIfPlayerIsReady();
}

// Prefers the chosen hero, then the first unlocked one. If none is unlocked the result is empty,
// and CharacterPrefab returns null.
Shared<InventoryHero> PlayerBackendData::PlayableHero() const {
  Shared<InventoryHero> own = Heroes.Find(Player()->HeroId());
  if (own && own->IsUnlocked()) return own;
  for (const Shared<InventoryHero>& hero : Heroes)
    if (hero->IsUnlocked()) return hero;
  return {};
}

Ref<NetworkCharacter> PlayerBackendData::CharacterPrefab() const {
  Shared<InventoryHero> hero = PlayableHero();
  return hero ? Prefabs::GetCharacter<NetworkCharacter>(hero->id) : nullptr;
}

}  // namespace game
