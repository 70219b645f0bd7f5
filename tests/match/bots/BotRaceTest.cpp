/*
 * Tests bots in race mode: that they finish on two tracks, that flying straight saves little, how
 * they keep near people, and how they treat doors. BotRace starts a race and gathers finishing
 * times from the checkpoint event. RubberBandTest sets the progress of one bot and one player by
 * hand and runs single updates of the bot's state, while RaceDoorTest works directly on the door
 * group of the second track.
 */
#include "BotMatch.h"
#include "engine/navigation/NavLink.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "match/bots/race/AI_RaceBehaviour.h"
#include "match/bots/race/AI_RaceDoor.h"
#include "match/bots/race/AI_RaceDoorGroup.h"
#include "match/bots/race/AI_RacePath.h"
#include "match/rules/arena/paths/PathBase.h"
#include "match/rules/modes/race/PathProgressTracker.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"
#include "match/rules/modes/race/RespawnCheckpoint.h"

namespace game {
namespace {

// Bots on a track. Where no person runs, the first of them would end the race: here it lasts until all are in.
struct BotRace : BotMatch {
  std::vector<double> times;  // from the gate to the finish

  void TestBody() override {}

  void Gun(const Text& track, uint64_t seed, Difficulty difficulty) {
    mode = "race", arena = track;
    Begin(seed, difficulty, difficulty);
    host->In([&] {
      // Clear has to come before Add, or it would drop this listener too.
      RaceModeEvents::OnPlayerReachedCheckpoint->Clear();
      RaceModeEvents::OnPlayerReachedCheckpoint->Add([this](Ref<PlayerData>, Ref<RaceCheckpoint> checkpoint, int) {
        // The clock runs from the last change of status, so 4 s are taken off: whoever arrives at
        // 64 s is noted with 60.
        if (checkpoint->isFinalCheckpoint) times.push_back(ModeManagerBase::Inst()->ElapsedSinceStatusChange() - 4);
      });
    });
  }

  // Also returns when the match ends first, so there may be fewer times than asked for; callers
  // check the number themselves.
  void PlayUntil(size_t finishers) {
    while (times.size() < finishers && IsActive()) Play(0.5);
    for (const auto& [id, own] : deeds) EXPECT_LT(own.stuck, 3) << id.Str();
  }
};

struct LoneRunner : BotRace {
  // Calls the inherited Adapt first, so that its own limit on bots has the last word.
  void Adapt(GameModeSettings& rules) override {
    BotRace::Adapt(rules);
    rules.MaxPossibleAIPlayers = 2;
  }
};

struct BotLagoonTest : LoneRunner {};
TEST_F(BotLagoonTest, OneGetsThere) {
  Gun("RaceLevel1", 1, Difficulty::Hard);
  PlayUntil(1);
  EXPECT_FALSE(times.empty());
}

struct BotCraterTest : LoneRunner {};
TEST_F(BotCraterTest, OneGetsThere) {
  Gun("RaceLevel2", 1, Difficulty::Hard);
  PlayUntil(1);
  EXPECT_FALSE(times.empty());
}

// A jetpack would cross the water in the bends.
struct TrackTest : RoofMatch, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Both, TrackTest, testing::Values("RaceLevel1", "RaceLevel2"));

// Compares pairs of points along the course with the straight line between them, both raised by 10
// m. Where nothing blocks that line, the saving is the way along the course less the length of the
// line: 100 m of track with ends 60 m apart would save 40.
TEST_P(TrackTest, NoFlightSavesMuchOfIt) {
  Start(AddPeer(GetParam()), "").In([] {
    const PathBase& course = *PathProgressTracker::Inst()->Path();
    auto above = [&](float distance) { return course.GetPositionAtDistance(distance) + Vector3(0, 10, 0); };
    float mostSaved = 0;
    for (float from = 0; from < course.Length(); from += 2)
      for (float to = from + 2; to < course.Length(); to += 2) {
        const Vector3 flight = above(to) - above(from);
        if (!Physics::Ray(above(from), flight, Length(flight), LayerMask::Everything()))
          mostSaved = std::max(mostSaved, to - from - Length(flight));
      }
    // On a course of 400 m, no clear flight may save 50 m or more.
    EXPECT_LT(mostSaved, course.Length() / 8);
  });
}

// ---- Keeping near people

// Ann against one bot. The test says how far they are, in metres.
struct RubberBandTest : BotRace {
  // Both pointers are borrowed and valid only after SetUp. The bot's Behaviour owns the mind, so
  // replacing the Behaviour would leave this one dangling.
  AI_Controller* bot = nullptr;
  AI_RaceBehaviour* mind = nullptr;

