/*
 * Keeps a participant's place in the match, apart from the connection and the hero, which can come
 * and go. Those are looked up by player id and controller id and cached, with the cache tested on
 * each use. Spawned holds the ignored records too, Created leaves them out, and the setters keep
 * Created and the teams in step. Player id, team, score and the ignored flag pass through the same
 * setters when they arrive from the host. A record becomes ready once, when its ids, controller
 * and backend data are there.
 */
#include "match/players/PlayerData.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/ServerInputManager.h"
#include "match/players/Teams.h"

namespace game {

REGISTER(PlayerData);

namespace {

template <class Test>
Ref<PlayerData> FindRecord(bool includeIgnored, Test test) {
  for (PlayerData& record : includeIgnored ? *PlayerData::Spawned : *PlayerData::Created)
    if (test(record)) return &record;
  return {};
}

}  // namespace

Ref<PlayerData> PlayerData::FindById(const Text& playerID, bool includeIgnored) {
  // Records without an id yet have an empty one, too; without this line the first of them would
  // match. The same holds for controller 0 below.
  if (playerID.IsEmpty()) return {};
  return FindRecord(includeIgnored, [&](const PlayerData& record) { return record.m_playerID.Get() == playerID; });
}

Ref<PlayerData> PlayerData::FindByController(uint8_t controllerId, bool includeIgnored) {
  if (controllerId == 0) return {};
  return FindRecord(includeIgnored, [&](const PlayerData& record) { return record.m_controllerID == controllerId; });
}

// ---- Life

void PlayerData::Initialize() {
  // Initialize may meet a record that SetIsIgnored has already entered, hence the test against a
  // second entry.
  if (m_isIgnored)
    Created->Remove(this);
  else if (!Created->Contains(this))
    Created->Add(this);
  NetworkObject::Initialize();
}

void PlayerData::OnInitialized() {
  if (net::NetworkServer::IsActive()) {
    if (!ServerInputManager::IsControllerAssigned(this)) ServerInputManager::AssignController(this);
    m_teamID = 0;
  }
  ModeEventsBase::OnPlayerIdAssigned->Add(this, &PlayerData::OnPlayerIdAssigned);
}

void PlayerData::OnFirstFrame() {
  m_HasBegun = true;
  ModeEventsBase::RaiseOnPlayerCreated(this);
  AttackMultipliers.OnValueChanged.Add(this, &PlayerData::UpdateAttackValue);
  // The listener hears of changes only, so the first value is worked out by hand.
  UpdateAttackValue(AttackMultipliers.Value());
}

// It doesn't count any more, be it for a match that begins in this very frame.
void PlayerData::NetworkDestroy() {
  // Leaving the lists now, and not when the object finally ends, keeps the record out of searches
  // and teams in the meantime. OnDestroying does both again, for an end that didn't come through
  // here.
  Created->Remove(this);
  Teams::Remove(m_teamID, this);
  // The hero is found through the controller id, so this has to happen while the record still has
  // it.
  if (Ref<NetworkCharacter> character = Character()) character->NetworkDestroy();
  NetworkObject::NetworkDestroy();
}

void PlayerData::OnDestroying() {
  Created->Remove(this);
  NetworkObject::OnDestroying();
  if (ServerInputManager::IsControllerAssigned(this)) {
    // Copied first, so that both calls get the same number whatever the first one does to the
    // record.
    uint8_t controller = m_controllerID;
    ServerInputManager::UnassignController(controller);
    ServerInputManager::RemoveController(controller);
  }
  Teams::Remove(m_teamID, this);
  ModeEventsBase::RaiseOnPlayerDestroy(this);
}

// ---- Replicated values

void PlayerData::SetIsIgnored(bool value) {
  if (Hook::AssignError() || value == m_isIgnored) return;
  m_isIgnored = value;
  if (value)
    Created->Remove(this);
  else if (!Created->Contains(this))
    Created->Add(this);
}

void PlayerData::SetPlayerID(const Text& id) {
  if (Hook::AssignError()) return;
  // Read before the assignment. Only the step from empty to an id starts the fetch; a later change
  // of id doesn't fetch again.
  bool isFirst = m_playerID->IsEmpty();
  m_playerID = id;
  if (isFirst && net::NetworkServer::IsActive()) Backend()->Fetch();
}

void PlayerData::SetHeroId(const Text& id) {
  // The test for the same id also ends the mutual calls with UpdateHeroProperties.
  if (Hook::AssignError() || id == m_heroId.Get()) return;
  m_heroId = id;
  UpdateHeroProperties();
  CheckIfPlayerIsReady();
}

void PlayerData::SetTicketID(const Text& id) {
  if (Hook::AssignError()) return;
  bool isFirst = m_ticketID->IsEmpty();
  m_ticketID = id;
  if (isFirst) CheckIfPlayerIsReady();
}

void PlayerData::SetTeamID(uint8_t id) {
  if (Hook::AssignError()) return;
  bool isOther = id != m_teamID;
  // The old team must be left while m_teamID still names it. From 1 to 2 the record leaves 1,
  // enters 2 and raises the event; from 2 to 0 it leaves 2 and enters none. Setting the same team
  // again raises nothing.
  if (isOther) Teams::Remove(m_teamID, this);
  m_teamID = id;
  if (id != 0) Teams::Add(id, this);
  if (isOther) ModeEventsBase::RaiseOnPlayerTeamChanged(this, id);
}

void PlayerData::SetScore(float score) {
  if (Hook::AssignError()) return;
  float oldScore = m_score;
  m_score = score;
  ModeEventsBase::RaiseOnPlayerScoreChange(this, score, oldScore);
}

void PlayerData::SetAttack(uint16_t value) {
  if (Hook::AssignError()) return;
  m_attack = value;
  UpdateAttackValue(AttackMultipliers.Value());
}

void PlayerData::OnIsIgnoredChange(bool value) {
  Hook::Apply([&] { SetIsIgnored(value); });
}
void PlayerData::OnPlayerIdChange(const Text& value) {
  Hook::Apply([&] { SetPlayerID(value); });
}
void PlayerData::OnTeamIdChange(uint8_t value) {
  Hook::Apply([&] { SetTeamID(value); });
}
void PlayerData::OnScoreChange(float value) {
  // SetScore then reads the new value as the old one as well. A peer that joins at a score of 5
  // raises a change from 5 to 5, not a gain of 5.
  if (!m_HasBegun) m_score = value;  // he hasn't won it just now
  Hook::Apply([&] { SetScore(value); });
}

// Nobody has won these points anew, and the side has them all the time.
void PlayerData::TakePlaceOf(PlayerData& former) {
  // The team is read before the former record is destroyed. The score goes straight into the
  // field, so no score event is raised, and the former record has left the team before this one
  // enters.
  const uint8_t team = former.m_teamID;
  m_score = former.m_score;
  former.NetworkDestroy();
  SetTeamID(team);
}

// ---- Who belongs to it

void PlayerData::SetConnected(bool value) {
  // Listeners hear of real changes only. By the time the event is raised, hasLeft or leftAt is
  // already up to date.
  if (value == m_Connected) return;
  m_Connected = value;
  if (value)
    hasLeft = false;
  else
    leftAt = Clock::Now();
  ModeEventsBase::RaiseOnPlayerConnectionChange(this, value);
}

Ref<NetworkPlayer> PlayerData::NetPlayer() const {
  // Of a player who came back the former object may still be there.
  auto isOwn = [&](const NetworkPlayer& player) { return !player.IsEnding() && player.PlayerID() == m_playerID.Get(); };
  if (m_playerID->IsEmpty()) return {};
  // The cached object is tested each time, as it may be ending or belong to another id by now. It
  // is cleared before the search, so a failed one leaves nothing stale.
  if (m_NetPlayer && isOwn(*m_NetPlayer)) return m_NetPlayer;
  m_NetPlayer = nullptr;
  for (NetworkPlayer& player : *NetworkPlayer::Spawned)
    if (isOwn(player)) return m_NetPlayer = &player;
  return {};
}

Ref<NetworkCharacter> PlayerData::Character() const {
  auto isOwn = [&](const NetworkCharacter& character) {
    return !character.IsBeingDestroyed() && character.ControllerID() == m_controllerID;
  };
  if (m_controllerID == 0) return {};
  if (m_Character && isOwn(*m_Character)) return m_Character;
  m_Character = nullptr;
  for (NetworkCharacter& character : *NetworkCharacter::Spawned)
    if (isOwn(character)) return m_Character = &character;
  return {};
}

Ref<PlayerBackendData> PlayerData::Backend() const {
  if (!m_Backend) m_Backend = GetObject()->Get<PlayerBackendData>();
  return m_Backend;
}

bool PlayerData::IsControlledLocally() const {
  Ref<NetworkPlayer> player = NetPlayer();
  return player && player->IsControlledLocally();
}

void PlayerData::OnPlayerIdAssigned(NetworkPlayer* player) {
  // The event comes for each player who gets an id, so the others are sorted out here.
  if (player->PlayerID() != m_playerID.Get()) return;
  m_NetPlayer = player;
  ModeEventsBase::RaiseOnPlayerTeamChanged(this, m_teamID);  // now it is known whether it is the local player's team
}

// ---- Readiness

void PlayerData::CheckIfPlayerIsReady() {
  // Hero id, ticket and backend data can come in any order; each of them calls this, and the last
  // one opens the gate. An empty hero id or ticket is enough here, an absent one isn't.
  if (m_isReady || m_playerID->IsEmpty() || m_heroId->IsAbsent() || m_ticketID->IsAbsent()) return;
  if (!Backend()->IsFetched || m_controllerID == 0) return;
  SetIsReady(true);
  ModeEventsBase::RaiseOnPlayerReady(this);
}

void PlayerData::UpdateHeroProperties() {
  if (!net::HostOnly() || !Backend()->IsFetched) return;
  Shared<InventoryHero> hero = Backend()->PlayableHero();
  if (!hero)
    return Log::Error("Player does not have a single Hero Unlocked. PlayerID:" + m_playerID.Get() +
                      " HeroId:" + m_heroId.Get());
  // If the chosen hero is locked and "b" is the first unlocked one, SetHeroId("b") calls this
  // method again. PlayableHero then returns "b", the ids agree, and the values below are taken
  // once. A known but locked hero is replaced without a warning.
  if (hero->id != m_heroId.Get()) {
    if (!m_heroId->IsEmpty() && !GD::IDs::HERO_IDS.Contains(m_heroId.Get()))
      Log::Warning(Format("GD::IDs::HERO_IDS has no {0}: {1} comes instead.", m_heroId.Get(), hero->id));
    return SetHeroId(hero->id);  // and again with this one
  }
  m_hitpoints = uint16_t(SharedCatalog::GetHitpoints(*hero));
  // Through the setter, so that the multipliers are applied to the new base value.
  SetAttack(uint16_t(SharedCatalog::GetDamage(*hero)));
  m_Level = uint8_t(hero->lvl);
  m_Trophies = hero->trophy;
  if (Shared<HeroProperties> properties = hero->Properties()) HeroConfig = properties->customData->config;
}

}  // namespace game
