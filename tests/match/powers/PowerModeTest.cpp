/*
 * Runs powers inside real game modes with six bots, where clones and rides meet crowns, goals,
 * kick-offs and races. Begin starts the mode and fills it with the chosen heroes; the short tests
 * then freeze the bots, place them by hand and hold their Super, so that only the rule in question
 * is at work. PowerSeason instead lets the bots play whole matches, feeds them energy and checks
 * every frame that nothing has gone out of bounds. Changes to the match are mostly made inside
 * host->In, and Run or Frame then lets time pass.
 */
#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "match/bots/BotMatch.h"
#include "match/hero/StatusHandler.h"
#include "match/players/Players.h"
#include "match/powers/clones/CloneController.h"
#include "match/powers/rides/Ride.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "models/GD.h"

namespace game {
namespace {

// A running match of bots with chosen heroes. Their ids are "0", "1" and so on.
struct PowerModeMatch : BotMatch {
  // The seed is set before the mode starts, so that its random choices follow from it. Heroes
  // repeat when fewer than six are given: of three, bots "0" and "3" both get the first.
  void Begin(const Text& modeId, const char* arenaName, const std::vector<Text>& heroIds, uint64_t seed = 1) {
    host = &Start(AddPeer(arenaName), "");
    host->In([&] {
      Random::Restart(seed);
      SceneData::Inst()->selectedGameMode = mode = modeId;
      GameplayManager::Inst()->StartDefaultMode();
      for (size_t i = 0; i < 6; ++i)
        GameplayManager::Inst()->SpawnAIData(std::to_string(i), "", heroIds[i % heroIds.size()], 0, 0);
    });
    Run(0.3);
    ASSERT_TRUE(IsActive());
  }

  // Looked up anew on every call. The id must belong to a player whose character is in the match.
  Hero& HeroNamed(const Text& id) { return *Record(*host, id)->Character()->Hero(); }
  Vector3 PlaceOf(const Text& id) { return HeroNamed(id).Body->Pelvis.Position(); }