  void Adapt(GameModeSettings& rules) override {
    rules.MaxPossibleAIPlayers = 1;
    rules.maxWaitDuration = rules.maxPreperationDuration = 0.1f;
  }
  void SetUp() override {
    host = &Start(AddPeer("RaceLevel1"), "");
    Join("ann");
    Run(1);
    host->In([&] {
      // With the tracker off, the progress that Decide writes by hand stays as it is.
      PathProgressTracker::Inst()->SetEnabled(false);
      bot = AI_Controller::Spawned->First();
      bot->SetFixedDifficulty(Difficulty::Medium);
      // The two limits in metres that the cases below probe from either side: 10 for a lead, 40
      // for falling behind.
      bot->settings->rubberBandingDistance = 10;
      bot->settings->rubberBandingTeleportDistance = 40;
      bot->Movement->Position = bot->hero->LiveBreastPosition();
      mind = static_cast<AI_RaceBehaviour*>(bot->Behaviour.get());
    });
  }
  // Puts both at the given metres and lets the bot decide once. Progress is kept as a fraction of
  // the course, hence the division by its length.
  void Decide(float own, float anns, int randomActionChance = 0) {
    host->In([&] {
      const float length = PathProgressTracker::Inst()->Path()->Length();
      PlayerProgress::Get(bot->player)->progress = own / length;
      PlayerProgress::Get(PlayerData::FindById("ann"))->progress = anns / length;
      bot->settings->randomActionChance = randomActionChance;
      mind->SetState(&mind->runToCheckpoint);
      // Dropped after the state is entered and before the update, so a destination found
      // afterwards was set by this very update. IsRunning relies on that.
      bot->Movement->UnsetDestination();
      mind->runToCheckpoint.Update();
    });
  }
  bool IsRunning() const { return mind->State() == &mind->runToCheckpoint && bot->Movement->HasDestination; }
};

TEST_F(RubberBandTest, AheadItDawdles) {
  // A lead of 9.9 m still runs and one of 10.1 m doesn't. With a chance of 100 a lead of 1 m is
  // enough to dawdle, but a bot 1 m behind runs all the same, and so does one 39.9 m behind.
  const struct {
    float own, anns;
    int chance;
    bool runs;
  } kCases[] = {
      {20, 10.1f, 0, true}, {20, 9.9f, 0, false}, {20, 19, 100, false}, {20, 21, 100, true}, {5, 44.9f, 0, true}};
  for (const auto& [own, anns, chance, runs] : kCases) {
    Decide(own, anns, chance);
    EXPECT_EQ(IsRunning(), runs) << own << " " << anns;
    EXPECT_EQ(mind->State() == &mind->randomAction, !runs);
  }
}

TEST_F(RubberBandTest, ItAimsALittleAhead) {
  // At 4 m it aims for point 1, at 6 m already for point 2. Both get the same progress, so the
  // distance between them plays no part.
  for (auto [own, waypoint] : {std::pair(0.0f, 1), {4, 1}, {6, 2}, {500, 12}}) {
    Decide(own, own);
    EXPECT_EQ(mind->runToCheckpoint.racePointIdx, waypoint) << own;
  }
}

TEST_F(RubberBandTest, FarBehindItComesBackAtACheckpoint) {
  // This reference turns empty once the old hero is destroyed, which shows that the bot came back
  // with a new one.
  Ref<Hero> former = bot->hero;
  // 45 m behind, which is more than the 40 allowed.
  Decide(5, 50);
  host->In([] { PathProgressTracker::Inst()->SetEnabled(true); });
  Run(1.6);
  EXPECT_FALSE(former);
  host->In([&] {
    Vector3 second = (*RespawnCheckpoint::Spawned)[1]->GetTransform()->Position();  // the last before 40 m
    EXPECT_LT(Distance(bot->hero->LiveBreastPosition(), second), 2);
  });
}

TEST_F(RubberBandTest, WithoutPeopleItRunsAndWithoutAPathItStands) {
  host->In([&] {
    // Leaves only the bot's own entry, so there is nobody to wait for or catch up with.
    PlayerProgress::List->RemoveIf([&](const PlayerProgress& entry) { return entry.player != bot->player; });
    bot->disableUntil = 0;
  });
  Run(1);
  EXPECT_TRUE(IsRunning());
  host->In([&] {
    for (AI_RacePath& path : *AI_RacePath::Spawned) DestroyNow(path.GetObject());
    // Makes the bot decide afresh, now that the paths are gone.
    bot->ResetState();
  });
  Run(0.5);
  EXPECT_FALSE(bot->Movement->HasDestination);
}

// ---- Doors

struct RaceDoorTest : RoofMatch {
  Peer& host = Start(AddPeer("RaceLevel2"), "");

