/*
 * Puts the three powers that carry their hero in a shell, a shark or a ship through the same
 * tests. A ride lasts while Super is held: Mount presses it, Push and Drive work the stick, and
 * Dismount lets go, after which the body must stand again in a free place. Whether she rides is
 * read from the host's physics, and what is drawn from the clients' models.
 */
#include "RideMatch.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/power/Superpower.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/presentation/PlayerRendererComponents.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

struct RideCase {
  const char *heroId, *meshName;
  float speed;
};
// googletest finds this by the type of its argument and shows the hero's name in place of the raw
// bytes.
void PrintTo(const RideCase& ride, std::ostream* out) { *out << ride.heroId; }

struct EveryRide : RideMatch, testing::WithParamInterface<RideCase> {
  void Begin(Stage stage = Bare, float distance = -5) { RideMatch::Begin(GetParam().heroId, stage, distance); }
};
INSTANTIATE_TEST_SUITE_P(Rides, EveryRide,
                         testing::Values(RideCase{"h_turtle", "Shell", 9}, RideCase{"h_shark", "Shark", 9},
                                         RideCase{"h_alien", "Ship", 5}));

TEST_P(EveryRide, CarriesTheWholeBodyAndGivesItBackStanding) {
  Begin(Watched);
  Mount();
  EXPECT_FALSE(ann->Status->collectEnergy);
  Drive(1, 0, 0.4);
  Run(0.4);
  ASSERT_TRUE(IsRiding(ann));
  Vector3 place = PlaceOf(ann);
  // Even the slowest ride, at 5 m/s, covers about 2 m in the 0.4 s of driving. That the head is
  // within 0.6 m of the pelvis below shows the body folded up inside.
  EXPECT_GT(place.x, 1.5);
  EXPECT_LT(Distance(ann->Body->Head.Position(), ann->Body->Pelvis.Position()), 0.6);
  Ref<Hero> seen = On(*bobsPeer, ann);
  EXPECT_LT(Distance(seen->BreastPosition(), ann->BreastPosition()), 0.1);
  EXPECT_TRUE(bobsPeer->In([&] { return IsDrawnAs(*seen, GetParam().meshName); }));

  Dismount(1.2);
  EXPECT_LT(Distance(PlaceOf(ann), Vector3(place.x, 0.55f, place.z)), 0.35);
  EXPECT_GT(ann->Body->Head.Position().y, 0.95);
  EXPECT_TRUE(ann->Status->collectEnergy);
  EXPECT_FALSE(seen->Refs->rendering->IsHidden());
}

TEST_P(EveryRide, IsAsFastAtAnyFrameRate) {
  Begin();
  host->In([] { HeroStage::AddGround({0, 20, 0}, {100, 1, 100}); });
  for (double rate : {20, 60, 144}) {
    Respawn();
    host->In([&] { MoveHero(*ann, {0, 20, 0}); });
    Mount();
    Push(1, 0);
    // Steps the world itself, as the length of a frame has to vary: 20 frames of 1/20 s or 144 of
    // 1/144 s make the same second. The first second takes up the start, and only the way covered
    // in the next one is compared with the speed.
    auto second = [&] {
      for (int frame = 0; frame < rate; ++frame) host->In([&] { host->world.Frame(1 / rate); });
      return PlaceOf(ann).x;
    };
    float from = second();
    EXPECT_NEAR(second() - from, GetParam().speed, 0.2) << rate;
  }
}

TEST_P(EveryRide, FreesFromAGripAndEndsWithTheEnergy) {
  Begin(Bare, 0.8f);
  Run(1.7);  // he begins to aim
  Set(bob->Input->Lift, true);
  auto isHeld = [&] { return bool(ann->Status->LiftedBy.CurrentlyPickedUpBy); };
  ASSERT_TRUE(RunUntil(isHeld, 3));
  // Enough for a short ride only: it must still go on after 0.3 s and be over within 0.3 s more.
  // It ends with about 5 left and not at zero, so some 7 are spent.
  host->In([&] { ann->Status->SetEnergy(12); });
  Mount(kStep);
  EXPECT_FALSE(bob->Body->HoldsSomething());
  EXPECT_FALSE(RunUntil(isHeld, 0.3));
  EXPECT_TRUE(IsRiding(ann));
  EXPECT_TRUE(RunUntil([&] { return !IsRiding(ann); }, 0.3));
  EXPECT_NEAR(EnergyOf(ann), 5, 0.4);
}

TEST_P(EveryRide, NeverLeavesItsHeroInsideTheScenery) {
  Begin();
  host->In([] { HeroStage::AddGround(kMiddle + Vector3(3, 3.5f, 0), {4, 2, 3}); });  // 1.5 m above the floor
  host->In([] { HeroStage::AddGround(kMiddle + Vector3(3.5f, 2, 0), {3, 2, 3}); });  // a wall, from 2 m on
  Mount();
  // At 5 m/s this would lead to 2.25 m and at 9 m/s to 4.05 m, both beyond the wall's face at 2 m.
  // So each ride is pressed against the wall, under the low slab, when she gets off.
  Drive(1, 0, 0.45);
  Dismount(1);
  EXPECT_LT(PlaceOf(ann).x, 2);
  EXPECT_NEAR(PlaceOf(ann).y, 0.5, 0.15);
}

