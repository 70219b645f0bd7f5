/*
 * Gathers on the host what a participant brings into the match: name, heroes, key tokens and
 * boosters. Fetch picks one of three sources, namely the backend, the data of the local account,
 * or defaults. Each of them ends in SetDataManually, which stores the values, marks them as
 * fetched and lets the record take over its hero's values and test its readiness. The backend
 * answers later, so until then the record waits.
 */
#include "match/players/PlayerBackendData.h"

#include "backend/client/gameserver/TesselGameServerClient.h"
#include "engine/world/Object.h"
#include "foundation/core/Prefabs.h"
#include "match/net/ClusterManager.h"
#include "match/players/GSTesselManager.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "models/RoomModel.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(PlayerBackendData);

namespace {

// A room's cap counts as players do, from 1. It holds for its bots, too.
int HighestLevel() {
  // Levels count from 0 here: a room cap of 5 allows lvl 4 at most. Without a room, or with a cap
  // of 0, the result limits nothing.
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  Shared<RoomModel> room = fleet ? fleet->AssignedRoom.Value() : nullptr;
  return room && room->heroMaxLvl > 0 ? room->heroMaxLvl - 1 : INT_MAX;
}

// An account that has never seen the menu has no hero yet.
bool HasOwnData() {
  // The instance check has to stay first, since the rest goes through Inst().
  return TesselManager::HasInstanceCheck() && TesselManager::Inst()->User->Data.HasValue() &&
         std::ranges::any_of(TesselManager::Inst()->Inventory->Heroes, &InventoryHero::IsUnlocked);
}

}  // namespace

Ref<PlayerData> PlayerBackendData::Player() const {
  if (!m_Player) m_Player = GetObject()->Get<PlayerData>();
  return m_Player;
}

// PlayerData::SetPlayerID calls this when the record gets its first id. A linked server asks the
// backend even for the local player's own id.
void PlayerBackendData::Fetch() {
  if (!net::HostOnly()) return;
  const Text& id = Player()->PlayerID();
  if (id.IsEmpty()) return Log::Error("Player ID is not assigned.");
  if (GSTesselManager::IsLinked())
    AskBackend();
  else if (id == LocalPlayerInfo::PlayerID() && HasOwnData())
    TakeOwnData();
  else
    TakeDefaults();
}

void PlayerBackendData::TakeOwnData() {
  const TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
  TakeData(*TesselManager::Inst()->User->Data.Value, inventory.Heroes, inventory.Boosters);
}

// His record isn't ready until the answer has come.
void PlayerBackendData::AskBackend() {
  auto take = [this](const tessel::GameServerGetPlayerGameplayDataResponse& player) {
    // The object may have begun to end while the request was under way; its record must not be
    // touched then.
    if (IsEnding()) return;
    // An answer without user data or inventory is handled like an unknown player, so the record
    // can still become ready.
    if (!player.userData || !player.inventory) return TakeDefaults();
    InventoryContainer<InventoryHero> heroes{GD::IDs::HERO_IDS};
    InventoryContainer<InventoryBooster> boosters{GD::IDs::BOOSTER_IDS};
    heroes.UpdateValues(player.inventory->heroes);
    boosters.UpdateValues(player.inventory->boosters);
    TakeData(*player.userData, heroes, boosters);
  };
  auto doWithout = [this](const tessel::ErrorResponse& error) {
    if (IsEnding()) return;
    Log::Warning(Format("The backend tells nothing of {0}: {1}", Player()->PlayerID(), error));
    TakeDefaults();
  };
  GSTesselManager::Inst()->Client->Methods.GetPlayerGameplayData(Player()->PlayerID(), {this, take}, {this, doWithout});
}

void PlayerBackendData::TakeData(const UserDataModel& user, const InventoryContainer<InventoryHero>& heroes,
                                 const InventoryContainer<InventoryBooster>& boosters) {
  // SetDataManually lowers levels to the room's cap. Working on copies keeps that out of the
  // inventory passed in, which for the local account is the one the menu uses.
  auto own = List<Shared<InventoryHero>>::Empty();  // the match has its own
  for (const Shared<InventoryHero>& hero : heroes) own.Add(Shared<InventoryHero>::Make(*hero));
  SetDataManually(user.displayName, user.playerInfo ? user.playerInfo->keyTokens : 0,
                  boosters.Find(GD::Boosters::KEY_DOUBLER_BOOSTER)->count, own);
}

// Nobody here knows him: he plays the hero that he has chosen, at its first level.
void PlayerBackendData::TakeDefaults() {
  const List<Text>& ids = GD::IDs::HERO_IDS;
  // An unknown or empty choice falls back to the first id, so one hero gets level 0 in each case.
  // The others get -1, which the cap leaves unchanged.
  const Text& chosen = ids.Contains(Player()->HeroId()) ? Player()->HeroId() : ids.First();
  auto heroes = List<Shared<InventoryHero>>::Empty();
  for (const Text& id : ids) heroes.Add(Shared<InventoryHero>::Make(id))->lvl = id == chosen ? 0 : -1;
  SetDataManually(Player()->PlayerID(), 0, 0, heroes);
}

void PlayerBackendData::SetDataManually(const Text& playerName, int keyTokens, int keyBoosters,
                                        const List<Shared<InventoryHero>>& heroes) {
  Player()->SetPlayerName(playerName);
  // With an absent list the present heroes stay, and their levels aren't capped again. Expired
  // ones go before the cap and the trophy sum.
  if (!heroes.IsAbsent()) {
    Heroes.UpdateValue(heroes);
    Heroes.RemoveExpired();
    for (const Shared<InventoryHero>& hero : Heroes) hero->lvl = std::min(hero->lvl, HighestLevel());
  }
  KeyTokens = keyTokens;
  KeyBoosters = keyBoosters;
  // Counted anew on each call, so a repeated one doesn't add up: heroes with 120 and 30 trophies
  // give 150 both times.
  TotalTrophies = 0;
  for (const Shared<InventoryHero>& hero : Heroes) TotalTrophies += hero->trophy;
  // This must precede the two calls below: both return at once while it is false, and the record
  // would stay without hero values and never become ready from here.
  IsFetched = true;
  Player()->UpdateHeroProperties();
  Player()->CheckIfPlayerIsReady();
}

Shared<InventoryHero> PlayerBackendData::PlayableHero() const {
  Shared<InventoryHero> own = Heroes.Find(Player()->HeroId());
  if (own && own->IsUnlocked()) return own;
  // The order of the container decides which hero steps in for a locked or missing one.
  for (const Shared<InventoryHero>& hero : Heroes)
    if (hero->IsUnlocked()) return hero;
  return {};
}

Ref<NetworkCharacter> PlayerBackendData::CharacterPrefab() const {
  Shared<InventoryHero> hero = PlayableHero();
  return hero ? Prefabs::GetCharacter<NetworkCharacter>(hero->id) : nullptr;
}

}  // namespace game
