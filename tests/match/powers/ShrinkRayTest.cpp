/*
 * Casts the shrinking ray in a match of several peers and follows what becomes of bob's size and
 * attack. The parameterised suite hands one case to EveryPower, while Shrink brings three of the
 * tests to the moment just before he gets small. Size is read from his body and rig, attack from
 * his player's record.
 */
#include "EveryPower.h"
#include "SeizeMatch.h"
#include "engine/graphics/LineRenderer.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/powers/shrink/ShrinkRayTargetController.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

using Ray = ShrinkRayTargetController;

// Without a controller on the victim, or without an active line below it, the answer is false.
bool IsUnderTheRay(Hero&, Hero& hero) {
  Ref<Ray> controller = Ray::Of(&hero);
  Ref<LineRenderer> line = controller ? controller->GetInChildren<LineRenderer>(ActiveOnly) : nullptr;
  return line && Distance(line->points.Last(), hero.BreastPosition()) < 0.5f;
}

INSTANTIATE_TEST_SUITE_P(ShrinkRay, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_axolotl",
                                                   .shows = IsUnderTheRay,
                                                   .lasts = 5.6,
                                                   .lingers = 0.6,
                                                   .properties = R"({"shrinkDuration": 0.1})"}));

struct ShrinkRayTest : SeizeMatch {
  // Stops 3.3 s after the press with the attack still at 1. Tests that run another 0.3 s find 0.5,
  // so the change falls into that gap.
  void Shrink(Stage stage = Bare) {
    Begin("h_axolotl", stage, 3, R"({"shrinkDuration": 1})");
    Press(ann->Input->Super);
    Run(3.3);
    EXPECT_EQ(Attack(*host), 1);
  }
  float Attack(Peer& peer) { return Record(peer, "bob")->AttackMultipliers.Value(); }
};

TEST_F(ShrinkRayTest, HeIsHalfAsTallAndStrongUntilThereIsRoomAgain) {
  Shrink(Watched);
  Run(1);
  EXPECT_NEAR(bob->Body->Head.Position().y, ann->Body->Head.Position().y / 2, 0.1);
  for (Peer* peer : {host, bobsPeer}) {
    EXPECT_EQ(Attack(*peer), 0.5);
    EXPECT_EQ(On(*peer, bob)->Syncher()->Scale(), 0.5);
  }

  // The shrinking is set to 1 s, but 3.6 s after Shrink returns he is still small: below a ceiling
  // he can't grow.
  auto ceiling = host->In([] { return HeroStage::AddGround(kMiddle + Vector3(3, 1.4f, 0), {2, 0.3f, 2}); });
  Run(2.6);
  EXPECT_EQ(bob->Body->scale, 0.5);
  Peer& late = JoinLate(1);
  Run(0.6);
  for (Peer* peer : {host, bobsPeer, &late}) EXPECT_EQ(On(*peer, bob)->Syncher()->Scale(), 0.5);
  host->In([&] { DestroyNow(ceiling->GetObject()); });
  Run(3.2);
  EXPECT_EQ(On(late, bob)->Syncher()->Scale(), 1);
  EXPECT_EQ(bob->Body->scale, 1);
  EXPECT_EQ(Attack(*host), 1);
  for (const Ref<Transform>& bone : On(*bobsPeer, bob)->Syncher()->RenderRig->All)
    EXPECT_NEAR(bone->WorldScale().x, 1, 0.02) << bone->Name().Str();
}

TEST_F(ShrinkRayTest, HisNextHeroIsNotWeak) {
  Shrink();
  Run(0.3);
  ASSERT_EQ(Attack(*host), 0.5);
  // The multiplier sits on the player's record and not on the hero, so a new hero would inherit it
  // if it weren't taken back.
  Respawn();
  EXPECT_EQ(Attack(*host), 1);
}

TEST_F(ShrinkRayTest, ABodyThatIsSwitchedOffStaysSo) {
  Shrink();
  // Switched off before the scale changes, so the shrinking has to reach an inactive body without
  // waking it.
  host->In([&] { bob->Body->PhysicsParent->GetObject()->SetActive(false); });
  Run(0.3);
  EXPECT_EQ(bob->Body->scale, 0.5);
  EXPECT_FALSE(bob->Body->PhysicsParent->GetObject()->IsActive());
}

TEST_F(ShrinkRayTest, EndsAlsoWhereItChangesNothing) {
  // With a scale of 1 no growing back can mark the end, so the test asks whether the controller
  // has let go.
  Begin("h_axolotl", Bare, 3, R"({"shrinkScale": 1, "shrinkDuration": 0})");
  Press(ann->Input->Super);
  Run(5.6);
  EXPECT_FALSE(IsHeldBy<Ray>(bob));
  EXPECT_EQ(Attack(*host), 1);
}

TEST_F(ShrinkRayTest, PassesOverWhoCanBeAGiant) {
  Begin("h_axolotl");
  Ref<Hero> panda = &AddUser("panda", "h_panda", 2, {-1.5f, 0, 0});
  Press(ann->Input->Super);
  EXPECT_TRUE(IsHeldBy<Ray>(bob));
  EXPECT_FALSE(IsHeldBy<Ray>(panda));
}

}  // namespace
}  // namespace game
