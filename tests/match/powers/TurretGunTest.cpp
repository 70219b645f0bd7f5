/*
 * Plants the turret in a match and checks whom it shoots at, where it may stand, how long it
 * counts as planted and what other peers see of it. The fixture finds the turret in one peer's
 * scene and measures how far its gun is off a hero. Most tests press Super, run the clock and then
 * read bob's loss of health or the turret's state, which goes from Starting through Active and
 * Disabling to Idle.
 */
#include "EveryPower.h"
#include "SeizeMatch.h"
#include "engine/graphics/Renderer.h"
#include "match/hero/AimDriver.h"
#include "match/hero/power/Superpower.h"
#include "match/powers/turret/TurretGunController.h"
#include "match/powers/turret/TurretGunProjectile.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

using TurretState = TurretGunController::TurretState;

// Looks in the scene of the peer it is called in, whoever the heroes are, so a test that asks
// about bob's view wraps it in bobsPeer->In.
bool IsShooting(Hero&, Hero&) { return bool(Scenes::Find<TurretGunProjectile>()); }

INSTANTIATE_TEST_SUITE_P(TurretGun, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_racoon",
                                                   .shows = IsShooting,
                                                   .lasts = 2,
                                                   .lingers = 4,  // a miss flies far
                                                   .properties = R"({"maxLifetime": 1.2})"}));

struct TurretGunTest : SeizeMatch {
  // Null while that peer has no turret, which the tests use as the sign that planting was refused.
  static Ref<TurretGunController> Turret(Peer& peer) {
    return peer.In([] { return Scenes::Find<TurretGunController>(); });
  }
  float AngleTo(Peer& peer, const Ref<Hero>& hero) {  // level
    // Multiplying by (1, 0, 1) drops the height, so a gun that is tilted up or down but turned the
    // right way counts as 0 degrees off.
    Transform& gun = *Turret(peer)->aimTurret;
    Vector3 level(1, 0, 1);
    return Angle(gun.Forward() * level, (hero->Body->Breast.Position() - gun.Position()) * level);
  }
};

TEST_F(TurretGunTest, TurnsAtItsSpeedAndHurtsTheNearestOpponentThatItMaySee) {
  Begin("h_racoon", Watched, 4, R"({"projectileHitImpulseForce": 0})");
  // All three stand nearer than bob, who is 4 m away: mate at about 1.6 m is on ann's team, unseen
  // is ignored by aiming, and fallen is knocked out. If one of these rules failed, the turret
  // would turn to the wrong hero.
  Ref<Hero> mate = &AddHero("mate", 1, {1, 0, 1.3f}), unseen = &AddHero("unseen", 2, {1, 0, -1.3f});
  Ref<Hero> fallen = &AddHero("fallen", 2, {-1, 0, 0});
  KnockOut(fallen);
  host->In([&] { AimDriver::AddToIgnored(unseen.Get()); });
  Press(ann->Input->Super);
  // Faces the gun away from bob, about 180 degrees off. Some 90 are left after 1.05 s, which shows
  // that it turns at a limited speed and doesn't snap round.
  host->In([&] { Turret(*host)->aimTurret->SetRotation(Euler(0, -90, 0)); });
  Run(1.05);
  EXPECT_NEAR(AngleTo(*host, bob), 90, 20);
  ASSERT_TRUE(RunUntil([&] { return LossOf(bob) > 0; }, 2));
  EXPECT_LT(AngleTo(*bobsPeer, bob), 12);
  EXPECT_NEAR(LossOf(bob), Record(*host, "ann")->AttackValue, 1);
  EXPECT_EQ(bob->Status->LastDamage.aggressor, ann);

  // At about 2.95 m she is nearer than bob, but comes when he is already the target. She is hurt
  // only after he is knocked out.
  Ref<Hero> nearer = &AddHero("nearer", 2, {2.6f, 0, 1.4f});
  Run(0.6);
  EXPECT_EQ(LossOf(mate) + LossOf(unseen) + LossOf(nearer), 0) << "it keeps its target";
  KnockOut(bob);
  EXPECT_TRUE(RunUntil([&] { return LossOf(nearer) > 0; }, 2));
}

