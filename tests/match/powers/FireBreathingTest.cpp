/*
 * Tests the flames that burn opponents in front of ann in bursts for as long as her energy lasts.
 * One long breath is held and looked at three times: before the first burst, after the second and
 * after its end.
 */
#include "match/powers/fire/FireBreathing.h"

#include "EveryPower.h"
#include "SeizeMatch.h"
#include "engine/graphics/Particles.h"
#include "match/hero/rig/HeroTransformSyncher.h"

namespace game {
namespace {

bool IsAflame(Hero& user, Hero&) {
  Ref<Transform> fire = user.Syncher()->RenderRig->head->FindChild("Flames/Fire");
  return fire && fire->Get<ParticleSystem>()->ParticleCount() > 10;
}

INSTANTIATE_TEST_SUITE_P(FireBreathing, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_dragon", .shows = IsAflame, .distance = 1.8f}));

using FireBreathingTest = SeizeMatch;

TEST_F(FireBreathingTest, BurnsOpponentsInItsConeInBurstsWhileTheEnergyLasts) {
  Begin("h_dragon", Bare, 2, R"({"attackMultiplier": 0.5, "disableEnergyCollectionWhenActive": true})");
  // Bob is the nearest opponent, so she aims at him.
  Ref<Hero> mate = &AddHero("mate", 1, {1, 0, 0}), aside = &AddHero("aside", 2, {1.2f, 0, 1.9f});
  Ref<Hero> beyond = &AddHero("beyond", 2, {3, 0, 0});
  float burst = Record(*host, "ann")->AttackValue / 2;
  host->In([&] { ann->Status->SetEnergy(30); });
  Set(ann->Input->Super, true);
  Run(0.16);
  EXPECT_EQ(LossOf(bob), 0);
  Run(0.6);
  EXPECT_NEAR(LossOf(bob), 2 * burst, 1);
  // By then 0.74 s have been charged at 20 a second, which leaves 30 - 14.8 = 15.2.
  EXPECT_NEAR(EnergyOf(ann), 30 - 0.74 * 20, 0.5);
  // One is a friend in the line of fire, one stands about 58 degrees to its side, one is too far
  // off.
  EXPECT_EQ(LossOf(mate) + LossOf(aside) + LossOf(beyond), 0);
  Run(0.6);
  EXPECT_FALSE(PowerOf<FireBreathing>(ann).IsBreathing());
  // The properties stop energy collection during the breath, so its end must allow it again.
  EXPECT_TRUE(ann->Status->collectEnergy);
}

}  // namespace
}  // namespace game