TEST_P(EveryRide, ComesOutBesideWhatHasComeMeanwhile) {
  for (const char* layer : {"Mover", "Dynamic"}) {
    SCOPED_TRACE(layer);
    // The stage is built once. The second layer only needs new heroes, which is also why the tower
    // is destroyed at the end of each pass.
    layer == std::string("Mover") ? Begin() : Respawn();
    Mount(0.6);
    const Vector3 place = PlaceOf(ann);
    Ref<Object> tower = host->In([&] {
      Object* post = HeroStage::AddGround(kMiddle + place + Vector3(0, 2, 0), {0.6f, 4, 0.6f})->GetObject();
      post->SetLayer(Layers::Index(layer));
      return post;
    });
    Dismount(0.6);
    // The tower reaches 0.3 m from its middle, so the pelvis must come out at least 0.15 m clear
    // of its side. The walk that follows shows that she isn't stuck to it.
    EXPECT_GT(Length((PlaceOf(ann) - place) * Vector3(1, 0, 1)), 0.45f);
    Push(1, 0);
    EXPECT_TRUE(RunUntil([&] { return Length((PlaceOf(ann) - place) * Vector3(1, 0, 1)) > 1.5f; }, 2)) << "it is free";
    Push(0, 0);
    host->In([&] { DestroyNow(tower); });
  }
}

TEST_P(EveryRide, IsInTheKillCamOfAClient) {
  Begin(Watched);
  Mount(0.5);
  Ref<Hero> seen = On(*bobsPeer, ann);
  auto isDrawn = [&] { return bobsPeer->In([&] { return IsDrawnAs(*seen, GetParam().meshName); }); };
  bobsPeer->In([&] { SuperCoolEffect::Inst()->Play(true, 0.2f, false, {seen->GetTransform()}); });
  EXPECT_TRUE(isDrawn());
  Run(0.3);
  // With nobody in the list the ride must vanish at once, whereas it stayed while its hero was
  // listed. Afterwards the ride has to come back, but not the hero's own mesh, which was hidden
  // before the effect began.
  bobsPeer->In([&] { SuperCoolEffect::Inst()->Play(true, 0.2f, false, {}); });
  EXPECT_FALSE(isDrawn());
  Run(0.3);
  EXPECT_TRUE(isDrawn());
  EXPECT_FALSE(seen->Refs->skinnedMeshRenderer->IsEnabled());
}

TEST_P(EveryRide, IsSeenByWhoJoinsMeanwhile) {
  Begin();
  Mount();
  Peer& late = Join("cat");
  late.In([] { net::NetworkServer::OverrideHeadlessValue(false); });
  Run(1);
  Ref<Hero> seen = On(late, ann);
  ASSERT_TRUE(seen);
  EXPECT_TRUE(late.In([&] { return IsDrawnAs(*seen, GetParam().meshName); }));
}

TEST_P(EveryRide, IsLeftAloneByBots) {
  Begin(Bare, 3);
  host->In([&] { PlayerData::FindById("ann")->Get<AI_Controller>()->disableUntil = 0; });
  EXPECT_FALSE(RunUntil([&] { return IsRiding(ann); }, 3));
}

// The ray is on its way when she mounts; later it could not choose her.
TEST_P(EveryRide, GoesOnWhileItsHeroShrinksAndGrows) {
  Begin(Watched);
  // Changed before AddUser, since that makes eve's power. The shrinking then ends soon enough for
  // her to grow back during the second ride.
  host->In([] { SuperpowerConfig::Get("h_axolotl", 0)->data.Set("properties", R"({"shrinkDuration": 1})"); });
  Press(AddUser("eve", "h_axolotl", 2, {0, 0, 2}).Input->Super);
  auto keepRiding = [&](double seconds) {
    // A full store each time, or the ride would end for want of energy before the body has changed
    // its size.
    host->In([&] { ann->Status->SetEnergy(100); });
    Mount(seconds);
  };
  keepRiding(3.6);
  ASSERT_EQ(ann->Body->scale, 0.5);
  ASSERT_TRUE(IsRiding(ann));
  Drive(1, 0, 0.3);
  Run(0.2);
  EXPECT_GT(PlaceOf(ann).x, 1);
  Ref<Hero> seen = On(*bobsPeer, ann);
  EXPECT_TRUE(bobsPeer->In([&] { return IsDrawnAs(*seen, GetParam().meshName); }));

  Dismount(1);
  EXPECT_FALSE(IsRiding(ann));
  EXPECT_NEAR(PlaceOf(ann).y, 0.27, 0.06) << "the small body stands";
  keepRiding(2.2);
  EXPECT_EQ(ann->Body->scale, 1);
  EXPECT_TRUE(IsRiding(ann));
  Dismount(1.2);
  EXPECT_NEAR(PlaceOf(ann).y, 0.55, 0.08);
  EXPECT_EQ(seen->Syncher()->Scale(), 1);
  int simulated = 0;
  // Counts the parts that physics moves. A body left over from the other size, or a ride still
  // simulated, would raise the number above 18.
  for (const Ref<RigidBody>& part : ann->GetAllInChildren<RigidBody>(ActiveOnly)) simulated += !part->IsKinematic();
  EXPECT_EQ(simulated, 18) << "one body";
}

}  // namespace
}  // namespace game