  // The static helpers look in the world that is current, so call them inside In of the peer that
  // is meant.
  static AI_RaceDoorGroup& Group() { return *Scenes::Find<AI_RaceDoorGroup>(); }
  // The drop table gets a single entry, so Generate has no other number to draw. Returns how many
  // doors are open afterwards, which may be fewer than asked for.
  static int Unlock(int count) {
    Group().unlockedDoorsDrop = {{count}, {1}};
    Group().Generate();
    return Count([](AI_RaceDoor& door) { return !door.IsLocked(); });
  }
  static int Count(auto test) {
    return int(std::ranges::count_if(Group().doors, [&](const auto& door) { return test(*door); }));
  }
  // Counts the doors that bots still take for a way through, judged by the first link of each.
  static int Ways() {
    return Count([](AI_RaceDoor& door) { return door.navLinks[0]->IsEnabled(); });
  }
  // The first door of that kind. There must be one, as the result of Find is dereferenced
  // unchecked.
  static AI_RaceDoor& Door(bool isLocked) {
    return **Group().doors.Find([&](const auto& door) { return door->IsLocked() == isLocked; });
  }
};

TEST_F(RaceDoorTest, TheHostAloneChooses) {
  Peer& client = Join("ann");
  Run(0.5);
  auto locked = [] { return Count([](AI_RaceDoor& door) { return door.IsLocked(); }); };
  EXPECT_GE(host.In(locked), 2);
  // The client's doors all stay unlocked; the choice is made on the host.
  EXPECT_EQ(client.In(locked), 0);
  host.In([] {
    // Asking for 9 opens all 4 doors. The 3 comes last because the next loop needs both an open
    // and a locked door.
    for (auto [drop, open] : {std::pair(0, 0), {9, 4}, {3, 3}}) EXPECT_EQ(Unlock(drop), open);
    for (bool isLocked : {false, true})
      EXPECT_EQ(Door(isLocked).hingeJoints[0]->Get<RigidBody>()->IsKinematic(), isLocked);
  });
}

TEST_F(RaceDoorTest, BotsLearnAndForget) {
  Frame();
  host.In([] {
    for (const Ref<AI_RaceDoor>& door : Group().doors) door->reEnableNavMeshTimer = 1;
    Unlock(1);
    // This one is to stay closed to bots for good, while the others open again when their timer of
    // 1 s is up.
    Door(true).reEnableNavMesh = false;
    Door(true).Reveal();
    // Revealing a locked door closes that door alone, so 3 of 4 ways remain. Revealing the open
    // one then closes the other locked ones too, and 1 remains.
    EXPECT_EQ(Ways(), 3);
    Door(false).Reveal();
    EXPECT_EQ(Ways(), 1);
  });
  Run(1.1);
  // Two of the three closed ways are back; the door with reEnableNavMesh off is still shut.
  EXPECT_EQ(host.In(&Ways), 3);
}

TEST_F(RaceDoorTest, JointsBreakOnlyWhileItIsUnlocked) {
  host.In([] {
    AI_RaceDoor& door = *Group().doors[0];
    door.setJointBreakForces = true;
    // One joint is gone beforehand, so locking and unlocking have to cope with a door that has
    // lost a hinge.
    DestroyNow(Ref<Component>(door.hingeJoints[0]));
    // Unlocks first, so that the infinite force checked below must come from locking and can't be
    // a value left from the start.
    door.SetIsLocked(false);
    door.SetIsLocked(true);
    EXPECT_EQ(door.hingeJoints[1]->breakForce, INFINITY);
    door.SetIsLocked(false);
    EXPECT_EQ(door.hingeJoints[1]->breakTorque, 1000);
  });
}

// Takes minutes: build/test/match_tests --gtest_also_run_disabled_tests --gtest_filter=*RaceSeason*
void PlaySeason(const Text& track) {
  int finishers = 0;
  for (int seed = 1; seed <= 20; ++seed) {
    BotRace race;
    race.duration = 150;
    race.Gun(track, seed, Difficulty(seed % 3));
    race.PlayUntil(6);
    printf("%2d: %.0f knocked out, %.0f died; in after", seed, race.Sum(&BotMatch::Deeds::knockedOut),
           race.Sum(&BotMatch::Deeds::died));
    for (double time : race.times) printf(" %.0f", time);
    printf(" s\n");
    fflush(stdout);
    finishers += int(race.times.size());
  }
  // Nine in ten of 120 runners, which is 108. Multiplying before dividing keeps the integer
  // arithmetic exact.
  EXPECT_GE(finishers, 20 * 6 * 9 / 10);
}
TEST(RaceSeasonTest, DISABLED_Lagoon) { PlaySeason("RaceLevel1"); }
TEST(RaceSeasonTest, DISABLED_Crater) { PlaySeason("RaceLevel2"); }

}  // namespace
}  // namespace game
