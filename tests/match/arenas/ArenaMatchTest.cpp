// Bots play in every arena that has brawls.
#include "ArenaMatch.h"
#include "Arenas.h"
#include "engine/navigation/Navigation.h"
#include "match/bots/AI_WalkPoints.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"

namespace game {
namespace {

// Bots get from every spawn point to all places that they know.
void ExpectWays() {
  // The goals are the walk points and the chicken pens of both teams; a path is sought from each
  // spawn point to each of them.
  std::vector<Vector3> goals;
  for (const WalkPoint& point : AI_WalkPoints::Inst()->points) goals.push_back(point.position);
  for (uint8_t team : {Team::BLUE, Team::RED})
    goals.push_back(ChickenArenaBase::FindByOwner(team)->GetTransform()->Position());
  for (NetworkSpawnPoint& start : *NetworkSpawnPoint::Spawned)
    for (Vector3 goal : goals) {
      NavPath path;
      Navigation::FindPath(start.GetTransform()->Position(), goal, -1, path);
      // A path that only gets near its goal has another status and fails.
      EXPECT_EQ(path.status, NavPath::Complete) << goal.x << " " << goal.z;
    }
}

// Bots play here, and the match is watched for those who stick.
struct ArenaBrawlTest : ArenaMatch, testing::WithParamInterface<std::string> {};
INSTANTIATE_TEST_SUITE_P(Arenas, ArenaBrawlTest, testing::ValuesIn(Arenas("brawl")),
                         [](const auto& arena) { return arena.param; });

TEST_P(ArenaBrawlTest, BotsFindEachOther) {
  arena = GetParam();
  Begin(1);
  PlayWithoutSticking(25);
  // Within the 25 s each bot has to walk more than 15, and all together must land more than 10
  // hits, so neither standing about nor wandering past each other will do.
  for (const auto& [id, own] : deeds) EXPECT_GT(own.walked, 15) << id.Str();
  EXPECT_GT(Sum(&Deeds::hits), 10);
}

// Needs no bots: it derives from RoofMatch and looks only at the loaded arena and its paths.
struct ArenaChickenTest : RoofMatch, testing::WithParamInterface<std::string> {};
INSTANTIATE_TEST_SUITE_P(Arenas, ArenaChickenTest, testing::ValuesIn(Arenas("chicken")),
                         [](const auto& arena) { return arena.param; });

TEST_P(ArenaChickenTest, AClientLoadsItAndThePensAreFree) {
  // The empty id starts a dedicated server, so "bob" is the one player who joins.
  Peer& host = Start(AddPeer(GetParam()), "");
  host.In([] {
    SceneData::Inst()->selectedGameMode = "chicken";
    GameplayManager::Inst()->StartDefaultMode();
  });
  Peer& client = Join("bob");
  Run(1);
  // Without this record the client hasn't joined, and a look at its arena would tell nothing.
  ASSERT_TRUE(Record(client, "bob"));
  for (Peer* peer : {&host, &client})
    peer->In([] {
      EXPECT_EQ(Scenes::ActiveName(), GetParam());
      // Paths are checked on the client as well as on the host, because both load the arena for
      // themselves.
      ExpectWays();
    });
}

}  // namespace
}  // namespace game
