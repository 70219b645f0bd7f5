/*
 * Puts bots beside the traps, moving grounds and vehicles of the scene and checks who is moved,
 * hurt or killed, and in whose name. Bots are numbered from 1 in the order in which they are stood
 * up, and the defeats text names them by these numbers. Commands go to the host's world through
 * In(), while Run() and RunUntil() let time pass between them. The fixtures below share the setup
 * that silences the bots' warnings.
 */
#include "Works.h"
#include "match/bots/AI_VolumeTrigger.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/rules/arena/doors/SlidingDoorController.h"
#include "match/rules/arena/doors/SwitchTrigger.h"
#include "match/rules/arena/obstacles/DestructableObstacle.h"
#include "match/rules/arena/powerups/PowerUpGroup.h"
#include "match/rules/arena/traps/KinematicObjectPuller.h"
#include "match/rules/arena/vehicles/NetworkPathFollower.h"
#include "match/rules/arena/vehicles/PathFollowerTrack.h"

namespace game {
namespace {

struct TrapTest : Works {
  TrapTest() {
    NoteDefeats();
    host.In([] {  // nobody warns them
      for (const Ref<AI_VolumeTrigger>& warning : Scenes::FindAll<AI_VolumeTrigger>(WithInactive))
        warning->SetEnabled(false);
      // Changed on the prefab as well, because boulders that are cloned from it later would
      // otherwise warn the bots again.
      Resources::Load<Object>("Prefabs/Arena/Boulder")->GetInChildren<AI_VolumeTrigger>()->SetEnabled(false);
    });
  }
  // Marks the culprit as the one who put the victim in danger, so that harm done by a mechanism
  // afterwards is credited to him.
  void Blame(AI_Controller& victim, AI_Controller& culprit) {
    host.In([&] { victim.hero->Status->IndirectlyAttackedBy.SetAggressor(culprit.hero.Get()); });
  }
};

TEST_F(TrapTest, ThePullerDragsAHeroToItsWinch) {
  AI_Controller& bot = Stand("Puller", {0, 0, -1.5f});
  auto& puller = The<KinematicObjectPuller>("Puller/Snare");
  Steer(bot, 0, 1);
  ASSERT_TRUE(RunUntil([&] { return puller.IsPulling; }, 2));
  // Walking against the pull must not free him: he still ends more than 4 units along z from the
  // puller's place.
  Steer(bot, 0, -1);
  ASSERT_TRUE(RunUntil([&] { return !puller.IsPulling; }, 2));
  EXPECT_GT(At(bot).z, PlaceOf("Puller").z + 4);
  EXPECT_EQ(defeats, "knocked out 1 by nobody; ");
  EXPECT_EQ(PlaceOf("Puller/Snare"), puller.startPoint);
}

TEST_F(TrapTest, ThePullerLetsGoOfABodyThatAPowerHasPutAway) {
  AI_Controller& bot = Stand("Puller", {0, 0, -1.5f});
  auto& puller = The<KinematicObjectPuller>("Puller/Snare");
  Steer(bot, 0, 1);
  ASSERT_TRUE(RunUntil([&] { return puller.IsPulling; }, 2));
  Steer(bot, 0, 0);
  auto setActive = [&](bool isActive) {
    host.In([&] { bot.hero->Body->PhysicsParent->GetObject()->SetActive(isActive); });
  };
  // The body vanishes in the middle of the pull. The puller has to notice and let go, or it would
  // go on dragging the body once it is active again.
  setActive(false);
  Run(0.1);
  EXPECT_FALSE(puller.IsPulling);
  const Vector3 place = At(bot);
  setActive(true);
  Run(0.2);
  // Nothing pulls any more, so he stays within a unit of where he was put away, and nobody is
  // noted as defeated.
  EXPECT_LT(Distance(At(bot), place), 1);
  EXPECT_EQ(defeats, "");
}

TEST_F(TrapTest, AVolumeCallsWhatContentHasWiredToIt) {
  AI_Controller& bot = Stand("Flag", {0.6f, 0, 0});
  // Standing in the volume raises the cloth, and walking out of it lowers the cloth again.
  EXPECT_TRUE(RunUntil([&] { return PlaceOf("Flag/Cloth").y > 2.6f; }, 2));
  Steer(bot, 1, 0);
  EXPECT_TRUE(RunUntil([&] { return PlaceOf("Flag/Cloth").y < 0.7f; }, 3));
}

TEST_F(TrapTest, AGripThatBreaksEndsThePull) {
  auto& puller = The<KinematicObjectPuller>("Puller/Snare");
  AI_Controller& bot = Stand("Puller", {2, 0, 0});
  host.In([&] {
    // So weak that the joint gives way at the first tug. The pull is started by hand, as the bot
    // stands 2 units aside.
    puller.FixedJoint().breakForce = 1;
    puller.StartPulling(bot.hero->Body->Pelvis.controller.Get());
  });
  Run(0.1);
  EXPECT_FALSE(puller.IsPulling);
  EXPECT_EQ(defeats, "");
}

TEST_F(TrapTest, APunchOnTheSwitchDropsTheGateOnAnother) {
  // The hitter is bot 2 in the other team, and he must be the one credited with the kill.
  AI_Controller &victim = Stand("Gate"), &hitter = Stand("Gate/Near Switch", {0, 0, -0.75f}, 2);
  auto& door = The<SlidingDoorController>("Gate/Door");
  Run(2);
  EXPECT_EQ(HealthOf(victim), HealthState::Healthy) << "an open gate is harmless";
  // One punch may miss the switch, so he gets up to three, and stops as soon as the door has begun
  // to close.
  for (int punch = 0; punch < 3 && door.IsOpened; ++punch) {
    host.In([&] { hitter.hero->Input->Hit.Press(0.05f); });
    Run(0.6);
  }
  ASSERT_FALSE(door.IsOpened);
  Run(1.5);
  // Only the end is compared, since a knock-out may be noted before the kill.
  EXPECT_TRUE(defeats.ends_with("killed 1 by 2; ")) << defeats;
  // Once the door is down its edge is switched off, so that it can't kill whoever touches it
  // later.
  EXPECT_FALSE(host.In([] { return Part("Gate/Door/Edge").IsActive(); }));
}

TEST_F(TrapTest, TheDinosaurEatsAllInItsMouth) {
  // The culprit is stood up second, which makes him bot 2. He stands 3 units aside, out of the
  // mouth, and isn't eaten.
  AI_Controller &first = Stand("Dinosaur", {1.5f, 0.1f, 0}), &culprit = Stand("Dinosaur", {2, 0, 3}, 2);
  Stand("Dinosaur", {2.8f, 0.1f, 0});
  Blame(first, culprit);
  Run(1.4);
  // The bite comes between 1.4 and 2.2 seconds. Both heroes die in it, but only the first had an
  // aggressor, so the other is killed by nobody.
  EXPECT_EQ(defeats, "");
  Run(0.8);
  EXPECT_EQ(defeats, "killed 1 by 2; killed 3 by nobody; ");
}

struct GroundTest : TrapTest {};

TEST_F(GroundTest, ATileCrumblesAndComesBackOnceItsPlaceIsFree) {
  auto& tile = The<DestructableObstacle>("TileBridge/Tile 3/Slab");
  AI_Controller& bot = Stand("TileBridge/Tile 3");
  Run(1);
  // The tile holds for a while under the bot's feet, then drops him. Its neighbour, which nobody
  // stepped on, stays.
  EXPECT_TRUE(tile.coll->IsEnabled());
  Run(1.2);
  EXPECT_LT(At(bot).y, -1);
  EXPECT_TRUE(The<Collider>("TileBridge/Tile 4/Slab").IsEnabled());

  auto& junk = The<RigidBody>("FloatingJunk/Satellite 1");
  // Junk in the tile's place keeps it from coming back into a body. At 3 units a second the junk
  // is 1.5 higher after half a second, and the tile returns.
  host.In([&] { junk.GetTransform()->SetPosition(tile.GetTransform()->Position()); });
  Run(4);
  EXPECT_FALSE(tile.coll->IsEnabled());
  host.In([&] { junk.SetVelocity({0, 3, 0}); });
  Run(0.5);
  EXPECT_TRUE(tile.coll->IsEnabled());
}

TEST_F(GroundTest, APlankSinksUnderAHeroAndComesUp) {
  AI_Controller& bot = Stand("Plank");
  Run(2.2);
  EXPECT_LT(At(bot).y, -0.3f);
  EXPECT_GT(At(bot).y, PlaceOf("Plank/Raft").y) << "he goes down with it";
  Run(2.5);
  // Exactly at its starting place, not merely near it, and solid again.
  EXPECT_EQ(PlaceOf("Plank/Raft"), PlaceOf("Plank"));
  EXPECT_TRUE(The<Collider>("Plank/Raft").IsEnabled());
}

TEST_F(GroundTest, WindAndBeltMoveWhoStandsStill) {
  AI_Controller &blown = Stand("Fan", {0, 0, 1}), &carried = Stand("Belt", {0, 0, -2.5f});
  // He walks against the belt and must still get forward, so the belt may slow a walker but not
  // hold him.
  AI_Controller& walker = Stand("Belt", {0.5f, 0, 2.5f});
  Steer(walker, 0, -1);
  const Vector3 starts[] = {At(blown), At(carried), At(walker)};
  Run(1.2);
  EXPECT_GT(At(blown).z - starts[0].z, 1.5f);
  EXPECT_GT(At(carried).z - starts[1].z, 1);
  EXPECT_LT(At(walker).z - starts[2].z, -0.5f);
}

TEST_F(GroundTest, APowerUpChargesOnceAndComesBack) {
  Run(1.1);
  ASSERT_EQ(host.In([] { return PowerUpObject::Spawned->Count(); }), 1);
  // The return type is spelled out because a lambda would otherwise return a copy rather than the
  // object itself.
  PowerUpObject& powerUp = host.In([]() -> PowerUpObject& { return *PowerUpObject::Spawned->First(); });
  // The offset cancels the group's own place, so the bot is put right on the power-up.
  AI_Controller& bot = Stand("PowerUps", powerUp.Position() - PlaceOf("PowerUps"));
  Run(0.5);
  EXPECT_FALSE(powerUp.IsActive());
  EXPECT_NEAR(host.In([&] { return bot.hero->Status->Energy(); }), 25, 2);
  // The hero is removed, as he would take the power-up again the moment it returned.
  host.In([&] { bot.hero->Character()->NetworkDestroy(); });
  // Two waits enclose the pause: nothing for 9 seconds, then it is back within 6 more.
  EXPECT_FALSE(RunUntil([&] { return powerUp.IsActive(); }, 9));
  EXPECT_TRUE(RunUntil([&] { return powerUp.IsActive(); }, 6));
}

struct BlowTest : TrapTest {};

TEST_F(BlowTest, WhatSwingsAndSpinsMovesAHeroOrFellsHim) {
  AI_Controller* shoved[] = {&Stand("Spinner", {0, 0, 2.5f}), &Stand("Hammer", {0.5f, 0, 0}),
                             &Stand("Puncher", {0, 0, 1.8f})};
  // Taken only when all three stand, because each Stand() lets the world run and may already move
  // the earlier ones.
  std::vector<Vector3> starts;
  for (AI_Controller* bot : shoved) starts.push_back(At(*bot));
  AI_Controller &balled = Stand("WreckingBall", {0, 0, -2.5f}), &rolled = Stand("BoulderCave", {0, 0, -3});
  Run(7);
  for (size_t i = 0; i < starts.size(); ++i) {
    EXPECT_GT(Distance(At(*shoved[i]), starts[i]), 1.2f) << i;
    EXPECT_GT(At(*shoved[i]).y, 0) << i << " is pressed into the floor";
  }
  // These two have to be knocked out, in either order and by whomever, so only the beginning of
  // the entry is looked for.
  for (AI_Controller* bot : {&balled, &rolled})
    EXPECT_TRUE(Text(defeats).Contains("knocked out " + bot->player->PlayerID())) << defeats;
}

struct TrafficTest : TrapTest {
  // Starts the vehicle on the first of its paths, without waiting for its track to send it.
  NetworkPathFollower& Send(const Text& vehicle) {
    auto& follower = The<NetworkPathFollower>(vehicle);
    host.In([&] { follower.Begin(follower.paths.First().Get()); });
    return follower;
  }
};

TEST_F(TrafficTest, ACarFlingsAHeroInTheNameOfWhoPutHimThere) {
  AI_Controller &victim = Stand("Road"), &culprit = Stand("Road", {-4, 0, 0}, 2);
  Blame(victim, culprit);
  Send("Road/Car");
  Run(2.6);
  EXPECT_EQ(defeats, "knocked out 1 by 2; ");
  EXPECT_GT(Distance(At(victim), PlaceOf("Road")), 3);
}

TEST_F(TrafficTest, ABotStepsOutOfItsWay) {
  // The setup turned all warnings off; this test needs just the car's.
  The<AI_VolumeTrigger>("Road/Car/Body/Warning").SetEnabled(true);
  Stand("Road", {-0.2f, 0, 6});
  Send("Road/Car");
  Run(2.6);
  EXPECT_EQ(defeats, "");
}

TEST_F(TrafficTest, ACarKeepsItsSpeedInSlowMotion) {
  NetworkPathFollower& car = Send("Road/Car");
  auto& body = The<RigidBody>("Road/Car/Body");
  // The velocity of the body has to stay at the car's speed at each clock scale. The short run
  // before the check lets it settle after the change.
  for (float scale : {1.0f, 0.83f, 0.1f}) {
    host.In([&] { Clock::SetScale(scale); });
    Run(0.2);
    for (int frame = 0; frame < 20; ++frame, Frame()) ASSERT_NEAR(body.Velocity().z, car.speed, 0.3f) << scale;
  }
}

TEST_F(TrafficTest, AGroupsLimitCountsAllWithinIt) {
  Stand("Spawn Point");
  auto& outer = The<PathFollowerTrackGroup>("Helicopter");
  auto& road = The<PathFollowerTrack>("Road");
  auto& car = The<NetworkPathFollower>("Road/Car");
  host.In([&] {
    auto* inner = NewObject("Inner")->AddComponent<PathFollowerTrackGroup>();
    // Both directions are linked by hand, group to parent and track to group, since the groups
    // count downwards and ask upwards.
    inner->parentGroup = &outer;
    outer.Childs.Add(inner);
    road.group = inner;
    inner->Tracks.Add(&road);
  });
  NetworkPathFollower& helicopter = Send("Helicopter/Aircraft");
  // The car leaves by itself, and only once the helicopter has landed, because the outer group
  // counts the followers of both.
  ASSERT_TRUE(RunUntil([&] { return car.IsFollowing(); }, 16));
  EXPECT_FALSE(helicopter.IsFollowing());
  EXPECT_EQ(outer.ActiveFollowers(), 1);
  EXPECT_GT(outer.NextDeparture(), host.In([] { return Clock::Real(); }) + 4) << "the inner one's pause holds for both";
}

TEST_F(TrafficTest, TheHelicopterBlowsAwayWhoDoesNotDive) {
  AI_Controller &standing = Stand("Helicopter", {0, 0, -1}), &diving = Stand("Helicopter", {0, 0, 1});
  Send("Helicopter/Aircraft");
  Run(3);
  host.In([&] { diving.hero->Input->Dive.Set(true); });
  Run(1);
  // The dive gets a second to take effect before the places are noted, so its own movement isn't
  // measured as wind.
  const Vector3 starts[] = {At(standing), At(diving)};
  Run(4.5);
  EXPECT_GT(Distance(At(standing), starts[0]), 2);
  EXPECT_LT(Distance(At(diving), starts[1]), 1);
}

}  // namespace
}  // namespace game
