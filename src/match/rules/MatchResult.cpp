/*
 * Ends a match: it picks the winner, works out rewards, caps them by what players own and sends
 * the result to clients. FinishMatch drives this on the host, with GeneratePlayerReward for the
 * raw amounts and Limit for the caps. The message classes write and read their fields in one fixed
 * order. GameplayUtility answers who won, for the running match or from a received result.
 */
#include "match/rules/MatchResult.h"

#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "match/net/ClusterManager.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/Absentees.h"
#include "match/rules/ModeManagerBase.h"
#include "models/RoomModel.h"
#include "models/TitleSettings.h"
#include "net/Connection.h"
#include "net/NetworkIdentity.h"
#include "online/data/RewardMultiplier.h"
#include "online/data/Title.h"
#include "online/records/GameModeSettings.h"

namespace game {

// ---- Records

PlayerReward PlayerReward::Add(const List<GameplayReward>& rewards, int sign) const {
  // Works on a copy and adds up repeated types. With sign -1, entries of 10 and 5 coins turn 20
  // into 5. bonusKeys have no reward type here and stay as they are.
  PlayerReward sum = *this;
  for (const GameplayReward& reward : rewards) switch (reward.type) {
      case RewardType::Coins:
        sum.coins += sign * reward.amount;
        break;
      case RewardType::Gems:
        sum.gems += sign * reward.amount;
        break;
      case RewardType::Keys:
        sum.keys += sign * reward.amount;
        break;
      case RewardType::Trophies:
        sum.trophies += sign * reward.amount;
        break;
    }
  return sum;
}

// The sum keeps this side's playerId; the other's is dropped.
PlayerReward PlayerReward::Add(const PlayerReward& other) const {
  return {playerId,          coins + other.coins,         gems + other.gems,
          keys + other.keys, bonusKeys + other.bonusKeys, trophies + other.trophies};
}

void PlayerReward::Serialize(net::Writer& writer) const {
  writer.Write(playerId);
  // Deserialize reads the amounts in this same order, so a new field has to go into both lists at
  // the same place.
  for (int amount : {coins, gems, keys, bonusKeys, trophies}) writer.Write(amount);
}

PlayerReward PlayerReward::Deserialize(net::Reader& reader) {
  PlayerReward reward{reader.Read<Text>()};
  for (int* amount : {&reward.coins, &reward.gems, &reward.keys, &reward.bonusKeys, &reward.trophies})
    *amount = reader.Read<int>();
  return reward;
}

void MatchResultMessage::Serialize(net::Writer& writer) const {
  writer.Write(gameplayType);
  writer.Write(winnerId);
  mvpBonus.Serialize(writer);
  writer.Write(rewards.Count());
  for (const PlayerReward& reward : rewards) reward.Serialize(writer);
}

void MatchResultMessage::Deserialize(net::Reader& reader) {
  // Rewards are appended below, so a message that is read into twice would otherwise keep the old
  // ones.
  Reset();
  gameplayType = reader.Read<GameplayType>();
  winnerId = reader.Read<uint32_t>();
  mvpBonus = PlayerReward::Deserialize(reader);
  int count = reader.Read<int>();
  // A reward takes up at least one byte, so a count above the bytes that remain can't be true.
  // Checking first keeps a broken count from driving the loop.
  if (count < 0 || count > reader.Remaining()) throw FormatFault("The result has an impossible length");
  while (count-- > 0) rewards.Add(PlayerReward::Deserialize(reader));
}

// ---- The end of a match

Ref<PlayerData> ModeManagerBase::GetHighestScoredPlayer() {
  PlayerData* best = nullptr;
  // On equal scores the earlier record in Created stays best. Without records the result is null.
  for (PlayerData& record : *PlayerData::Created)
    if (!best || record.Score() > best->Score()) best = &record;
  return best;
}

Team* ModeManagerBase::GetHighestScoredTeam() {
  float score;
  return Teams::GetHighestScoredTeam(score);
}

namespace {

// The winner's team, or none when another one is as good.
uint32_t WinningTeam() {
  constexpr float kDraw = 0.1f;
  float score = 0;
  const Team* best = Teams::GetHighestScoredTeam(score);
  // With a best score of 10, a team at 9.95 makes it a draw, while one at 9.5 doesn't.
  for (const auto& [id, team] : *Teams::Dict)
    if (team.Get() != best && std::abs(team->GetTotalScore() - score) <= kDraw) return Team::UNSET;
  return Teams::GetID(best);
}

// Keys come out of the player's tokens, doubled ones out of his boosters; trophies don't fall below 0.
void Limit(PlayerReward& reward, PlayerReward& mvpBonus) {
  Ref<PlayerData> record = PlayerData::FindById(reward.playerId, true);
  if (!record) return;
  PlayerBackendData& profile = *record->Backend();
  auto take = [](int wanted, int& stock) {
    // Wanting 5 from a stock of 3 gives 3 and leaves 0. A negative wish gives 0 and leaves the
    // stock alone.
    int taken = std::max(0, std::min(wanted, stock));
    stock -= taken;
    return taken;
  };
  std::vector<PlayerReward*> parts{&reward};
  if (mvpBonus.playerId == reward.playerId) parts.push_back(&mvpBonus);
  // The reward draws before the bonus, from one shared stock. With 12 tokens, wishes of 10 and 5
  // keys become 10 and 2.
  for (PlayerReward* part : parts) part->keys = take(part->keys, profile.KeyTokens);
  // Needs the keys already cut by the loop above, since only keys really given can be doubled. For
  // 10 and 2 keys, 11 boosters give 10 and 1 bonus keys.
  for (PlayerReward* part : parts) part->bonusKeys = take(part->keys, profile.KeyBoosters);
  // Somebody with 5 trophies who would lose 8 loses 5.
  reward.trophies = std::max(reward.trophies, -record->Trophies());
}

// Whoever is still on his way in would see an empty result. He is told that the match is over.
std::vector<Ref<net::Connection>> WhoHasJoined() {
  std::vector<Ref<net::Connection>> clients;
  for (NetworkPlayer& player : *NetworkPlayer::Spawned)
    if (!player.PlayerID().IsEmpty()) clients.push_back(player.Identity()->connectionToClient);
  return clients;
}

}  // namespace

void ModeManagerBase::FinishMatch() {
  if (!net::HostOnly()) return;
  if (MatchStatus() != game::MatchStatus::Active)
    return net::Log::Error("Match Status should be Active in order to Finish the match!");
  // Set before the rewards are worked out, so that a further call stops at the check above.
  SetStatus(game::MatchStatus::Finished);

  MatchResultMessage result;
  result.gameplayType = Settings()->gameplayType;
  Ref<PlayerData> best = GetHighestScoredPlayer();
  bool isTeam = result.gameplayType == GameplayType::Team;
  // winnerId holds a team's id in team mode and otherwise the NetId of the best player.
  if (best) result.winnerId = isTeam ? WinningTeam() : best->NetId();
  auto grade = [&](const PlayerData& record) {
    // Asked before IsWinner, which compares team ids and would make losers of both sides when no
    // team has won.
    if (isTeam && result.IsDraw()) return RewardGrade::Draw;
    return GameplayUtility::IsWinner(result, record) ? RewardGrade::Winner : RewardGrade::Loser;
  };
  if (best) result.mvpBonus = GeneratePlayerReward(best.Get(), true, grade(*best));
  for (PlayerData& record : *PlayerData::Created)
    result.rewards.Add(GeneratePlayerReward(&record, false, grade(record)));
  // Runs once for each player, after the bonus exists, because a player's reward and bonus share
  // his tokens and boosters.
  for (PlayerReward& reward : result.rewards) Limit(reward, result.mvpBonus);

  MatchResultMessage modified = result;
  // The modifiers work on a copy, which replaces the result only if Guard reports success.
  // Otherwise the limited result goes out as it was.
  if (Guard("the modifier of the result", [&] { (*MatchResultModifiers)(&modified); })) result = modified;
  m_Absentees->Keep(result);
  // After the scores and the status, which belong to it.
  TaskMaster::AddFrameDelayed([result, clients = WhoHasJoined()] {
    for (const Ref<net::Connection>& client : clients)
      if (client) MatchResultChannel::ServerSend(result, *client);
  });
}

PlayerReward ModeManagerBase::GeneratePlayerReward(PlayerData* record, bool isMVPBonus, RewardGrade grade) {
  Ref<ClusterManager> fleet = ClusterManager::Inst();
  // An assigned room makes the match friendly, and its rewards come from a collection of their
  // own.
  bool isFriendly = fleet && fleet->AssignedRoom.Value();
  const GameplayRewardCollection& all = isFriendly ? Settings()->friendlyRewards : Settings()->rewards;
  PlayerReward reward = PlayerReward{record->PlayerID()}.Add(isMVPBonus                     ? all.mvpBonus
                                                             : grade == RewardGrade::Winner ? all.winnerReward
                                                             : grade == RewardGrade::Draw   ? all.drawReward
                                                                                            : all.loserReward);
  if (!all.useTrophyMultipliers) return reward;
  // The first band whose range holds the player's trophies applies. Outside of all bands the plain
  // trophy reward stays.
  auto band = Title::Settings->Progress.Value->trophyMultipliers.Find(
      [&](const TrophyBasedRewardMultiplier& band) { return band.targetTrophies.InRange(record->Trophies()); });
  if (band)
    reward.trophies = int(Tools::Round(Extensions::Multiply(*band, grade, record->Trophies(), float(reward.trophies))));
  return reward;
}

namespace GameplayUtility {

int GetWinnerID(ModeManagerBase& manager) {
  if (manager.Settings()->gameplayType == GameplayType::Team) return Teams::GetID(manager.GetHighestScoredTeam());
  Ref<PlayerData> best = manager.GetHighestScoredPlayer();
  // Without a best player this is -1, while GetLocalID falls back on -2, so two missing ids never
  // look like a local win.
  return best ? int(best->NetId()) : -1;
}

int GetLocalID(ModeManagerBase& manager) {
  if (manager.Settings()->gameplayType == GameplayType::Team) return Teams::LocalTeam();
  for (PlayerData& record : *PlayerData::Created)
    if (record.IsControlledLocally()) return int(record.NetId());
  return -2;
}

Ref<PlayerData> FindLocalRecord(const MatchResultMessage& result) {
  for (const PlayerReward& reward : result.rewards)
    if (Ref<PlayerData> record = PlayerData::FindById(reward.playerId, true); record && record->IsControlledLocally())
      return record;
  // Null where no rewarded player is controlled on this machine.
  return nullptr;
}

bool IsWinner(const MatchResultMessage& result, const PlayerData& record) {
  if (result.gameplayType == GameplayType::Team) return result.winnerId == record.TeamID();
  // Any type other than Team and Solo has no winner here.
  return result.gameplayType == GameplayType::Solo && result.winnerId == record.NetId();
}

}  // namespace GameplayUtility

}  // namespace game