TEST_F(TurretGunTest, IsNotPlantedBelowARaisedGate) {
  Begin("h_racoon");
  Ref<Object> gate = host->In([] {
    Object* grating = HeroStage::AddGround(kMiddle + Vector3(0, 2.5f, 0), {8, 0.6f, 8})->GetObject();
    grating->SetLayer(Layers::Index("Mover"));
    return grating;
  });
  Press(ann->Input->Super);
  EXPECT_FALSE(Turret(*host));
  // The same press works once the gate is gone, so nothing else had stopped the first one.
  host->In([&] { DestroyNow(gate); });
  Run(0.5);
  Press(ann->Input->Super);
  EXPECT_TRUE(Turret(*host));
}

TEST_F(TurretGunTest, HurtsNobodyBehindAWallOrBeyondItsFullRadius) {
  Begin("h_racoon", Watched, 3.5f, R"({"maxRadius": 3})");
  AddWall({2.4f, 1, 0}, {0.2f, 2, 3});
  Press(ann->Input->Super);
  // Waits until a shot is seen, or bob's full health would prove nothing about the wall.
  EXPECT_TRUE(RunUntil([&] { return bobsPeer->In([&] { return IsShooting(*ann, *bob); }); }, 2));
  Run(1.5);
  EXPECT_EQ(LossOf(bob), 0);

  // With bob gone, the hero on the slab is the only opponent left. One second passes before the
  // check, so that earlier shots aren't taken for new ones.
  host->In([&] { bob->Character()->NetworkDestroy(); });
  AddWall({-1, 2, 0}, {1, 0.2f, 1});
  AddHero("above", 2, {-1, 2.11f, 0});
  Run(1);
  EXPECT_FALSE(RunUntil([&] { return bobsPeer->In([] { return bool(Scenes::Find<TurretGunProjectile>()); }); }, 1));
}

TEST_F(TurretGunTest, ItsHitsPushAndLeaveTheBodyWhole) {
  Begin("h_racoon", Bare, 2.6f);
  Press(ann->Input->Super);
  float farthest = 0, pushed = 0;
  for (int step = 0; step < 400; ++step) {
    // Revived before each frame, so that he takes hits through all 400 steps and the two maxima
    // cover the whole time.
    Revive(bob);
    Frame();
    pushed = std::max(pushed, Length(bob->Body->Breast.rigid->Velocity()));
    for (BodyPart* part : bob->Body->All)
      farthest = std::max(farthest, Distance(part->Position(), bob->Body->Pelvis.Position()));
  }
  EXPECT_GT(pushed, 2);
  EXPECT_LT(farthest, 1.6f);
}

TEST_F(TurretGunTest, CountsUntilItHasFoldedAndIsThenPlantedAgain) {
  Begin("h_racoon", Bare, -4.5f, R"({"maxLifetime": 1})");
  // Tells whether the press was accepted by whether it cost energy. Filling up to 100 first means
  // that a refusal can't come from a lack of it.
  auto plant = [&] {
    host->In([&] { ann->Status->SetEnergy(100); });
    Press(ann->Input->Super);
    Frame();
    return EnergyOf(ann) < 100;
  };
  ASSERT_TRUE(plant());
  Ref<TurretGunController> turret = Turret(*host);
  // With a lifetime of 1 s, steps of 0.72 s land in one state after the other: roughly 0 is
  // Starting, 0.72 Active, 1.44 Disabling, and by 2.16 it has folded.
  for (TurretState state : {TurretState::Starting, TurretState::Active, TurretState::Disabling}) {
    EXPECT_EQ(turret->State(), state);
    EXPECT_FALSE(plant());
    EXPECT_FALSE(ann->Status->superpower->CanBeUsed()) << "her button says so";
    Run(0.72);
  }
  EXPECT_FALSE(turret->GetTransform()->Child(0)->GetObject()->IsActive());
  EXPECT_TRUE(plant());
  // The reference still points to the first turret, so planting again restarts that one.
  EXPECT_EQ(turret->State(), TurretState::Starting);
}

