#pragma once

#include "match/net/CommunicationChannel.h"
#include "online/records/MatchTypes.h"

namespace game {

class ModeManagerBase;
class PlayerData;
struct GameplayReward;

// What a match gives one player, or takes from him.
struct PlayerReward {
  Text playerId;
  int coins = 0, gems = 0, keys = 0, bonusKeys = 0, trophies = 0;

  PlayerReward Add(const List<GameplayReward>& rewards) const { return Add(rewards, 1); }
  PlayerReward Remove(const List<GameplayReward>& rewards) const { return Add(rewards, -1); }
  PlayerReward Add(const PlayerReward& other) const;
  bool HasValue() const { return coins > 0 || gems > 0 || keys > 0 || bonusKeys > 0 || trophies > 0; }

  void Serialize(net::Writer& writer) const;
  static PlayerReward Deserialize(net::Reader& reader);
  bool operator==(const PlayerReward&) const = default;

 private:
  PlayerReward Add(const List<GameplayReward>& rewards, int sign) const;
};

// How the match ended, for all clients.
struct MatchResultMessage : net::Message {
  NET_MESSAGE("Match.MatchResultMessage")
  GameplayType gameplayType = GameplayType::Team;
  uint32_t winnerId = 0;  // the team's id, or the network id of the winner's record; 0 is a draw
  PlayerReward mvpBonus;  // on top, for the best player
  List<PlayerReward> rewards = List<PlayerReward>::Empty();

  bool IsDraw() const { return winnerId == 0; }
  const PlayerReward* RewardOf(const Text& playerId) const {
    return rewards.Find([&](const PlayerReward& reward) { return reward.playerId == playerId; });
  }

  void Serialize(net::Writer& writer) const override;
  void Deserialize(net::Reader& reader) override;
  void Reset() override { *this = {}; }
};

using MatchResultChannel = CommunicationChannel<MatchResultMessage>;

namespace GameplayUtility {

int GetWinnerID(ModeManagerBase& manager);                          // as the scores are now; -1: nobody plays
int GetLocalID(ModeManagerBase& manager);                           // of the same kind; -2: nobody plays here
Ref<PlayerData> FindLocalRecord(const MatchResultMessage& result);  // among those who are rewarded
bool IsWinner(const MatchResultMessage& result, const PlayerData& record);

}  // namespace GameplayUtility

}  // namespace game