  void StopBots() {
    host->In([] {
      // A time that no match reaches, so the bots stay idle for the rest of the test.
      for (AI_Controller& bot : *AI_Controller::Spawned) bot.disableUntil = 1e9;
    });
  }
  // The button is not released here: a ride or a clone is called and Super stays down afterwards.
  void HoldSuper(const Text& id) {
    host->In([&] {
      HeroNamed(id).Status->SetEnergy(100);
      HeroNamed(id).Input->Super.Set(true);
    });
    Run(0.2);
  }
  // Moves the physics parent by the way the pelvis still has to go, so that the pelvis ends 0.6
  // above the ground point. With the parent at (2, 0, 0), the pelvis at (2, 1, 0) and ground (5,
  // 0, 6), the parent goes to (5, -0.4, 6) and takes the pelvis to (5, 0.6, 6).
  void Put(const Text& id, Vector3 ground) {
    host->In([&] {
      Transform& body = *HeroNamed(id).Body->PhysicsParent;
      body.SetPosition(body.Position() + ground + Vector3(0, 0.6f, 0) - PlaceOf(id));
    });
  }
  void PutBall(Vector3 place) {
    host->In([&] { BallController::Inst()->rigid->GetTransform()->SetPosition(place); });
  }
};

// ---- Clones

struct CloneModeTest : PowerModeMatch {};

TEST_F(CloneModeTest, WhatACloneEarnsWithTheCrownDecidesTheMatch) {
  Begin("crown", "Rooftop", {"h_ginger_cat"});
  StopBots();
  HoldSuper("0");
  // Gives a crown up to 100 * 0.2 = 20 s to appear.
  for (int i = 0; i < 100 && host->In([] { return CrownObject::Spawned->IsEmpty(); }); ++i) Run(0.2);
  // "0_0" is the clone of bot "0", with a record and a score of its own.
  host->In([&] { CrownObject::Spawned->First()->SetOwner(&HeroNamed("0_0")); });
  Run(3);
  const float earned = Record(*host, "0_0")->Score();
  ASSERT_GT(earned, 0);

  float counted = 0;
  host->In([&] {
    ModeManagerBase::Inst()->FinishMatch();
    // Read in the same call as FinishMatch: the clone's points must be with its owner at once, not
    // some frames later.
    counted = PlayerData::FindById("0")->Score();
  });
  Run(0.2);
  EXPECT_EQ(counted, earned);
  EXPECT_EQ(Record(*host, "0")->Score(), earned);
  // The clone's record and hero are gone, and the six bots remain.
  host->In([] {
    EXPECT_EQ(PlayerData::Spawned->Count(), 6);
    EXPECT_EQ(Hero::Spawned->Count(), 6);
  });
}

TEST_F(CloneModeTest, ACloneNeitherDribblesNorKeepsTheGoal) {
  Begin("football", "SoccerYard", {"h_ginger_cat"});
  StopBots();
  HoldSuper("0");
  // The six bots wait in a row at z = 6, away from the ball, so that only the clone could take it.
  for (int i = 0; i < 6; ++i) Put(std::to_string(i), {float(i), 0, 6});
  Put("0_0", {Record(*host, "0")->TeamID() == Team::BLUE ? -11.0f : 11.0f, 0, 0});
  PutBall(PlaceOf("0_0") + Vector3(0, 0, 0.8f));
  Run(1.5);
  host->In([] {
    FootballModeManager& match = *FootballModeManager::Instance();
    // 0 stands for nobody, both for the ball's owner and for the goalkeepers.
    EXPECT_EQ(match.BallOwnerControllerId(), 0);
    EXPECT_EQ(match.GoalkeeperOf(Team::BLUE) + match.GoalkeeperOf(Team::RED), 0);
  });
}

// ---- Rides

struct RideModeTest : PowerModeMatch {
  // Three heroes for six bots: "0", "1" and "2" each have a different ride.
  const std::vector<Text> riders{"h_turtle", "h_shark", "h_alien"};
};

TEST_F(RideModeTest, RidersLineUpForTheKickOff) {
  Begin("football", "SoccerYard", riders);
  StopBots();
  // They start at z = 6.5 and must end within 3 of the middle line, so they have to be moved while
  // riding.
  for (int i : {0, 1, 2}) Put(std::to_string(i), {float(2 * i - 2), 0, 6.5f});
  PutBall({14, 0.5f, 0});
  Run(2.5);
  for (const char* id : {"0", "1", "2"}) HoldSuper(id);
  Run(2);
  for (const char* id : {"0", "1", "2"}) {
    // A rider's own physics body is switched off, which is how the tests tell that he is still
    // mounted.
    EXPECT_FALSE(HeroNamed(id).Body->PhysicsParent->GetObject()->IsActive()) << id << " still rides";
    EXPECT_LT(std::abs(PlaceOf(id).z), 3) << id;
  }
}

TEST_F(RideModeTest, NoRiderStartsARaceEarly) {
  Begin("race", "RaceLevel1", riders);
  StopBots();
  for (const char* id : {"0", "1", "2"}) {
    // Super, forward and Jump are all held down, yet nobody may cross z = 0.
    HoldSuper(id);
    HeroNamed(id).Input->Vertical = 1;
    host->In([&] { HeroNamed(id).Input->Jump.Set(true); });
  }
  Run(2);
  for (const char* id : {"0", "1", "2"}) {
    EXPECT_FALSE(HeroNamed(id).Body->PhysicsParent->GetObject()->IsActive()) << id << " still rides";
    EXPECT_LT(PlaceOf(id).z, 0) << id;
  }
}

TEST_F(RideModeTest, AShellPassesOnlyTheDoorsThatGiveWay) {
  Begin("race", "RaceLevel1", {"h_turtle"});
  StopBots();
  int unlocked = 0;
  for (int door = 0; door < 4; ++door) {
    const Text id = std::to_string(door);
    // The four doors are 2 apart: -3, -1, 1 and 3.
    const float x = float(2 * door - 3);
    Put(id, {x, 0, 11});
    HoldSuper(id);
    HeroNamed(id).Input->Vertical = 1;
    Run(0.5);
    HeroNamed(id).Input->Vertical = 0;
    // Asks the door itself whether it can be pushed: a kinematic body does not yield. The shell
    // must have got past z = 13 exactly when the door does.
    bool givesWay = host->In([&] {
      RayHit leaf;
      return Physics::Ray({x + 0.3f, 1, 12}, Vector3::Forward(), 2, {"Mover"}, &leaf) && !leaf.body->IsKinematic();
    });
    unlocked += givesWay;
    EXPECT_EQ(PlaceOf(id).z > 13, givesWay) << door;
  }
  // Without at least one door of each kind, the comparison above would have tested only half the
  // rule.
  EXPECT_TRUE(unlocked > 0 && unlocked < 4);
}

// ---- All of them

struct ModeCase {
  const char *mode, *arena;
};
void PrintTo(const ModeCase& match, std::ostream* out) { *out << match.mode << "_" << match.arena; }

// Whole matches with plenty of energy, in which bots ride, too. An error line fails them.
struct PowerSeason : PowerModeMatch, testing::WithParamInterface<std::tuple<ModeCase, int>> {
  // Counts the drops in energy, to prove that powers were really used.
  int payments = 0;

