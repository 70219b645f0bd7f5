/*
 * Checks how players are shared out among teams and how a team spreads a change of score over its
 * members. Sort makes one player per letter, runs the sorting over Created and prints the filled
 * teams as text, so a whole case fits on one line. The score tests skip the sorting and put
 * players into a team by hand. Settings belong to the fixture and carry over from one Sort to the
 * next within a test.
 */
#include "match/players/Teams.h"

#include "engine/world/Resources.h"
#include "match/players/PlayerData.h"
#include "online/records/GameModeSettings.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct TeamsTest : TestWorld {
  GameModeSettings settings;

  static PlayerData* AddPlayer(const Text& ticket, float score = 0) {
    auto player = Clone(Resources::Load<PlayerData>("Prefabs/Match/PlayerData"));
    player->SetTicketID(ticket);
    player->SetScore(score);
    return player;
  }
  // The players join in the order of the scores, and Scores reads them back in that order.
  Team& TeamOf(std::initializer_list<float> scores) {
    for (float score : scores) AddPlayer("", score)->SetTeamID(Team::RED);
    return *Teams::GetTeam(Team::RED);
  }
  static std::string Scores(const Team& team) {
    std::string text;
    for (const auto& player : team.Players) text += NumberText(player->Score()).Str() + " ";
    return text;
  }

  // Who queues with whom in, the teams out: "aab" are two friends and another one.
  std::string Sort(const char* tickets, bool allowDisbalance = false) {
    // Clears what an earlier Sort in the same test left behind. It goes from the last to the first
    // because each destroyed player drops out of the list being walked.
    PlayerData::Spawned->ForEachFromLast([](PlayerData& player) { DestroyNow(player.GetObject()); });
    for (const char* ticket = tickets; *ticket; ++ticket) AddPlayer(*ticket == '-' ? "" : std::string(1, *ticket));
    Teams::Sort(*PlayerData::Created, settings, allowDisbalance);
    std::string teams;
    for (const auto& [id, team] : *Teams::Dict) {
      // Empty teams are left out, so an empty result means that nobody was placed.
      if (team->Players.IsEmpty()) continue;
      teams += std::to_string(id) + ":";
      for (const auto& player : team->Players) teams += player->TicketID().IsEmpty() ? "-" : player->TicketID().Str();
      teams += " ";
    }
    return teams;
  }
};

TEST_F(TeamsTest, FriendsStayTogether) {
  settings.maxPossiblePlayersPerTeam = 3;
  EXPECT_EQ(Sort("----"), "1:-- 2:-- ");
  // Friends are placed first and loners fill the rest, whatever the order in the queue. A group
  // larger than a team is split: of four friends, three fit and one goes to the other team.
  EXPECT_EQ(Sort("-a-a-a"), "1:aaa 2:--- ");
  EXPECT_EQ(Sort("aaaa-"), "1:aaa 2:a- ");
  EXPECT_EQ(Sort("aabb-"), "1:aa- 2:bb ");
  settings.maxPossiblePlayersPerTeam = 4;
  // There is room for 4, but three against one is too unequal, so one friend changes sides.
  // Allowing disbalance keeps the three together.
  EXPECT_EQ(Sort("aaa-"), "1:aa 2:-a ") << "unless the teams would be too unequal";
  EXPECT_EQ(Sort("aaa-", true), "1:aaa 2:- ");
  settings.maxPossibleTeams = 3;
  settings.maxPossiblePlayersPerTeam = 2;
  EXPECT_EQ(Sort("aabbcc"), "1:aa 2:bb 3:cc ");
}

TEST_F(TeamsTest, WhoDoesNotFitHasToGo) {
  settings.maxPossiblePlayersPerTeam = 1;
  // Two teams of one leave the third player without a place. His record is destroyed, and a frame
  // must pass before Created shows it.
  ExpectLine("Full team, can't add the player : Ticket a Team 0");
  EXPECT_EQ(Sort("aaa"), "1:a 2:a ");
  Frame();
  EXPECT_EQ(PlayerData::Created->Count(), 2);
  settings.minRequiredPlayersPerTeam = 2;
  ExpectLine("No sufficent Players for starting : 4");
  // Three players can't fill two teams of at least two, so none is placed.
  EXPECT_EQ(Sort("aaa"), "");
}

TEST_F(TeamsTest, ScoresAreSharedOut) {
  Team& team = TeamOf({1, 10});
  // The sign is dropped: -3 adds 3, which is 1.5 for each of the two.
  EXPECT_TRUE(team.AddToTotalScore(-3));
  EXPECT_EQ(Scores(team), "2.5 11.5 ");
  // The lowest float as floor means no floor at all, so 3 from each may take the first to -0.5.
  EXPECT_TRUE(team.RemoveFromTotalScore(6, std::numeric_limits<float>::lowest()));
  EXPECT_EQ(Scores(team), "-0.5 8.5 ");
  EXPECT_EQ(team.GetTotalScore(), 8);

  Team& empty = *Teams::GetTeam(7);
  // The result tells whether the whole amount found a taker. An empty team can't take 3, but a
  // remainder of 0.001 counts as nothing.
  EXPECT_FALSE(empty.AddToTotalScore(3));
  EXPECT_TRUE(empty.AddToTotalScore(0.001f));
  EXPECT_FALSE(empty.RemoveFromTotalScore(3, 0));
}

TEST_F(TeamsTest, NobodyFallsBelowTheFloor) {
  Team& team = TeamOf({1, 10});
  // Each should lose 3. The first has just 1 above the floor and the second gives 3, so 4 is the
  // amount really taken.
  EXPECT_EQ(team.TryRemoveFromTotalScore(6, 0), 4);
  EXPECT_EQ(Scores(team), "0 7 ");
  EXPECT_FALSE(team.RemoveFromTotalScore(2, 0)) << "a little is left over";
  EXPECT_NEAR(team.GetTotalScore(), 5, 0.001f);
}

TEST_F(TeamsTest, HighestTeamIsTheFirstOfEquals) {
  AddPlayer("", 5)->SetTeamID(1);
  AddPlayer("", 5)->SetTeamID(2);
  float score = -1;
  // On a tie the earlier team stays ahead. The score argument is overwritten with the winner's,
  // and the optional team is left out of the search.
  EXPECT_EQ(Teams::GetID(Teams::GetHighestScoredTeam(score)), 1);
  EXPECT_EQ(score, 5);
  EXPECT_EQ(Teams::GetID(Teams::GetHighestScoredTeam(score, Teams::GetTeam(1))), 2);
  Teams::GetTeam(2)->Players.First()->SetScore(6);
  EXPECT_EQ(Teams::GetID(Teams::GetHighestScoredTeam(score)), 2);

  PlayerData* clone = AddPlayer("", 50);
  clone->SetIsIgnored(true);
  clone->SetTeamID(1);
  EXPECT_EQ(Teams::GetTeam(1)->Players.Count(), 1) << "clones are in no team";
  // Team 0 stands for no team, so this takes the player out of team 1.
  Teams::GetTeam(1)->Players.First()->SetTeamID(0);
  EXPECT_TRUE(Teams::GetTeam(1)->Players.IsEmpty());
}

}  // namespace
}  // namespace game
