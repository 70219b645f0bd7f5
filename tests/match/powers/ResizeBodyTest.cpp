/*
 * Checks the power that doubles its user's body and attack: that it lasts while there is energy,
 * pauses before it can be used again, and waits for room to grow. Both longer tests hold the
 * button down throughout, so each later growth comes without a new press.
 */
#include "match/powers/resize/ResizeBody.h"

#include "EveryPower.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "support/match/HeroStage.h"

namespace game {
namespace {

INSTANTIATE_TEST_SUITE_P(ResizeBody, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_panda", .shows = [](Hero& user, Hero&) {
                                                     return user.Syncher()->Scale() > 1.9f;
                                                   }}));

using LentPowerTest = PowerMatch;
TEST_F(LentPowerTest, TakesThePlaceOfTheHerosOwn) {
  // Has to be set before Begin, which equips the hero; both the host and the client must then name
  // this power.
  powerId = "resize_body";
  Begin("h_wolf", Watched);
  for (Peer* peer : {host, bobsPeer}) EXPECT_EQ(On(*peer, ann)->Status->superpower->Config->id, powerId);
}

struct ResizeBodyTest : PowerMatch {
  ResizeBodyTest() { Begin("h_panda"); }
  float Attack() { return Record(*host, "ann")->AttackMultipliers.Value(); }
};

TEST_F(ResizeBodyTest, AGiantHasAGiantsBodyUntilItsEnergyIsSpent) {
  float head = ann->Body->Head.Position().y;
  host->In([&] { ann->Status->SetEnergy(26); });
  Set(ann->Input->Super, true);
  Run(1);
  EXPECT_NEAR(ann->Body->Head.Position().y, 2 * head, 0.25);
  EXPECT_EQ(Attack(), 2);
  EXPECT_FALSE(ann->Status->collectEnergy);
  Run(0.7);
  EXPECT_EQ(ann->Body->scale, 1);
  EXPECT_EQ(Attack(), 1);

  host->In([&] { ann->Status->SetEnergy(100); });
  // The button is still down and the energy is full, so only the pause holds her back. It ends
  // between 0.5 and 1 s after the refill.
  Run(0.5);
  EXPECT_EQ(ann->Body->scale, 1) << "not again at once";
  EXPECT_FALSE(host->In([&] { return PowerOf<ResizeBody>(ann).UIReadyToUse(); }));
  Run(0.5);
  EXPECT_EQ(ann->Body->scale, 2);
  KnockOut(ann);
  Run(0.5);
  EXPECT_EQ(ann->Body->scale, 2) << "it lies as it fell";
}

TEST_F(ResizeBodyTest, NeedsRoom) {
  Ref<BoxCollider> ceiling = host->In([] { return HeroStage::AddGround(kMiddle + Vector3(0, 2.4f, 0), {3, 0.4f, 3}); });
  Frame();
  Set(ann->Input->Super, true);
  Run(0.1);
  host->In([&] { DestroyNow(ceiling->GetObject()); });
  // The ceiling is gone, yet she stays small for these 0.3 s and has grown 0.2 s later: after a
  // refusal the power waits before it tries again. The refusal itself costs no energy.
  Run(0.3);
  EXPECT_EQ(ann->Body->scale, 1);
  EXPECT_EQ(host->In([&] { return ann->Status->Energy(); }), 100);
  Run(0.2);
  EXPECT_EQ(ann->Body->scale, 2);
}

}  // namespace
}  // namespace game