TEST_F(TurretGunTest, IsNotPlantedOnALiftNorBelowIt) {
  arena = "SpaceStation";
  Begin("h_racoon", Bare, -3);
  Ref<Transform> deck = host->In([] { return Scenes::FindObject("Lift")->GetTransform()->FindChild("Deck"); });
  auto isUp = [&] { return deck->Position().y > 2.5f; };
  // Tries the lift low and then high; a refused press must leave the energy at 100 both times.
  for (bool wasUp : {false, true}) {
    ASSERT_TRUE(RunUntil([&] { return isUp() == wasUp; }, 9));
    PutOn(deck, ann);
    Press(ann->Input->Super);
    EXPECT_FALSE(Turret(*host));
    EXPECT_EQ(EnergyOf(ann), 100);
  }
  // The lift still has to travel all the way down and up, with nothing left in its path.
  EXPECT_TRUE(RunUntil([&] { return deck->Position().y < 0.1f; }, 9));
  EXPECT_TRUE(RunUntil(isUp, 9));
}

TEST_F(TurretGunTest, WhoJoinsLateSeesItAimAndFoldInHisSidesColour) {
  Begin("h_racoon", Watched, 3.5f, R"({"maxLifetime": 3, "projectileHitImpulseForce": 0})");
  Press(ann->Input->Super);
  Run(1);
  Peer& late = JoinLate(1);
  Run(1);
  EXPECT_TRUE(Turret(late)->aimTurret->GetObject()->IsActiveInHierarchy());
  EXPECT_TRUE(Turret(late)->UseBlueColor);
  EXPECT_LT(AngleTo(late, bob), 15);
  ASSERT_TRUE(RunUntil([&] { return Turret(*host)->State() == TurretState::Disabling; }, 2));
  Run(0.2);
  EXPECT_EQ(Turret(late)->State(), TurretState::Disabling);
  Run(0.6);
  EXPECT_EQ(Turret(late)->State(), TurretState::Idle);
}

TEST_F(TurretGunTest, AShotAtAnUnknownOrganIsAMiss) {
  Begin("h_racoon", Watched);
  Press(ann->Input->Super);
  Run(0.8);
  // The index fits no body part. The shot must still be seen on bob's peer, but hurt nobody.
  host->In([&] { Turret(*host)->RpcFire.Everywhere(200); });
  EXPECT_TRUE(RunUntil([&] { return bobsPeer->In([&] { return IsShooting(*ann, *bob); }); }, 0.1));
  Run(0.2);
  EXPECT_EQ(LossOf(bob), 0);
}

TEST_F(TurretGunTest, StaysInTheKillCamOfItsVictim) {
  Begin("h_racoon", Watched);
  // Leaves him 5 health, so that the next hit finishes him and starts the effect on his peer.
  host->In([&] { bob->Status->AddDamage(DamageInfo::Create({}, DamageType::Magic, {}, bob->Status->maxHealth - 5)); });
  Press(ann->Input->Super);
  ASSERT_TRUE(RunUntil([&] { return bobsPeer->In([] { return SuperCoolEffect::IsPlayingNow(); }); }, 3));
  EXPECT_TRUE(Turret(*bobsPeer)->aimTurret->GetInChildren<Renderer>()->isDrawn);
}

// GoogleTest skips names that begin with DISABLED_ unless it is told to run them, so the film is
// made only on request.
TEST_F(TurretGunTest, DISABLED_Film) {
  Begin("h_racoon", Hosted, 3.4f, R"({"maxLifetime": 3})");
  Tap("Super");
  Film(3, 0.16);
  Run(1.1);
  Film(5, 0.07);
  filmDistance = 20;
  Film(2, 0.4);
  filmDistance = 9;
  RunUntil([&] { return Turret(*host)->State() == TurretState::Disabling; }, 5);
  Film(2, 0.2);
  SaveFilm("turret");
}

}  // namespace
}  // namespace game
