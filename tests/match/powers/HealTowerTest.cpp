/*
 * Stages small matches around the tower that ann's h_shaman plants, and checks whom it heals,
 * where it may stand, how long it lasts, who can knock it down and what clients see of it. Begin
 * sets the scene, Plant pays for and presses Super, and Tower then looks the result up. Rules are
 * tested on the host, inside host->In, while clients are only read. Positions count from kMiddle,
 * where ann stands; with room in front of her the tower lands about 1 away along x.
 */
#include "EveryPower.h"
#include "SeizeMatch.h"
#include "engine/graphics/Particles.h"
#include "engine/physics/Collider.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/powers/healtower/HealTowerController.h"

namespace game {
namespace {

// Neither hero is looked at: a tower counts whoever planted it, but only once its wave has live
// particles, so merely standing is not enough.
bool IsPulsing(Hero&, Hero&) {
  for (HealTowerController& tower : *HealTowerController::Spawned)
    if (tower.GetTransform()->FindChild("Body/Wave")->Get<ParticleSystem>()->ParticleCount() > 0) return true;
  return false;
}

// The short lifetime lets the tower vanish within the 2 s that PowerCase grants by default for
// leftovers.
INSTANTIATE_TEST_SUITE_P(HealTower, EveryPower,
                         testing::Values(PowerCase{
                             .heroId = "h_shaman", .shows = IsPulsing, .properties = R"({"maxLifetime": 1})"}));

struct HealTowerTest : SeizeMatch {
  // The search runs inside the peer because each has its own copy: bob's client and the host hold
  // different objects.
  static Ref<HealTowerController> Tower(Peer& peer) {
    return peer.In([] { return Scenes::Find<HealTowerController>(); });
  }
  // Energy is refilled on each call, so a test can plant repeatedly although one tower costs 75.
  void Plant() {
    host->In([&] { ann->Status->SetEnergy(100); });
    Press(ann->Input->Super);
    Frame();
  }
  // The damage names nobody as its source and scales with the hero's health: a share of 0.5 takes
  // half from anyone.
  void Wound(const Ref<Hero>& hero, float share) {
    host->In([&] {
      hero->Status->AddDamage(DamageInfo::Create({}, DamageType::Magic, {}, hero->Status->maxHealth * share));
    });
  }
  float HealthOfTower() {
    return host->In([&] { return Tower(*host)->Health(); });
  }
};

// The tower stands near x = 1, so above and bob are about 2 away, inside the radius of 2.5, and
// far is 3 away. Only above and ann are healed: bob is an opponent and the dead stay dead.
TEST_F(HealTowerTest, HealsItsTeamWithinALevelRadiusUpToFullHealth) {
  Begin("h_shaman", Bare, 3, R"({"maxRadius": 2.5})");
  Ref<Hero> dead = &AddHero("dead", 1, {0, 0, 1.5f});
  Kill(dead);
  // The slab's top is at 3 + 0.2 / 2 = 3.1, just below the hero put at 3.11. Height must not
  // count, or the tower could not reach him.
  AddWall({3, 3, 0}, {1.5f, 0.2f, 1.5f});
  Ref<Hero> above = &AddHero("above", 1, {3, 3.11f, 0}), far = &AddHero("far", 1, {-2, 0, 0});
  for (const Ref<Hero>& hero : {above, far, bob}) Wound(hero, 0.5f);
  // Less than the 0.15 that three pulses give back, so ann shows that healing stops at full
  // health.
  Wound(ann, 0.07f);
  Plant();
  Run(1.1);
  auto lostShare = [&](const Ref<Hero>& hero) { return LossOf(hero) / hero->Status->maxHealth; };
  EXPECT_NEAR(lostShare(above), 0.35f, 0.001f) << "three pulses";
  EXPECT_EQ(lostShare(ann), 0);
  EXPECT_EQ(lostShare(far), 0.5f);
  EXPECT_EQ(lostShare(bob), 0.5f);
  EXPECT_EQ(lostShare(dead), 1);
}

TEST_F(HealTowerTest, OneStandsAtATimeAndIsPlantedAgainByTheNextHero) {
  Begin("h_shaman", Bare, 3, R"({"maxLifetime": 2})");
  Plant();
  Ref<HealTowerController> tower = Tower(*host);
  EXPECT_LT(Distance(tower->GetTransform()->Position(), kMiddle + Vector3(1, 0, 0)), 0.35f);
  EXPECT_EQ(EnergyOf(ann), 25);
  Respawn();
  Plant();
  // The first tower still stands, so this press plants nothing and costs nothing.
  EXPECT_EQ(EnergyOf(ann), 100);
  EXPECT_FALSE(RunUntil([&] { return !tower->IsActive(); }, 1.3));
  EXPECT_TRUE(RunUntil([&] { return !tower->IsActive(); }, 0.3));
  EXPECT_FALSE(tower->Get<Collider>()->IsEnabled());
  // The old reference comes alive again and the count stays 1: the tower is reused, not spawned
  // anew.
  Plant();
  EXPECT_TRUE(tower->IsActive());
  EXPECT_EQ(host->In([] { return HealTowerController::Spawned->Count(); }), 1);
}

TEST_F(HealTowerTest, IsPlantedOnlyWhereThereIsRoom) {
  Begin("h_shaman");
  // Fills x from 0.9 to 1.5, just where the tower would go.
  AddWall({1.2f, 1, 0}, {0.6f, 2, 4});
  Plant();
  EXPECT_LT(Tower(*host)->GetTransform()->Position().x, kMiddle.x - 0.5f) << "behind her";
  // Switched off by hand, so that only the lack of room can prevent the next planting.
  host->In([&] { Tower(*host)->SetIsActive(false); });
  AddWall({-1.2f, 1, 0}, {0.6f, 2, 4});
  for (float z : {-1.2f, 1.2f}) AddWall({0, 1, z}, {4, 2, 0.6f});
  Plant();
  EXPECT_FALSE(Tower(*host)->IsActive());
  EXPECT_EQ(EnergyOf(ann), 100);
}

TEST_F(HealTowerTest, ASmallOneSetsItUp) {
  Begin("h_shaman");
  host->In([&] {
    // Her physical body and her synched scale are both halved; the tower must still land at the
    // full distance.
    Ref<HeroPhysicsScaler> scaler = HeroPhysicsScaler::Get(ann.Get());
    scaler->CreateScaledBody(0.5f);
    scaler->ScaleBody(0.5f, ann->Body->Pelvis.Position());
    ann->Syncher()->SetScale(0.5f);
  });
  Run(1);
  Plant();
  ASSERT_TRUE(Tower(*host));
  EXPECT_LT(Distance(Tower(*host)->GetTransform()->Position(), kMiddle + Vector3(1, 0, 0)), 0.35f);
}

TEST_F(HealTowerTest, OpponentsPunchItDownAndFriendsDoNot) {
  // bob is 1.9 from ann and so about 0.9 from the tower, and the long lifetime leaves only damage
  // to end it.
  Begin("h_shaman", Watched, 1.9f, R"({"maxLifetime": 1000})");
  Plant();
  Ref<HealTowerController> tower = Tower(*host);
  host->In([&] {
    tower->ReceiveDamage(DamageInfo::Create(ann, DamageType::LeftPunch));
    tower->ReceiveDamage(DamageInfo::Create({}, DamageType::Magic, {}, 50));
    // With ann gone, bob has nobody but the tower to punch.
    ann->Character()->NetworkDestroy();
  });
  EXPECT_GT(HealthOfTower(), 99);
  Run(2);  // until he looks for a target
  for (int punch = 0; punch < 20 && tower->IsActive(); ++punch) {
    Press(bob->Input->Hit);
    Run(0.4);
  }
  EXPECT_FALSE(tower->IsActive());
  EXPECT_EQ(HealthOfTower(), 0);
  Run(0.6);
  EXPECT_FALSE(Tower(*bobsPeer)->GetTransform()->Child(0)->GetObject()->IsActive());
}

TEST_F(HealTowerTest, WhoJoinsLaterSeesItInItsSidesColour) {
  Begin("h_shaman", Watched);
  Plant();
  Run(1.5);
  Peer& late = JoinLate(1);
  Run(1);
  // The same tower is compared on both clients: bob, of team 2, must not see it blue, while the
  // late one, of team 1, must.
  for (Peer* peer : {bobsPeer, &late}) {
    Ref<HealTowerController> tower = Tower(*peer);
    EXPECT_TRUE(tower->GetTransform()->Child(0)->GetObject()->IsActive());
    EXPECT_NEAR(tower->GetInChildren<Slider>()->Value(), HealthOfTower() / 100, 0.02);
    EXPECT_EQ(tower->GetInChildren<LocalizedText>()->GetTextValue(), "1");
  }
  EXPECT_FALSE(Tower(*bobsPeer)->UseBlueColor);
  EXPECT_TRUE(Tower(late)->UseBlueColor);
}

TEST_F(HealTowerTest, DISABLED_Film) {
  Begin("h_shaman", Hosted, 2, R"({"maxLifetime": 5, "damageMultiplier": 0.01})");
  Wound(ann, 0.6f);
  Tap("Super");
  Film(3, 0.12);
  Film(2, 0.45);
  Run(1);
  Press(bob->Input->Hit);
  Film(3, 0.08);
  filmDistance = 20;
  Film(2, 0.3);
  filmDistance = 9;
  // Waits for the end of the tower, at most 5 s, so that the last row shows what follows.
  RunUntil([&] { return !Tower(*host)->IsActive(); }, 5);
  Film(2, 0.3);
  SaveFilm("totem");
}

}  // namespace
}  // namespace game
