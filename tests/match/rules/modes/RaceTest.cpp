/*
 * Checks the rules of the race on a host and its clients by setting characters down beside
 * checkpoints instead of having them run there. The fixture joins four people and holds the match
 * back until Begin; Put then places one of them, and the tests read rewards, scores, spawn points
 * and the state of the match. Changes are made on the host, and the Run after them gives
 * checkpoints, measurements and clients time to follow, so shortening one can make a check come
 * too early.
 */
#include "engine/physics/Collider.h"
#include "match/rules/modes/race/PathProgressTracker.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"
#include "match/rules/modes/race/RaceStartGate.h"
#include "match/rules/modes/race/RespawnCheckpoint.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

// Four people on a dedicated host, whom the test puts where it wants them.
struct RaceTest : RoofMatch {
  static constexpr const char* kRunners[] = {"ann", "bob", "cat", "dan"};
  void Adapt(GameModeSettings& rules) override {
    rules.MaxPossibleAIPlayers = 0;
    // Long enough that the preparation doesn't run out during a test.
    rules.maxPreperationDuration = 1e6f;
    rules.minRequiredPlayersPerTeam = 3;  // until the test begins it
  }

  Peer& host = Start(AddPeer("RaceLevel1"), "");
  Peer* client = nullptr;  // Ann's
  std::string heard;       // there: "bob 1 +3; "

  RaceTest() {
    for (const char* id : kRunners) Join(id, id == kRunners[1] ? "h_jaguar" : "h_panda");  // his power makes clones
    // The host is peers[0] and the others follow in the order they joined: Ann 1, Bob 2, Cat 3,
    // Dan 4.
    client = &peers[1];
    Run(0.5);
    client->In([&] {
      RaceModeEvents::OnPlayerReachedCheckpoint->Add(
          [this](Ref<PlayerData> who, Ref<RaceCheckpoint> where, int reward) {
            // Noted on Ann's peer, so the text also shows that the event reaches a client, for
            // other people's rewards too.
            heard += Format("{0} {1} +{2}; ", who->PlayerID(), where->checkpointId, reward).Str();
          });
    });
  }
  void Begin() {
    host.In([] {
      // Changes the settings of the match that is already there, as the higher number had to hold
      // while people joined.
      ModeManagerBase::Inst()->Settings()->minRequiredPlayersPerTeam = 1;
      ModeManagerBase::Inst()->StartMatch();
    });
    Run(0.1);
  }

  static PlayerData& Player(const Text& id) { return *PlayerData::FindById(id, true); }
  // So far beyond a checkpoint's line; the finish is 0.
  void Put(const Text& id, uint8_t checkpoint, float beyond, float aside = 0) {
    // The old character is destroyed and a frame passes before the new one is spawned, so the
    // player isn't left with two.
    host.In([&] {
      if (Ref<NetworkCharacter> former = Player(id).Character()) former->NetworkDestroy();
    });
    Frame();
    host.In([&] {
      // In the checkpoint's own space aside goes along x and beyond along z, so a negative beyond
      // stops short of the line. Different values of aside keep people from being put into each
      // other.
      Vector3 place = RaceCheckpoint::FindById(checkpoint)->GetTransform()->ToWorld({aside, 0.1f, beyond});
      auto* hero = Clone(Resources::Load<NetworkCharacter>("Prefabs/Characters/h_panda"), place, Quaternion());
      // Set before Spawn, so that the character already belongs to its player when it is
      // announced.
      hero->SetControllerID(Player(id).ControllerID());
      net::NetworkServer::Spawn(hero->GetObject());
    });
    Run(0.1);
  }
  std::string Scores() {
    std::string scores;
    // In the order Ann, Bob, Cat, Dan, as Ann's peer knows them.
    for (const char* id : kRunners) scores += ToText(Record(*client, id)->Score()).Str() + " ";
    return scores;
  }
  MatchStatus Status() {
    return host.In([] { return ModeManagerBase::Inst()->MatchStatus(); });
  }
};

