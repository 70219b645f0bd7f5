/*
 * Freezes bob with the Super of ann's h_penguin and checks how long the ice holds him, what ends
 * it early, when it cannot be cast and what it does to fire. IsHeldBy<Ice> tells whether he is
 * caught, on the host or on a client passed to it. The tests time the ice by running the match to
 * just before and just after its expected end.
 */
#include "EveryPower.h"
#include "SeizeMatch.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/movement/Movement.h"
#include "match/powers/fire/FireBreathing.h"
#include "match/powers/ice/IceBallTargetController.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {
namespace {

using Ice = IceBallTargetController;

// Both signs are needed: an active shard grown past half its size and a blue glow on the skin.
bool IsIcy(Hero&, Hero& hero) {
  auto isShard = [](const Ref<MeshRenderer>& part) {
    return part->Name().StartsWith("ice_particle_") && part->GetTransform()->LocalScale().x > 0.5f;
  };
  return std::ranges::any_of(hero.GetAllInChildren<MeshRenderer>(ActiveOnly), isShard) &&
         hero.Refs->playerSkinnedMesh->GetEmissionColor().b > 0.3f;
}

INSTANTIATE_TEST_SUITE_P(
    IceBall, EveryPower,
    testing::Values(PowerCase{
        .heroId = "h_penguin", .shows = IsIcy, .lasts = 1.4, .properties = R"({"sustainDuration": 0.7})"}));

using IceBallTest = SeizeMatch;

TEST_F(IceBallTest, HeHangsInItUnhurtForItsWholeTimeThoughSheIsGone) {
  Begin("h_penguin");
  Press(ann->Input->Super);
  Run(0.8);
  // Without ann the ice must last on its own, and bob, lifted to 1.5, must not sink while it does.
  host->In([&] {
    ann->Character()->NetworkDestroy();
    MoveHero(*bob, {0, 1.5f, 0});
  });
  Run(4.3);
  EXPECT_GT(bob->Body->Pelvis.Position().y, 1.5);
  EXPECT_EQ(LossOf(bob), 0);
  Run(0.3);
  EXPECT_FALSE(IsHeldBy<Ice>(bob));
  // He stays unable to move for a moment after the ice has gone, and 0.8 s later he can again.
  EXPECT_TRUE(host->In([&] { return bob->Movement->disableUntil > Clock::Now(); }));
  Run(0.8);
  EXPECT_LT(bob->Body->Pelvis.Position().y, 0.8);
  EXPECT_FALSE(host->In([&] { return bob->Movement->disableUntil > Clock::Now(); }));
}

// Unhurt, the ice lasts about five seconds; three hits bring its end down to about two. Its own
// damage is switched on to show that it does not count as a hit.
TEST_F(IceBallTest, EachHitTakesASecondOffOnAllPeersButItsOwnDamageDoesNot) {
  Begin("h_penguin", Watched, 3, R"({"freezeDamage": 0.2, "iterativeDamage": 0.1})");
  Press(ann->Input->Super);
  Run(1);
  EXPECT_GT(LossOf(bob), 0);
  for (int hit = 0; hit < 3; ++hit) Hurt(bob);
  Run(0.7);
  EXPECT_TRUE(IsHeldBy<Ice>(bob) && IsHeldBy<Ice>(bob, bobsPeer));
  Run(0.4);
  EXPECT_FALSE(IsHeldBy<Ice>(bob) || IsHeldBy<Ice>(bob, bobsPeer));
}

TEST_F(IceBallTest, NeedsBothHands) {
  Begin("h_penguin");
  // One busy hand is enough to refuse the power, and a refused press costs no energy.
  host->In([&] { ann->Body->AttachJoint(HandSide::Left, ann->Body->LeftHand.trans->GetObject(), nullptr, nullptr); });
  Set(ann->Input->Lift, true);
  Press(ann->Input->Super);
  EXPECT_FALSE(host->In([&] { return ann->Status->superpower->UIReadyToUse(); }));
  EXPECT_FALSE(IsHeldBy<Ice>(bob));
  EXPECT_EQ(EnergyOf(ann), 100);
}

TEST_F(IceBallTest, HisFriendsFireThawsItForClientsToo) {
  Begin("h_penguin", Watched);
  Ref<Hero> dragon = &AddUser("dragon", "h_dragon", 2, {5.5f, 0, 0}, -90);
  Press(ann->Input->Super);
  Run(1);
  ASSERT_TRUE(IsHeldBy<Ice>(bob, bobsPeer));
  Press(dragon->Input->Super, 0.4);
  EXPECT_FALSE(IsHeldBy<Ice>(bob) || IsHeldBy<Ice>(bob, bobsPeer));
  // The friend's flames melt the ice without hurting bob inside it.
  EXPECT_EQ(LossOf(bob), 0);
}

TEST_F(IceBallTest, PutsOutFireNearby) {
  Begin("h_penguin");
  // One dragon is 1.5 from bob, the other 7. Both keep breathing until the ice forms, and only the
  // near one loses flame and energy.
  Ref<Hero> near = &AddUser("near", "h_dragon", 2, {4.5f, 0, 0}, 90),
            far = &AddUser("far", "h_dragon", 2, {-4, 0, 0}, -90);
  for (const Ref<Hero>& dragon : {near, far}) Set(dragon->Input->Super, true);
  Press(ann->Input->Super);
  Run(0.4);
  EXPECT_EQ(EnergyOf(near), 0);
  EXPECT_FALSE(PowerOf<FireBreathing>(near).IsBreathing());
  EXPECT_TRUE(PowerOf<FireBreathing>(far).IsBreathing());
}

}  // namespace
}  // namespace game
