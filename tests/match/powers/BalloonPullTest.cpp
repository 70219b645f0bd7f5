/*
 * Checks a power that hangs an opponent on balloons which hits can pop. What a player sees is
 * counted from the visible meshes in that peer's world, and what the game reckons with comes from
 * the controller on the host. The tests follow the victim from being lifted, through being dragged
 * along, to his release, which comes with the last balloon or with the fall of the one who holds
 * him.
 */
#include "EveryPower.h"
#include "SeizeMatch.h"
#include "engine/graphics/MeshRenderer.h"
#include "match/powers/balloon/BalloonPullTargetController.h"

namespace game {
namespace {

using Balloons = BalloonPullTargetController;

int BalloonsSeenOn(Hero& hero) {
  Ref<Balloons> controller = Balloons::Of(&hero);
  // A hero who isn't held has no controller, which counts as no balloons.
  if (!controller) return 0;
  auto isShown = [](const Ref<MeshRenderer>& balloon) { return balloon->IsActiveAndEnabled(); };
  return int(std::ranges::count_if(controller->GetAllInChildren<MeshRenderer>(), isShown));
}

INSTANTIATE_TEST_SUITE_P(BalloonPull, EveryPower,
                         testing::Values(PowerCase{
                             .heroId = "h_bunny",
                             .shows = [](Hero&, Hero& other) { return BalloonsSeenOn(other) == 3; },
                             .lasts = 1.4,
                             .properties = R"({"pullDuration": 1.4})"}));

using BalloonPullTest = SeizeMatch;

TEST_F(BalloonPullTest, HeDanglesFromAKneeAndFollowsHerUntilSheFalls) {
  Begin("h_bunny");
  Press(ann->Input->Super);
  host->In([&] { ann->Input->Horizontal = -1; });
  // She walks left for a second, then two more let him stop swinging before he is measured. He
  // must hang head down, the higher knee near 2.5, and have followed her.
  Run(1);
  host->In([&] { ann->Input->Horizontal = 0; });
  Run(2);
  ASSERT_LT(ann->Body->Breast.Position().x, kMiddle.x - 2);
  BodyParts& body = *bob->Body;
  float knee = std::max(body.LeftKnee.Position().y, body.RightKnee.Position().y);
  EXPECT_NEAR(knee, 2.5, 0.6);
  EXPECT_LT(body.Head.Position().y, knee);
  EXPECT_LT(body.Breast.Position().x - ann->Body->Breast.Position().x, 3.3);

  // His own knockout doesn't free him, but hers does at once, and he drops to the ground.
  KnockOut(bob);
  Run(0.2);
  EXPECT_TRUE(IsHeldBy<Balloons>(bob));
  KnockOut(ann);
  EXPECT_FALSE(IsHeldBy<Balloons>(bob));
  Run(1);
  EXPECT_LT(body.Pelvis.Position().y, 1);
}

TEST_F(BalloonPullTest, EachHitPopsOneAndTheLastFreesHimEverywhere) {
  Begin("h_bunny", Watched);
  Press(ann->Input->Super);
  Run(1);
  for (int left : {2, 1, 0}) {
    Hurt(bob);
    Ref<Hero> seen = On(*bobsPeer, bob);
    EXPECT_EQ(bobsPeer->In([&] { return BalloonsSeenOn(*seen); }), left);
    // Both peers must agree after each hit: held while a balloon is left, free after the third.
    for (Peer* peer : {host, bobsPeer}) EXPECT_EQ(IsHeldBy<Balloons>(bob, peer), left > 0);
  }
}

TEST_F(BalloonPullTest, TougherBalloonsTakeMoreAndKeepNoExcess) {
  Begin("h_bunny", Bare, 3, R"({"damageInPercentagePerBalloon": 2.9})");
  host->In([] { PlayerData::FindById("ann")->SetAttack(5); });
  Press(ann->Input->Super);
  Run(0.5);
  // With an attack of 5 and the 2.9 counted as 2, a balloon takes 10. The 9 pops none and 8 more
  // make 17, which pops one and drops the spare 7. Then 9 is too little again, and 1 more makes
  // 10.
  for (auto [damage, left] : {std::pair(9, 3), {8, 2}, {9, 2}, {1, 1}}) {
    Hurt(bob, float(damage));
    EXPECT_EQ(ControllerOn<Balloons>(*host, bob)->BalloonCount(), left);
  }
}

TEST_F(BalloonPullTest, AnOrganThatIsNoneIsNotPulled) {
  Begin("h_bunny", Watched);
  // Numbers outside the valid range, as they could come over the network: below zero, 3 and a huge
  // one. Both the pull and its resumption must ignore them on each peer.
  for (int organ : {-1, 3, 1 << 30})
    host->In([&] {
      auto& power = PowerOf<BalloonPull>(ann);
      power.RpcPull.Everywhere(bob->Character()->NetId(), organ);
      power.RpcResume(bob->Character()->NetId(), organ, 3, 2.0f);
    });
  Run(0.5);
  EXPECT_FALSE(IsHeldBy<Balloons>(bob) || IsHeldBy<Balloons>(bob, bobsPeer));
}

}  // namespace
}  // namespace game
