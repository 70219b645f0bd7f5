/*
 * Checks the leaderboards of the local backend through the requests that a game sends: how scores
 * add up and rank, what the reward of a finished day is, how bans alter the standings, and which
 * scores and descriptions are refused or cut down. Tests with several players restart the backend
 * as a shared one first and enter the others; those without meet the default backend, which fills
 * the board with rivals. Days pass by setting the clock just beyond the board's next reset.
 */
#include <numeric>

#include "backend/local/BackendWorld.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Leaderboards.h"

namespace game::tessel {
namespace {

using BoardsTest = BackendWorld;

PostLeaderboardScoreRequest Daily(const Game& who, float score) {
  return {.type = "global:daily", .name = "main", .entityId = who.Id(), .score = score};
}

TEST_F(BoardsTest, RanksPlayers) {
  Restart({.isShared = true});
  Game other("other");
  Enter(other);
  // The daily board adds up what is posted: 5 + 6 = 11 puts `game` before the 10 of `other`.
  game.Get(Daily(game, 5)), game.Get(Daily(game, 6)), other.Get(Daily(other, 10));
  game.Get(PostLeaderboardEntityDescriptionRequest{.entityId = game.Id(), .description = {{"name", {'A'}}}});
  GetLeaderboardRequest ask{
      .type = "global:daily", .name = "main", .searchIds = {other.Id()}, .descriptionFields = {"name"}};
  auto board = game.Get(ask);
  ASSERT_EQ(board.entries.Count(), 2);
  EXPECT_EQ(board.entries.First()->entityId, game.Id());
  EXPECT_EQ(board.entries.First()->score, 11);
  EXPECT_EQ(board.entries.First()->desctiption["name"], Bytes({'A'}));
  // Ranks count from 0, so this is the second place.
  EXPECT_EQ(board.searchResult.First()->rank, 1);
  // The day isn't over, so there is nothing to claim yet.
  EXPECT_EQ(game.ErrorOf(ClaimDailyLeaderboardRewardRequest{.version = board.version}), int(ErrorCode::Forbidden));

  // One second into the next day. Version 0 is now an empty board, and -1 the one that has just
  // ended, under the number it had while it ran.
  Clock::SetUtc(board.nextResetUTC + 1'000);
  EXPECT_EQ(game.Get(ask).totalPlayerCount, 0u);
  ask.version = -1;
  EXPECT_EQ(game.Get(ask).version, board.version);
  EXPECT_EQ(game.Get(ClaimDailyLeaderboardRewardRequest{.version = board.version}).claimedItems.First()->id,
            "c_golden");
  // A reward is paid once.
  EXPECT_EQ(game.ErrorOf(ClaimDailyLeaderboardRewardRequest{.version = board.version}), int(ErrorCode::Forbidden));
}

TEST_F(BoardsTest, EqualScoresShareARankAndItsReward) {
  Restart({.isShared = true});
  Game other("other"), third("third");
  for (Game* each : {&other, &third}) Enter(*each);
  game.Get(Daily(game, 7)), other.Get(Daily(other, 7)), third.Get(Daily(third, 3));
  // A rank is the number of players who are strictly ahead. Downwards 7, 7, 3 gives 0, 0, 2;
  // upwards 3, 7, 7 gives 0, 1, 1.
  auto ranks = [&](LeaderboardOrder order) {
    std::vector<int> all;
    for (const auto& entry :
         game.Get(GetLeaderboardRequest{.type = "global:daily", .name = "main", .order = order}).entries)
      all.push_back(*entry->rank);
    return all;
  };
  EXPECT_EQ(ranks(LeaderboardOrder::Descending), (std::vector{0, 0, 2}));
  EXPECT_EQ(ranks(LeaderboardOrder::Ascending), (std::vector{0, 1, 1}));
  const auto board = game.Get(GetLeaderboardRequest{.type = "global:daily", .name = "main"});
  Clock::SetUtc(board.nextResetUTC + 1'000);
  // `chests` is 1 for whoever gets something and 0 for nothing; the number of items isn't
  // compared. Both with 7 are rewarded as first, and the rank 2 of the third earns nothing.
  for (auto [each, chests] : {std::pair(&game, 1), {&other, 1}, {&third, 0}})
    EXPECT_EQ(each->Get(ClaimDailyLeaderboardRewardRequest{.version = board.version}).claimedItems.Count() > 0, chests);
}

// His ban ends an hour after the day.
TEST_F(BoardsTest, WhoeverIsBannedTakesNoPlaceFromTheOthers) {
  Restart({.isShared = true});
  Game banned("banned"), third("third");
  for (Game* each : {&banned, &third}) Enter(*each);
  game.Get(Daily(game, 7)), banned.Get(Daily(banned, 9)), third.Get(Daily(third, 3));
  auto standings = [&](int version) {
    List<Text> ids;
    GetLeaderboardRequest ask{.type = "global:daily", .name = "main", .version = version};
    for (const auto& entry : game.Get(ask).entries) ids.Add(entry->entityId);
    return ids;
  };
  const List<Text> all{banned.Id(), game.Id(), third.Id()}, others{game.Id(), third.Id()};
  EXPECT_EQ(standings(0), all);

  const auto day = game.Get(GetLeaderboardRequest{.type = "global:daily", .name = "main"});
  const int64_t until = day.nextResetUTC + 3'600'000;
  Leave(banned);
  WriteBans(ToJson(List<Ban>{{.player = banned.Id(), .until = {until}}}));
  // Gives the backend time to notice the file. The banned one has left and isn't among those who
  // stay.
  Wait(2.5, {&game, &third});
  EXPECT_EQ(standings(0), others);
  // Broken JSON, so the list can't be read at the restart.
  WriteBans("[{");
  Restart({.isShared = true});
  EXPECT_EQ(standings(0), others) << "a mistake in the file lifts nothing";
  // Now neither the file nor this table names him, and he must stay off the board all the same.
  backend->store.Run("DELETE FROM banned");
  Restart({.isShared = true});
  EXPECT_EQ(standings(0), others) << "nor does it after an earlier version, which listed nobody in the store";
  WriteBans(ToJson(List<Ban>{{.player = banned.Id(), .until = {until}}}));

  const ClaimDailyLeaderboardRewardRequest claim{.version = day.version};
  Clock::SetUtc(day.nextResetUTC + 1'000);
  EXPECT_EQ(standings(-1), others);
  // With 7 he was second to the banned player's 9, and takes the first reward in his absence.
  EXPECT_EQ(game.Get(claim).claimedItems.First()->id, "c_golden");
  // The ban ends at this very millisecond, not after it. He returns even to the standings of the
  // day before.
  Clock::SetUtc(until);
  Wait(2.5, {&game});
  EXPECT_EQ(standings(-1), all);
  Enter(banned);
  EXPECT_EQ(banned.Get(claim).claimedItems.First()->id, "c_golden") << "he has what he had";
}

// Though the file has had a mistake since.
TEST_F(BoardsTest, ABanThatWasLiftedOrIsOverIsSo) {
  Restart({.isShared = true});
  Game lifted("lifted"), over("over");
  for (Game* each : {&lifted, &over}) Enter(*each);
  for (Game* each : {&game, &lifted, &over}) each->Get(Daily(*each, 5));
  auto count = [&] { return game.Get(GetLeaderboardRequest{.type = "global:daily", .name = "main"}).entries.Count(); };
  // Ends in a minute, while the ban of `lifted` has no end given.
  const Ban timely{.player = over.Id(), .until = {Clock::UtcMs() + 60'000}};
  WriteBans(ToJson(List<Ban>{{.player = lifted.Id()}, timely}));
  Wait(2.5, {&game, &lifted, &over});
  // Of three with equal scores just `game` is left.
  EXPECT_EQ(count(), 1);
  for (Game* each : {&lifted, &over}) Leave(*each);
  // `lifted` is no longer in the list, `over` still is.
  WriteBans(ToJson(List<Ban>{timely}) + " ");
  Wait(2.5, {&game});
  EXPECT_EQ(count(), 2);

  WriteBans("[{");
  // The unreadable file must neither bring back the ban that was lifted nor end the one that still
  // runs: two remain.
  Restart({.isShared = true});
  EXPECT_EQ(count(), 2);
  Enter(lifted);
  EXPECT_FALSE(backend->bans.IsBanned(lifted.Id()));
  Clock::SetUtc(timely.until.ms);
  Wait(2.5, {&game, &lifted});
  EXPECT_EQ(count(), 3);
}

// The default backend invents rivals. They aren't stored, so they must come out the same each time
// the board is made.
TEST_F(BoardsTest, APlayerAloneHasRivals) {
  game.Get(Daily(game, -5));
  GetLeaderboardRequest ask{
      .type = "global:daily", .name = "main", .searchIds = {game.Id()}, .descriptionFields = {"name", "cc"}};
  auto board = game.Get(ask);
  int count = int(board.totalPlayerCount);
  EXPECT_NEAR(count, 290, 20);
  // He is last with -5: among 290 players his rank would be 289.
  EXPECT_EQ(board.searchResult.First()->rank, count - 1);
  EXPECT_EQ(board.entries.First()->desctiption.Count(), 2);
  EXPECT_TRUE(std::ranges::is_sorted(board.entries, std::greater(), [](auto& entry) { return *entry->score; }));
  // His own score is the one row.
  EXPECT_EQ(backend->store.Number("SELECT count(*) FROM scores"), 1);
  Restart();
  EXPECT_EQ(ToJson(game.Get(ask).entries), ToJson(board.entries));

  // Everybody after him is asked for, by a count that would overflow if it were added to his rank.
  // He is last, so the answer holds two before him and himself.
  auto around = game.Get(GetLeaderboardAroundEntityRequest{
      .type = ask.type, .name = ask.name, .beforeCount = 2, .afterCount = UINT32_MAX, .entityId = game.Id()});
  EXPECT_EQ(around.entries.Count(), 3);
  auto histogram = game.Get(GetLeaderboardHistogramRequest{.type = ask.type, .name = ask.name, .granularity = 10});
  // Each player falls into one granule, so together they give the whole board. The last granule
  // holds the lowest scores and is fuller than the first.
  EXPECT_EQ(std::accumulate(histogram.granules.begin(), histogram.granules.end(), 0), count);
  EXPECT_GT(histogram.granules.Last(), histogram.granules.First());
  EXPECT_EQ(histogram.scores.Last(), -5);
  ask.order = LeaderboardOrder::Ascending;
  EXPECT_EQ(game.Get(ask).entries.First()->entityId, game.Id());

  Clock::SetUtc(board.nextResetUTC + 1'000);
  // The last place gets an empty reward, not an error.
  EXPECT_TRUE(game.Get(ClaimDailyLeaderboardRewardRequest{.version = board.version}).claimedItems.IsEmpty());
  game.Get(Daily(game, 1));
  game.Get(RemoveLeaderboardScoreRequest{.type = ask.type, .name = ask.name, .entityId = game.Id()});
  EXPECT_TRUE(game.Get(ask).searchResult.IsEmpty());
}

TEST_F(BoardsTest, NobodyLeadsABoardByHisWordAlone) {
  Restart({.isShared = true});
  game.Get(ChooseInitialHeroRequest{.heroId = "h_panda"});
  game.Get(GrantMatchRewardRequest{.heroId = "h_panda", .trophies = 8});
  // He claims a million on each board, but the backend goes by what it has granted: 8 trophies
  // with one hero count for the main, the hero's and the country's board, and 0 for the hero he
  // hasn't played. The daily board takes as much as a single match can give.
  const int most = backend->rules.matchTrophies.max;
  for (auto [type, name, score] : {std::tuple("global", "main", 8),
                                   {"global", "h_panda", 8},
                                   {"global", "h_wolf", 0},
                                   {"local", "de", 8},
                                   {"global:daily", "main", most},
                                   {"global:mvp", "main", 1}}) {
    game.Get(PostLeaderboardScoreRequest{.type = type, .name = name, .entityId = game.Id(), .score = 1e6});
    auto board = game.Get(GetLeaderboardRequest{.type = type, .name = name});
    EXPECT_EQ(board.entries.First()->score, score) << type << " " << name;
  }
  // Starts at 1 because the loop above has posted to the daily board once. Nineteen more are
  // accepted and the next is refused; 200 merely ends the loop if none is.
  int believed = 1;
  while (believed < 200 && game.ErrorOf(Daily(game, 1e6)) == 0) ++believed;
  EXPECT_EQ(believed, 20);
}

TEST_F(BoardsTest, NobodySpoilsABoardForTheOthers) {
  // Two scores of 3e38 would add up to infinity in a float, and NAN has no place in any order.
  for (float score : {3e38f, -3e38f, NAN}) EXPECT_EQ(game.ErrorOf(Daily(game, score)), int(ErrorCode::BadRequest));
  auto invented = Daily(game, 1);
  invented.name = "mine";
  EXPECT_EQ(game.ErrorOf(invented), int(ErrorCode::BadRequest));
  auto describe = [&](const char* field) {
    return game.ErrorOf(PostLeaderboardEntityDescriptionRequest{
        .entityId = game.Id(), .description = {{field, Bytes(std::vector<uint8_t>(600))}}});
  };
  // The limit is on the sum: 600 bytes fit, but another 600 in a second field don't.
  EXPECT_EQ(describe("name"), 0);
  EXPECT_EQ(describe("avatar"), int(ErrorCode::BadRequest)) << "not bit by bit either";
  // Arithmetic on such versions or ranks would overflow. They must read as boards that don't
  // exist: empty, and without a reward.
  for (int version : {INT32_MAX, INT32_MIN}) {
    GetLeaderboardRequest ask{.type = "global:mvp", .name = "main", .version = version, .fromRank = INT32_MIN};
    EXPECT_TRUE(game.Get(ask).entries.IsEmpty());
    EXPECT_EQ(game.ErrorOf(ClaimMVPLeaderboardRewardRequest{.version = version}), int(ErrorCode::Forbidden));
  }
}

}  // namespace
}  // namespace game::tessel
