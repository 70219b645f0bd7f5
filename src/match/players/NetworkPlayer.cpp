/*
 * Takes a connected client into the match and ties its connection to a record that can outlive it.
 * The owner's machine sends its ids and choices when its player object starts; the host tests them
 * in AssignPlayerData, sets the player id and has the record spawned. From then on object and
 * record find each other by that id. The record is told when the object begins and ends, and
 * CutOff leaves it standing, while ServerKickOut destroys it first.
 */
#include "match/players/NetworkPlayer.h"

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "foundation/time/OnceAMinute.h"
#include "match/net/Hook.h"
#include "match/players/GSTesselManager.h"
#include "match/players/IMatch.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "net/Connection.h"
#include "net/NetworkIdentity.h"
#include "online/LocalPlayerInfo.h"
#include "online/records/GameModeSettings.h"
#include "services/Fleet.h"

namespace game {

REGISTER(NetworkPlayer);

namespace {

constexpr int kLongestId = 128;     // bytes
constexpr int kLongestList = 4096;  // of JSON

// Mostly it is himself: he is back before his old connection counts as lost, and tries again until then.
void LogDouble(int oldId, int newId, const Text& playerID) {
  // One limiter per world, shared by the players in it: a client that keeps trying would otherwise
  // fill the log.
  static PerWorld<OnceAMinute> s_Line;
  if (!s_Line->IsDue()) return;
  net::Log::Error(Format("Kicking player, because unique ID is not provided. Connection Ids : {0} {1} playerID {2}",
                         oldId, newId, playerID));
}

int ConnectionIdOf(const NetworkPlayer& player) {
  Ref<net::Connection> connection = player.Identity()->connectionToClient;
  return connection ? connection->connectionId : -1;
}

// A server that was chosen for a match takes in those only for whom it is, and nobody is a bot.
bool IsExpected(const Text& playerID, const Text& ticketId) {
  // Ignored records are searched too, so a bot's id is refused even while its record doesn't
  // count.
  Ref<PlayerData> record = PlayerData::FindById(playerID, true);
  if (record && record->Backend()->IsAI()) return false;
  const services::Fleet& fleet = services::Fleet::Inst();
  if (fleet.GetState() != services::Fleet::State::Allocated) return !GSTesselManager::IsLinked();
  const services::FleetAllocation& match = fleet.Allocation();
  if (!match.users.Contains(playerID)) return false;
  // A pass for this id decides alone, and the tickets are then not looked at. Without one, an
  // empty ticket list lets in whoever is among the users.
  if (const Text* pass = match.passes.Find(playerID)) return ticketId == *pass;
  return match.tickets.IsEmpty() || match.tickets.Contains(ticketId);
}

// Of the ids that a client sent, those that exist, each once.
List<Text> KnownIds(const Text& json, const List<Text>& known) {
  Set<Text> sent;
  // The size is tested before parsing, so a huge text costs no work. A list that is too long or
  // unreadable leaves the set empty, and the player still joins, just without these choices.
  if (json.Size() > kLongestList)
    net::Log::Warning("A player's list is too long.");
  else if (!json.IsEmpty())
    try {
      sent = FromJson<Set<Text>>(json);
    } catch (const FormatFault&) { net::Log::Warning("A player's list can't be read."); }
  auto ids = List<Text>::Empty();
  for (const Text& id : sent)
    if (known.Contains(id)) ids.Add(id);
  return ids;
}

}  // namespace

bool NetworkPlayer::IsAnybodyThere() {
  return Tools::Exists(*Spawned,
                       [](const NetworkPlayer& player) { return !player.IsEnding() && !player.PlayerID().IsEmpty(); });
}

// ---- Joining

void NetworkPlayer::OnStartLocalPlayer() {
  *Local = this;
  // This is only logged. The command goes out all the same, and the host answers an empty id by
  // cutting the connection.
  if (LocalPlayerInfo::PlayerID().Trim().IsEmpty()) net::Log::Error("LocalPlayerInfo.PlayerID is Empty!");
  OnLocal.Raise();
  CmdAssignPlayerData(LocalPlayerInfo::PlayerID(), *LocalPlayerInfo::TicketID,
                      LocalPlayerInfo::GetSelectedCharacter(""), ToJson(LocalPlayerInfo::SelectedSkins()),
                      ToJson(LocalPlayerInfo::SelectedRagdollActions()));
}

void NetworkPlayer::AssignPlayerData(const Text& playerID, const Text& ticketId, const Text& heroId,
                                     const Text& selectedSkinsJson, const Text& selectedRagdollActionsJson) {
  if (playerID.Trim().IsEmpty()) {
    net::Log::Error("Connected PlayerID is Empty!");
    return CutOff();
  }
  // An id of 128 bytes still passes, one of 129 doesn't. The lengths come first, so that no lookup
  // is made with an oversized text.
  if (playerID.Size() > kLongestId || ticketId.Size() > kLongestId || !IsExpected(playerID, ticketId)) {
    net::Log::Warning("Somebody who is not expected was kicked.");
    return CutOff();
  }
  // An object gets its id once. A second command on the same connection would otherwise spawn a
  // record for another id, so it ends the connection; both ids in the log line are then the same.
  if (!m_PlayerID->IsEmpty()) {
    LogDouble(ConnectionIdOf(*this), ConnectionIdOf(*this), playerID);
    return CutOff();
  }
  // This object can't meet itself here: its own id is still empty, and the one sent isn't. Ending
  // objects are passed over, as their connection no longer holds the id.
  for (NetworkPlayer& other : *Spawned)
    if (!other.IsEnding() && other.m_PlayerID.Get() == playerID && !TakePlaceOf(other, playerID)) return CutOff();
  IMatch& match = **IMatch::Current;
  // If this returns true, joining stops before an id is set, and the connection is kept.
  if (match.EndFinishedMatch()) return;
  m_PlayerID = playerID;
  // All peers hear of his ticket.
  match.SpawnPlayerData(
      this, services::FleetAllocation::WithoutSecret(ticketId), GD::IDs::HERO_IDS.Contains(heroId) ? heroId : "",
      KnownIds(selectedSkinsJson, GD::IDs::SKIN_IDS()), KnownIds(selectedRagdollActionsJson, GD::RagdollActions::ALL));
}

// After a while without a word from him it is the same player, who lost his connection.
bool NetworkPlayer::TakePlaceOf(NetworkPlayer& former, const Text& playerID) {
  Ref<net::Connection> old = former.Identity()->connectionToClient;
  int oldId = ConnectionIdOf(former), ownId = ConnectionIdOf(*this);
  // A former object without a connection gives way at once. Otherwise the silence must be longer
  // than the limit; at exactly the limit the newcomer is still refused.
  if (old && Clock::Now() - old->lastMessageTime <= net::Connection::kLongSilence) {
    LogDouble(oldId, ownId, playerID);
    return false;
  }
  Log::Info(Format("Player reconnected with a new connection: {0}=>{1}, playerID {2}", oldId, ownId, playerID));
  // The reason matters: OnDestroying sets hasLeft only for Left, so a player replaced here doesn't
  // count as one who went by choice.
  if (old) old->Disconnect(net::EndReason::Lost);
  return true;
}

void NetworkPlayer::ServerKickOut(net::EndReason reason) {
  if (!net::HostOnly()) return;
  // The record goes before the connection, so that OnDestroying doesn't find it and mark it as
  // merely disconnected.
  if (Ref<PlayerData> record = Data()) record->NetworkDestroy();
  CutOff(reason);
}

// His record stays, with a hero who may be about to lose. Else he could come back with a fresh one.
void NetworkPlayer::CutOff(net::EndReason reason) {
  if (Ref<net::Connection> connection = Identity()->connectionToClient) connection->Disconnect(reason);
}

// ---- Life

void NetworkPlayer::OnFirstFrame() {
  if (Ref<PlayerData> record = Data()) record->SetConnected(true);
}

void NetworkPlayer::OnDestroying() {
  NetworkObject::OnDestroying();
  Ref<PlayerData> record = Data();
  // NetPlayer passes over ending objects, so a hit here is the newer one. Marking the record as
  // disconnected now would undo what that one has reported.
  if (record && !record->HasNetPlayer()) {  // else he is back already
    Ref<net::Connection> connection = Identity()->connectionToClient;
    // Set before SetConnected, whose event listeners may read it.
    record->hasLeft = connection && connection->endReason == net::EndReason::Left;
    record->SetConnected(false);
  }
  if (*Local == this) *Local = nullptr;
}

// ---- Its record

void NetworkPlayer::SetPlayerID(const Text& id) {
  if (Hook::AssignError() || id == m_PlayerID.Get()) return;
  m_PlayerID = id;
  ModeEventsBase::RaiseOnPlayerIdAssigned(this);
}

void NetworkPlayer::OnPlayerIdSync(const Text& id) {
  Hook::Apply([&] { SetPlayerID(id); });
}

Ref<PlayerData> NetworkPlayer::Data() const {
  // The cached record is dropped when it is being destroyed or its id no longer matches, for
  // instance after this object got its id. With an empty id the search finds nothing.
  if (!m_Data || m_Data->IsBeingDestroyed() || m_Data->PlayerID() != m_PlayerID.Get())
    m_Data = PlayerData::FindById(m_PlayerID, true);
  return m_Data;
}

// ---- In the match

void NetworkPlayer::ChatSay(uint16_t id) {
  Ref<PlayerData> record = Data();
  Ref<NetworkCharacter> character = record ? record->Character() : nullptr;
  Shared<GameModeSettings> settings = *IMatch::Current ? (*IMatch::Current)->ModeSettings() : nullptr;
  // A message that comes too early is dropped and doesn't prolong the wait. With an interval of 3,
  // one said at game time 10 allows the next from 13; a try at 12 leaves that as it is.
  if (!character || !settings || Clock::Now() < m_NextChatTime) return;
  m_NextChatTime = Clock::Now() + settings->minIntervalBetweenChatMessage;
  character->RpcChatSay(id);
}

void NetworkPlayer::ResetClientInput() {
  if (OnResetClientInput->HasListeners())
    OnResetClientInput->RaiseGuarded();
  else
    Log::Error("Client does not have a UI Controller");
}

}  // namespace game