TEST_F(RaceTest, CheckpointsRewardTheFirstThreeOnce) {
  Put("dan", 1, 1);
  EXPECT_EQ(heard, "") << "before the start";
  Begin();
  Run(0.5);
  for (Peer* peer : {&host, client}) EXPECT_EQ(peer->In([] { return PlayerProgress::List->Count(); }), 4);
  // The clone crosses first but gets nothing and takes no place: Cat, next over the line, still
  // gets the full 3.
  Put("bob_0", 1, 1, -3);
  Put("cat", 1, 1, -1.5f);
  // A second crossing by the same person adds nothing to what is heard.
  Put("cat", 1, 1, -1.5f);
  Put("dan", 1, 1, 1.5f);
  Put("ann", 1, 1, 3);
  Put("bob", 1, 1);
  EXPECT_EQ(heard, "bob_0 1 +0; cat 1 +3; dan 1 +2; ann 1 +1; bob 1 +0; ");
  Put("bob_0", 0, 1);
  EXPECT_EQ(Record(host, "bob_0")->Score(), 0) << "nothing for a clone's finish";
}

TEST_F(RaceTest, ScoresFollowTheListUntilTheLastPersonIsIn) {
  Begin();
  Put("ann", 1, -1);
  Put("bob", 0, -4);
  Put("cat", 0, -2);
  Put("dan", 3, -1);
  Run(0.6);
  // Each has as many points as people behind: Cat 3, Bob 2, Dan 1, Ann 0.
  EXPECT_EQ(Scores(), "0 2 3 1 ");

  // With the tracker off nobody is measured again, so what changes now comes from the finish
  // alone. Bob gets 3 for those behind him and 1 for being in; Cat drops to 2.
  host.In([] { PathProgressTracker::Inst()->SetEnabled(false); });
  Put("bob", 0, 1, 2);  // first over the line, though second when last measured
  EXPECT_EQ(Scores(), "0 4 2 1 ");
  Put("bob", 0, -4, 2);  // struck back, he stays the first
  Put("cat", 0, 1, -2);
  host.In([] { PathProgressTracker::Inst()->SetEnabled(true); });
  // Ann passes Dan, who still stands before checkpoint 3. Bob and Cat keep their 4 and 3, though
  // Bob is again short of the line when measuring resumes.
  Put("ann", 5, -1);
  Run(0.6);
  EXPECT_EQ(Scores(), "1 4 3 0 ");
  Put("ann", 0, 3);
  // Dan is still out, so the third finish doesn't end the match.
  EXPECT_EQ(Status(), MatchStatus::Active);
  Put("dan", 0, 1);
  EXPECT_EQ(Scores(), "2 4 3 1 ");
  EXPECT_EQ(Status(), MatchStatus::Finished);
}

TEST_F(RaceTest, NobodyWaitsForWhoHasLeft) {
  auto leave = [](Peer& player) { player.In([&] { player.manager->StopClient(); }); };
  Begin();
  leave(peers[2]);  // Bob
  Run(0.5);
  EXPECT_EQ(Status(), MatchStatus::Active);
  Put("ann", 0, 1);
  Put("dan", 0, 1, 2);
  Run(1);
  EXPECT_EQ(Status(), MatchStatus::Active) << "Cat still runs";
  // Cat was the last one running, so her leaving ends the match without another finish.
  leave(peers[3]);
  Run(1);
  EXPECT_EQ(Status(), MatchStatus::Finished);
}

TEST_F(RaceTest, PlacesStayApartWhenSomebodyJoinsBetweenTwoFinishes) {
  Begin();
  Put("bob", 0, 1);
  Join("eve");
  Run(0.5);
  Put("cat", 0, 1, 2);
  Run(0.1);
  // Five people now: Bob has four behind him and 1 for being in, Cat three and 1. Had Bob kept the
  // 4 he was due among four people, the two would be level.
  EXPECT_EQ(Record(*client, "bob")->Score(), 5);
  EXPECT_EQ(Record(*client, "cat")->Score(), 4);
}

