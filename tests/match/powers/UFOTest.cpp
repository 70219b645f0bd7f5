/*
 * Flies the saucer and works its beam: what it lifts, whom it credits, how the ride ends and where
 * the bounds stop it. TakeOff mounts and climbs, Saucer reads the craft's place, and Put clones
 * props into the host's world. Inputs set with Set stay held until they are changed, so a test can
 * keep the beam on while it steers.
 */
#include "match/powers/ufo/UFO.h"

#include "EveryPower.h"
#include "RideMatch.h"
#include "engine/graphics/Camera.h"
#include "match/hero/controls/NetworkInput.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

INSTANTIATE_TEST_SUITE_P(UFO, EveryPower,
                         testing::Values(PowerCase{
                             .heroId = "h_alien",
                             .shows = [](Hero& user, Hero&) { return RideMatch::IsDrawnAs(user, "Ship"); },
                             .isUsedByBots = false}));

struct UFOTest : RideMatch {
  // Measured from kMiddle, so tests that compare it with world bounds add kMiddle.z again.
  Vector3 Saucer() { return PowerOf<UFO>(ann).GetTransform()->Position() - kMiddle; }
  void TakeOff() {  // to 3 m
    Mount(kStep);
    Press(ann->Input->Jump, 0.8);
    Run(0.2);
  }
  template <class T>
  Ref<T> Put(const char* path, Vector3 place) {
    return host->In([&] { return Clone(Resources::Load<T>(path), kMiddle + place, Quaternion()); });
  }
};

TEST_F(UFOTest, TheBeamLiftsOpponentsAndThingsButNoFriends) {
  Begin("h_alien", Bare, 1.5f);
  // The mate is as far from the saucer as bob, 1.5 m, so only the team can keep him on the ground.
  // Dan is an opponent, but at 2.5 m he stands outside the beam.
  Ref<Hero> mate = &AddHero("cat", 1, {-1.5f, 0, 0}), outside = &AddHero("dan", 2, {0, 0, 2.5f});
  Ref<RigidBody> crate = Put<RigidBody>("Prefabs/Rooftop/Crate", {0, 0.3f, -1.2f});
  TakeOff();
  Set(ann->Input->Lift, true);
  Press(ann->Input->Jump, 0.6);
  Run(0.4);
  EXPECT_NEAR(Saucer().y, 4.9, 0.3);
  EXPECT_LT(Distance(PlaceOf(bob), Saucer() - Vector3(0, 1.5f, 0)), 0.7);
  EXPECT_GT(crate->GetTransform()->Position().y, 2.5);
  EXPECT_LT(std::max(PlaceOf(mate).y, PlaceOf(outside).y), 0.7);

  // Carries bob along in the beam until he hangs over the shaft. Letting go makes him fall, and
  // the kill must go to ann although she never struck him.
  Drive(0, 1, 0.92);
  Run(0.3);
  Ref<PlayerData> credited;
  auto onKilled = [&](const Hit& hit) {
    if (hit.victim == Record(*host, "bob")) credited = hit.attacker;
  };
  host->In([&] { ModeEventsBase::OnPlayerKilled->Add(ann.Get(), onKilled); });
  Set(ann->Input->Lift, false);
  Run(1.2);
  EXPECT_TRUE(credited == Record(*host, "ann")) << "he is dropped into the shaft";
}

TEST_F(UFOTest, ALowBeamPressesNobodyIntoTheFloor) {
  Begin("h_alien", Bare, 1.5f);
  Mount();
  // A lifted hero hangs about 1.5 m below the craft. After so short a climb that point would lie
  // near or under the floor, and he must not be pushed down to it.
  Press(ann->Input->Jump, 0.1);
  Press(ann->Input->Lift, 1);
  Drive(-1, 0, 0.3);
  Run(1.5);
  EXPECT_NEAR(PlaceOf(bob).y, 0.55, 0.08);
}

TEST_F(UFOTest, AChickenIsCarriedOnlyWhileItIsInTheBeam) {
  Begin("h_alien");
  TakeOff();
  Ref<ChickenObject> chicken = Put<ChickenObject>("Prefabs/Modes/Chicken/Chicken", {0, 0.4f, 0});
  // A reference into the chicken, so each check below reads the present state and not a copy.
  const LiftedByInfo& lifted = chicken->LiftedBy;
  auto moveTo = [&](Vector3 place) {
    host->In([&] { chicken->GetTransform()->SetPosition(kMiddle + place); });
    Run(0.3);
  };
  Set(ann->Input->Lift, true);
  Run(0.3);
  EXPECT_TRUE(lifted.CurrentlyPickedUpBy == ann);
  EXPECT_GT(chicken->GetTransform()->Position().y, 1.2);
  moveTo({0, 0.4f, 2.6f});
  EXPECT_FALSE(lifted.CurrentlyPickedUpBy) << "it has slipped out";
  moveTo({0, 0.4f, 0});
  ASSERT_TRUE(lifted.CurrentlyPickedUpBy == ann);
  Dismount();
  EXPECT_FALSE(lifted.CurrentlyPickedUpBy);
  // Who dropped it is remembered after the beam has let go.
  EXPECT_TRUE(lifted.PreviouslyDroppedUpBy == ann);
}

