/*
 * Checks how a finished match is turned into a result: its form on the wire, the winner, the best
 * player's bonus and the reward of each player. The tests start a mode on the host, add players
 * with chosen scores and belongings, and call Finish, which ends the match and catches the message
 * in a modifier. Rules gives access to the settings, which may be changed between two calls.
 * Everything that touches the match runs inside host.In.
 */
#include "match/rules/MatchResult.h"

#include "online/data/Title.h"
#include "support/match/RoofMatch.h"
#include "support/net/Hex.h"

namespace game {
namespace {

struct MatchResultTest : RoofMatch {
  Peer& host = Host("");

  static PlayerData& Add(const Text& id, uint8_t team, float score, int trophies = 0, int keyTokens = 0,
                         int keyBoosters = 0) {
    PlayerData* record = Clone(Resources::Load<PlayerData>("Prefabs/Match/PlayerData"));
    record->SetPlayerID(id);
    net::NetworkServer::Spawn(record->GetObject());
    record->SetTeamID(team);
    record->SetTrophies(trophies);
    record->SetScore(score);
    record->Backend()->KeyTokens = keyTokens;
    record->Backend()->KeyBoosters = keyBoosters;
    return *record;
  }
  // As the modifier, the last one to see it, gets it.
  static MatchResultMessage Finish() {
    // FinishMatch refuses a match that is not active, so the status is set each time. That also
    // lets one test finish several times with changed scores.
    MatchResultMessage result;
    *ModeManagerBase::MatchResultModifiers = [&](MatchResultMessage* message) { result = *message; };
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);
    ModeManagerBase::Inst()->FinishMatch();
    *ModeManagerBase::MatchResultModifiers = nullptr;
    return result;
  }
  static GameModeSettings& Rules() { return *ModeManagerBase::Inst()->Settings(); }
};

TEST_F(MatchResultTest, HasItsForm) {
  net::Writer writer;
  MatchResultMessage result;
  result.gameplayType = GameplayType::Solo;
  result.winnerId = 300;
  result.mvpBonus.coins = -1;
  result.Serialize(writer);
  EXPECT_EQ(Hex(writer.Bytes()), "01 F1 3C 00 01 00 00 00 00 00");
  // A reward with all its fields, one of them negative, and one with nothing but an id, so that
  // the defaults make the journey too.
  result.rewards = {{"ann", 1, 2, 3, 4, -5}, {"bob"}};
  writer.Clear();
  result.Serialize(writer);
  MatchResultMessage copy;
  net::Reader reader(writer.Bytes());
  copy.Deserialize(reader);
  EXPECT_EQ(copy.winnerId, 300);
  EXPECT_EQ(copy.mvpBonus, result.mvpBonus);
  EXPECT_EQ(copy.rewards, result.rewards);

  for (int count : {-1, 1 << 30}) {
    writer.Clear();
    MatchResultMessage().Serialize(writer);
    // Without rewards the message ends with their count in one byte. It is replaced by a negative
    // and by a huge count, and reading must throw rather than try to make room for that many.
    writer.SetLength(writer.Length() - 1);
    writer.Write(count);
    net::Reader broken(writer.Bytes());
    EXPECT_THROW(copy.Deserialize(broken), FormatFault) << count;
  }
}

TEST_F(MatchResultTest, TeamsWinOrDraw) {
  host.In([] {
    GameplayManager::Inst()->StartDefaultMode();
    // Blue has 6 + 4 = 10 points. Against 9.95 that is still a draw, against 9.8 a win. A draw
    // brings 20 coins, a win 30 and a defeat 12.
    PlayerData& ann = Add("ann", 1, 6);
    PlayerData& bob = Add("bob", 1, 4);
    PlayerData& cid = Add("cid", 2, 9.95f);
    MatchResultMessage draw = Finish();
    EXPECT_TRUE(draw.IsDraw());
    EXPECT_EQ(draw.mvpBonus.playerId, "cid");
    EXPECT_EQ(draw.RewardOf("bob")->coins, 20);
    EXPECT_FALSE(GameplayUtility::IsWinner(draw, ann));

    cid.SetScore(9.8f);
    MatchResultMessage result = Finish();
    EXPECT_EQ(result.winnerId, Team::BLUE);
    EXPECT_EQ(result.mvpBonus.playerId, "cid") << "the best one may have lost";
    EXPECT_EQ(result.RewardOf("bob")->coins, 30);
    EXPECT_EQ(result.RewardOf("cid")->coins, 12);
    EXPECT_TRUE(GameplayUtility::IsWinner(result, bob));

    // In solo mode the winner is named by his net id and no longer by his team. Ann and cid both
    // have 9.8, and ann was added first.
    Rules().gameplayType = GameplayType::Solo;
    ann.SetScore(9.8f);
    EXPECT_EQ(Finish().winnerId, ann.NetId()) << "the first of equals";
    EXPECT_EQ(GameplayUtility::GetWinnerID(*ModeManagerBase::Inst()), int(ann.NetId()));
    EXPECT_EQ(GameplayUtility::GetLocalID(*ModeManagerBase::Inst()), -2);
  });
}

TEST_F(MatchResultTest, NobodyGetsMoreThanHeCan) {
  host.In([] {
    GameplayManager::Inst()->StartDefaultMode();
    Rules().rewards.winnerReward = {{RewardType::Keys, 3}, {RewardType::Gems, 1}};
    Rules().rewards.loserReward = {{RewardType::Keys, 3}, {RewardType::Trophies, -12}};
    Rules().rewards.mvpBonus = {{RewardType::Keys, 2}};
    // Each key costs a token, and each bonus key a booster. Poor has one token, so he gets 1 of 3
    // keys, one bonus key for it, and nothing is left for the best player's bonus. Rich pays 3 of
    // his 10 tokens but has boosters for only 2 bonus keys.
    PlayerData& poor = Add("poor", 1, 9, 0, 1, 5);
    PlayerData& rich = Add("rich", 1, 1, 0, 10, 2);
    // He has 5 trophies and would lose 12, so he loses 5 and ends at 0. Without tokens he gets no
    // keys.
    Add("loser", 2, 0, 5);
    MatchResultMessage result = Finish();
    EXPECT_EQ(*result.RewardOf("poor"), (PlayerReward{"poor", 0, 1, 1, 1, 0}));
    EXPECT_EQ(result.mvpBonus.keys, 0);
    EXPECT_EQ(poor.Backend()->KeyTokens, 0);
    EXPECT_EQ(poor.Backend()->KeyBoosters, 4);
    EXPECT_EQ(*result.RewardOf("rich"), (PlayerReward{"rich", 0, 1, 3, 2, 0}));
    EXPECT_EQ(rich.Backend()->KeyTokens, 7);
    EXPECT_EQ(*result.RewardOf("loser"), (PlayerReward{"loser", 0, 0, 0, 0, -5}));

    rich.SetScore(10);
    // Four boosters: three go to the keys of his victory, and the last doubles one of the two keys
    // he gets as the best.
    rich.Backend()->KeyBoosters = 4;
    result = Finish();
    EXPECT_EQ(result.RewardOf("rich")->bonusKeys, 3);
    EXPECT_EQ(result.mvpBonus, (PlayerReward{"rich", 0, 0, 2, 1, 0})) << "his bonus is doubled, too";
  });
}

TEST_F(MatchResultTest, TrophiesDependOnTrophies) {
  host.In([] {
    Title::Update({{"settings_progress", R"({"trophyMultipliers": [
        {"targetTrophies": {"min": 0, "max": 99}},
        {"targetTrophies": {"min": 100, "max": 300}, "winnerMultiplier": {"from": 1, "to": 1.5}}]})"}});
    GameplayManager::Inst()->StartDefaultMode();
    struct {
      int reward, trophies, expected;
    } cases[] = {{10, 50, 10}, {10, 100, 10}, {10, 200, 12}, {10, 300, 15}, {18, 200, 22}, {10, 400, 10}};
    PlayerData& ann = Add("ann", 1, 1);
    for (const auto& [reward, trophies, expected] : cases) {
      Rules().rewards.winnerReward = {{RewardType::Trophies, reward}};
      ann.SetTrophies(trophies);
      EXPECT_EQ(ModeManagerBase::Inst()->GeneratePlayerReward(&ann, false, RewardGrade::Winner).trophies, expected)
          << reward << " at " << trophies;
    }
  });
}

TEST_F(MatchResultTest, FaultyModifierChangesNothing) {
  host.ExpectLine("broken");
  host.ExpectLine("Match Status should be Active in order to Finish the match!");
  host.In([] {
    GameplayManager::Inst()->StartDefaultMode();
    *ModeManagerBase::MatchResultModifiers = [](MatchResultMessage* message) { throw InvalidOperation("broken"); };
    // Refused, as the match is not active yet; this gives the second of the expected lines. The
    // next call meets the throwing modifier and must still reach Finished.
    ModeManagerBase::Inst()->FinishMatch();
    ModeManagerBase::Inst()->SetMatchStatus(MatchStatus::Active);
    ModeManagerBase::Inst()->FinishMatch();  // and without a player
    EXPECT_EQ(ModeManagerBase::Inst()->MatchStatus(), MatchStatus::Finished);
  });
}

}  // namespace
}  // namespace game