TEST_F(RaceTest, WhoComesLateFindsTheFinishersInTheirOrder) {
  Begin();
  // They stand equally far beyond the line, so progress can't tell them apart, and the order isn't
  // the one they joined in.
  for (const char* id : {"dan", "bob", "cat"}) Put(id, 0, 1, id[0] == 'd' ? 0 : id[0] == 'b' ? 2 : -2);
  Peer& late = Join("eve");
  Run(1.2);
  for (Peer* peer : {client, &late})
    peer->In([] {
      std::string order;
      for (const PlayerProgress& entry : *PlayerProgress::List) order += entry.player->PlayerID().Str() + " ";
      // Only the finishers' order is fixed; the two still running may follow either way.
      EXPECT_TRUE(order.starts_with("dan bob cat ")) << order;
    });
}

TEST_F(RaceTest, RunnersComeBackAtTheFurthestCheckpointPassed) {
  Begin();
  host.In([] {
    // Sets Ann's progress directly, so GetSpawnpoint is asked without a character having to get
    // there.
    auto next = [](float progress) {
      PlayerProgress::Get(&Player("ann"))->progress = progress;
      return ModeManagerBase::Inst()->GetSpawnpoint(&Player("ann"));
    };
    RespawnCheckpoint &first = *(*RespawnCheckpoint::Spawned)[0], &second = *(*RespawnCheckpoint::Spawned)[1],
                      &third = *(*RespawnCheckpoint::Spawned)[2];
    EXPECT_LT(next(first.progressPoint).first.z, 0) << "at the start";
    second.spawnPoints = {{0, 1, 0}, {3, 1, 0}};
    // The two spawn points are used in turn, so the third call is back at the first. Just short of
    // the third checkpoint, the second still counts.
    for (float aside : {0, 3, 0}) {
      auto [place, rotation] = next(third.progressPoint - 0.001f);
      // The checkpoint is turned by 90 degrees, so 3 along its x is -3 along the world's z.
      EXPECT_LT(Distance(place, second.GetTransform()->Position() + Vector3(0, 1, -aside)), 0.01f);
      EXPECT_LT(Angle(rotation, Euler(0, 90, 0)), 0.1f);
    }

    Object* late = NewObject("Late");
    late->GetTransform()->SetPosition({0, 0, 24});
    Ref<RespawnCheckpoint> added = late->AddComponent<RespawnCheckpoint>();
    // Though made last, it is put in at index 1 and moves the third from 2 to 3, so the list isn't
    // in order of creation. The references above still name the same objects.
    EXPECT_EQ(added, (*RespawnCheckpoint::Spawned)[1]);
    EXPECT_EQ(&third, (*RespawnCheckpoint::Spawned)[3]);
    // Progress is exactly 0 at the one end and exactly 1 at the other.
    EXPECT_EQ(PathProgressTracker::Inst()->CalculateProgress({3, 0, -3}), 0);
    EXPECT_EQ(PathProgressTracker::Inst()->CalculateProgress({80, 0, 60}), 1);
  });
}

TEST_F(RaceTest, WhoFollowsAFinisherStillHasToFinish) {
  Begin();
  Put("ann", 0, 1);
  host.In([] {
    PlayerData &finisher = Player("ann"), &newcomer = Player("dan");
    ModeManagerBase::Inst()->HandOver(finisher, newcomer);
    // The last but one of the list, so at least two must exist. Dan takes over Ann's place in the
    // race but not her finish.
    const RespawnCheckpoint& last = *(*RespawnCheckpoint::Spawned)[RespawnCheckpoint::Spawned->Count() - 2];
    const Vector3 place = ModeManagerBase::Inst()->GetSpawnpoint(&newcomer).first;
    EXPECT_LT(Distance(place, last.GetTransform()->Position()), 4);
  });
}

TEST_F(RaceTest, TheGateOpensAfterTheIntros) {
  auto isShut = [] { return Scenes::Find<RaceStartGate>()->Get<Collider>()->IsEnabled(); };
  Begin();
  // With the 0.1 in Begin this is 3.8 seconds after the start, and the next look is at 4.2: the
  // gate has to open in between, on both peers.
  Run(3.7);
  EXPECT_TRUE(host.In(isShut) && client->In(isShut));
  Run(0.4);
  EXPECT_FALSE(host.In(isShut) || client->In(isShut));
}

}  // namespace
}  // namespace game