TEST_F(UFOTest, PunchesHurtThePilotAndAnythingElseBringsHerDown) {
  Begin("h_alien", Bare, 1.3f);
  Run(1.7);  // he begins to aim
  Mount();
  // Bob walks towards her between punches and stops at the first that hurts, after six tries at
  // most.
  for (int punch = 0; punch < 6 && LossOf(ann) == 0; ++punch) {
    bob->Input->Horizontal = -0.5f;
    Press(bob->Input->Hit);
    Run(0.3);
  }
  bob->Input->Horizontal = 0;
  EXPECT_GT(LossOf(ann), 0);
  Run(0.2);
  EXPECT_TRUE(IsRiding(ann));

  // Only 2 points of damage, so it is the type and not the amount that ends the ride.
  host->In([&] { ann->Status->AddDamage(DamageInfo::Create(bob, DamageType::Fire, {}, 2)); });
  // Gives the fall time to happen, as RunUntil would otherwise find her still riding at once. She
  // stays down for 1.94 s in all and rides again by 2.14 s without another press.
  Run(0.04);
  EXPECT_FALSE(RunUntil([&] { return IsRiding(ann); }, 1.9));
  EXPECT_FALSE(PowerOf<UFO>(ann).CanBeUsed());
  Run(0.2);
  EXPECT_TRUE(IsRiding(ann));
}

TEST_F(UFOTest, StaysNearTheGroundAndInsideTheBounds) {
  Begin("h_alien");
  TakeOff();
  Drive(0, -1, 2);
  EXPECT_NEAR(Saucer().z + kMiddle.z, -7.1 - 5, 0.2);

  Respawn();
  SetBounds({-13, -3, -10}, {13, 6, 10});
  // Held from before the mount, so she climbs all the while and meets the upper bound: 6 - 1.15 =
  // 4.85.
  Set(ann->Input->Jump, true);
  Mount(1);
  Drive(0, -1, 2);
  EXPECT_NEAR(Saucer().y, 6 - 1.15, 0.15);
  EXPECT_NEAR(Saucer().z + kMiddle.z, -10 + 1.15, 0.15);
}

TEST_F(UFOTest, HoversWhereItTakesOffOverAGap) {
  Begin("h_alien");
  host->In([&] { MoveHero(*ann, {30, 2, 0}); });
  Mount(0.5);
  EXPECT_NEAR(Saucer().x, 30, 0.1);
}

TEST_F(UFOTest, ThePilotsCameraStaysWithHerAndHerSteeringHelpReturns) {
  Begin("h_alien", Dedicated);
  auto isAssisted = [&] { return annsPeer->In([] { return (*NetworkPlayer::Local)->Input->SteeringAssist; }); };
  auto cameraDrops = [&] { return annsPeer->In([] { return Camera::MainOrAny()->GetTransform()->Position().y < 3; }); };
  // The ride ends once by a second tap and once by the loss of her character on the host. Both
  // ways must give the steering help back and keep the camera at 3 m or higher.
  for (bool isDestroyed : {false, true}) {
    Tap("Super");
    EXPECT_FALSE(RunUntil(cameraDrops, 0.5));
    EXPECT_FALSE(isAssisted());
    isDestroyed ? host->In([&] { ann->Character()->NetworkDestroy(); }) : Tap("Super");
    EXPECT_FALSE(RunUntil(cameraDrops, 2.4));
    EXPECT_TRUE(isAssisted());
  }
}

TEST_F(UFOTest, DISABLED_Film) {
  Begin("h_alien", Hosted, 2.5f);
  filmDistance = 12;
  Tap("Super");
  Film(2, 0.16);
  Touch("Jump", true);
  Film(1, 0.6);
  Touch("Jump", false);
  Steer({1, 0});
  Film(1, 0.25);
  Steer({});
  Touch("Lift", true);
  Film(3, 0.14);
  Touch("Jump", true);
  Steer({0, 1});
  Film(1, 0.3);
  Touch("Jump", false);
  Film(1, 0.5);
  Steer({});
  Tap("Super");
  Film(3, 0.14);
  SaveFilm("ufo-beam");
}

}  // namespace
}  // namespace game
