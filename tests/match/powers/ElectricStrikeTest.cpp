/*
 * Tests the strike that lifts its victim, hurts him in ticks and jumps on to his teammates. The
 * common suite watches for the skeleton; the tests here count ticks, follow the chain on host and
 * client, and check that the strike's end leaves a hidden hero hidden.
 */
#include "EveryPower.h"
#include "SeizeMatch.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/powers/electric/ElectricStrikeSkeletonEffect.h"
#include "match/powers/electric/ElectricStrikeTargetController.h"
#include "match/presentation/PlayerRendererComponents.h"

namespace game {
namespace {

using Current = ElectricStrikeTargetController;

bool IsSkeleton(Hero&, Hero& hero) {
  Ref<ElectricStrikeSkeletonEffect> skeleton = hero.GetInChildren<ElectricStrikeSkeletonEffect>();
  // The skeleton stands in for the hero's own mesh, so it only counts while that is switched off.
  return skeleton && skeleton->Active() && !hero.Refs->skinnedMeshRenderer->IsEnabled();
}

INSTANTIATE_TEST_SUITE_P(ElectricStrike, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_wolf", .shows = IsSkeleton, .lasts = 1.7}));

using ElectricStrikeTest = SeizeMatch;

TEST_F(ElectricStrikeTest, HoldsHimInTheAirAndHurtsSevenTimesWhateverBefallsHer) {
  Begin("h_wolf");
  std::vector<double> ticks;
  bob->Status->OnDamageReceived.Add([&](Hero* aggressor, const DamageInfo& damage) {
    EXPECT_TRUE(ann == aggressor && damage.damageType == DamageType::Magic);
    EXPECT_FLOAT_EQ(damage.value, ann->Character()->Data()->AttackValue / 2);
    ticks.push_back(Clock::Now());
  });
  Press(bob->Input->Jump, 0.14);
  Press(ann->Input->Super);
  Run(0.3);
  float height = bob->Body->Pelvis.Position().y;
  ASSERT_GT(height, 1.2);
  // Ann goes down after the first 0.3 s, yet the remaining ticks must come, still in her name.
  KnockOut(ann);
  Run(1.2);
  EXPECT_GT(bob->Body->Pelvis.Position().y, height - 0.6);
  Run(0.5);
  ASSERT_EQ(ticks.size(), 7u);
  // Seven ticks have six gaps between them, so 1.286 s means one about every 0.214 s.
  EXPECT_NEAR(ticks[6] - ticks[0], 1.286, 0.03);
}

TEST_F(ElectricStrikeTest, JumpsAlongHisTeamThreeTimesAsClientsSee) {
  Begin("h_wolf", Watched, 1.5f);
  // At about 1.12 from bob the mate is closer than the first link at 1.3, so distance alone would
  // choose him.
  Ref<Hero> mate = &AddHero("mate", 1, {2.5f, 0, -0.5f});
  std::vector<Ref<Hero>> chain{bob};
  for (Vector3 place : {Vector3(1.5f, 0, 1.3f), {0, 0, 1.8f}, {-2, 0, 1.3f}, {-4, 0, 0.8f}})
    chain.push_back(&AddHero(Format("link{0}", chain.size()), 2, place));
  Press(ann->Input->Super);
  Run(1.3);
  for (Peer* peer : {host, bobsPeer}) {
    // Bob and three jumps make four held heroes, 0 to 3; the fifth stays free.
    for (size_t i = 0; i < chain.size(); ++i) EXPECT_EQ(IsHeldBy<Current>(chain[i], peer), i < 4) << i;
    EXPECT_FALSE(IsHeldBy<Current>(mate, peer));
  }
  Run(1.5);
  for (const Ref<Hero>& hero : chain) EXPECT_FALSE(IsHeldBy<Current>(hero)) << "it never comes back";
}

TEST_F(ElectricStrikeTest, AHeroThatItsOwnPowerHidesMeanwhileStaysHidden) {
  Begin("h_wolf", Watched);
  Ref<Hero> seen = On(*bobsPeer, bob);
  Press(ann->Input->Super);
  Run(0.5);
  bobsPeer->In([&] { seen->Refs->rendering->SetHidden(true); });
  // The strike is over 2 s after the press, and its clean-up must not switch the mesh back on.
  Run(1.5);
  EXPECT_FALSE(seen->Refs->skinnedMeshRenderer->IsEnabled());
}

}  // namespace
}  // namespace game
