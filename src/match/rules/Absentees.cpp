/*
 * Decides which assigned players a match still waits for, and sees that they get its result.
 * During play the time since a player left counts; afterwards it is whether his delivery has
 * arrived. Keep opens the deliveries, Update closes them once a later message is heard, and
 * HandResultTo opens one again for a player who returns.
 */
#include "match/rules/Absentees.h"

#include "engine/world/Clock.h"
#include "foundation/time/TaskMaster.h"
#include "match/net/ClusterManager.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "net/Connection.h"
#include "net/NetworkIdentity.h"

namespace game {
namespace {

constexpr double kLongestAbsence = 30;  // s, after which a match doesn't go on for him alone
constexpr double kOnItsWay = 0.5;       // s; who is heard after that has received what was sent before
constexpr int kFramesToKnowHim = 2;     // until his client knows which record is his

List<Text> Expected() {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  return fleet ? fleet->AssignedUsers.Value() : List<Text>();
}

Ref<net::Connection> ConnectionOf(const PlayerData& record) {
  Ref<NetworkPlayer> player = record.NetPlayer();
  return player ? player->Identity()->connectionToClient : nullptr;
}

}  // namespace

bool Absentees::Includes(const Text& playerId) const {
  Ref<PlayerData> record = PlayerData::FindById(playerId);
  if (!record || record->hasLeft || !Expected().Contains(playerId)) return false;
  // Someone who left at 100 is awaited until just before 130.
  if (m_Match.MatchStatus() == MatchStatus::Active)  // he counts from the first moment on
    return record->Connected() || Clock::Now() - record->leftAt < kLongestAbsence;
  // Without a delivery nobody is awaited, so before Keep has run this is false.
  const Delivery* delivery = m_Deliveries.Find(playerId);
  return delivery && !delivery->hasArrived;
}

bool Absentees::IsAnybody() const {
  return Expected().Find([this](const Text& id) { return Includes(id); }) != nullptr;
}

void Absentees::Keep(const MatchResultMessage& result) {
  m_Result = result;
  for (const PlayerReward& reward : result.rewards) m_Deliveries.Set(reward.playerId, {Clock::Now()});
}

void Absentees::Update() {
  for (auto& [playerId, delivery] : m_Deliveries) {
    Ref<PlayerData> record = PlayerData::FindById(playerId);
    Ref<net::Connection> connection = record ? ConnectionOf(*record) : nullptr;
    // A result sent at 100 counts as received only if the line was heard after 100.5.
    if (connection && connection->lastMessageTime > delivery.since + kOnItsWay) delivery.hasArrived = true;
  }
}

bool Absentees::HandResultTo(NetworkPlayer& player) {
  if (!Includes(player.PlayerID())) return false;
  // Restarts the wait, so that the result must be confirmed again over the new line.
  m_Deliveries.Set(player.PlayerID(), {Clock::Now()});
  // Holds its own copies, since it runs two frames later, when m_Result may have changed.
  auto send = [result = m_Result, connection = player.Identity()->connectionToClient] {
    if (connection) MatchResultChannel::ServerSend(result, *connection);
  };
  TaskMaster::AddFrameDelayed(send, kFramesToKnowHim);
  return true;
}

}  // namespace game