  // Each call refills about three heroes in ten. Of those with a ride, about three in ten also
  // hold Super for 0.5 to 4 s, together with either Jump or Lift.
  void Spur() {
    for (Hero& hero : *Hero::Spawned) {
      if (Random::Unit() < 0.3) hero.Status->SetEnergy(100);
      if (!dynamic_cast<Ride*>(hero.Status->superpower.Get()) || Random::Unit() > 0.3) continue;
      hero.Input->Super.Press(Random::Float(0.5f, 4));
      (Random::Unit() < 0.5 ? hero.Input->Jump : hero.Input->Lift).Press(Random::Float(0.1f, 3));
    }
  }

  // A failed ASSERT only leaves this method; the loop in the test stops because it asks
  // HasFailure.
  void Check() {
    for (Hero& hero : *Hero::Spawned) {
      Vector3 place = hero.Body->Pelvis.Position();
      ASSERT_TRUE(IsFinite(place));
      // In a race, whoever is marked as ignored must not score.
      if (Ref<PlayerData> record = hero.Character()->Data(); mode == "race" && record && record->IsIgnored())
        ASSERT_EQ(record->Score(), 0);
      if (mode != "football") continue;
      ASSERT_TRUE(std::abs(place.x) < 16 && std::abs(place.z) < 8 && place.y > -0.5f)
          << hero.Character()->Data()->PlayerID().Str() << " " << hero.HeroId().Str()
          << " has left the field: " << place.x << " " << place.y << " " << place.z;
    }
  }
};

TEST_P(PowerSeason, PlaysToItsEnd) {
  auto [match, seed] = GetParam();
  const List<Text>& all = GD::IDs::HERO_IDS;
  std::vector<Text> heroes{"h_turtle", "h_shark", "h_alien", "h_ginger_cat", "h_jaguar", "h_bunny"};
  // Seeds 0 and 1 play the fixed six. Later ones take six neighbours from the full list, wrapping
  // at its end: seed 2 begins at index 12.
  if (seed > 1)
    for (int i = 0; i < 6; ++i) heroes[size_t(i)] = all[(seed * 6 + i) % all.Count()];
  duration = 70;
  Begin(match.mode, match.arena, heroes, uint64_t(seed));
  if (seed == 0) {  // somebody who looks on takes a bot's place
    host->In([] { PlayerData::FindById("5")->NetworkDestroy(); });
    Join("ann").In([] { net::NetworkServer::OverrideHeadlessValue(false); });
  }
  host->In([&] {
    ModeEventsBase::OnEnergyChanged->Add([this](NetworkCharacter*, uint8_t, int delta) { payments += delta < 0; });
  });
  for (int step = 0; IsActive() && !HasFailure(); ++step) {
    // A match that never finishes fails here instead of hanging.
    ASSERT_LT(step, 10000);
    Frame();
    host->In([&] {
      if (step % 50 == 0) Spur();
      Check();
    });
  }
  Run(0.2);
  EXPECT_GT(payments, 0);
  // No clone may outlive the match.
  EXPECT_TRUE(host->In([] { return CloneController::Spawned->IsEmpty(); }));
}

const ModeCase kModes[] = {{"brawl", "CityCrossroad"}, {"crown", "HelipadRooftop"}, {"chicken", "JurassicDesert"},
                           {"football", "SoccerYard"}, {"football", "GymFootball"}, {"race", "RaceLevel1"},
                           {"race", "RaceLevel2"}};
// Seven modes with five seeds each make 35 matches; the prefix keeps them out of ordinary runs.
INSTANTIATE_TEST_SUITE_P(DISABLED_Modes, PowerSeason,
                         testing::Combine(testing::ValuesIn(kModes), testing::Range(0, 5)));

}  // namespace
}  // namespace game
