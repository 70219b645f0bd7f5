/*
 * Checks how a bulldog's rage speeds up its user, passes to mates nearby and ends. The host's
 * state is read from the walking and punching multipliers and the attack record, while what a
 * client sees is judged by the red outline, asked inside that client's own world.
 */
#include "match/powers/rage/Rage.h"

#include "EveryPower.h"
#include "match/hero/BodyParts.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/WalkAction.h"
#include "match/powers/rage/RageTargetController.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"
#include "support/match/MoveHero.h"

namespace game {
namespace {

bool Glows(Hero& user, Hero&) { return user.Refs->playerSkinnedMesh->OutlineColor().r > 0.9f; }

INSTANTIATE_TEST_SUITE_P(Rage, EveryPower,
                         testing::Values(PowerCase{
                             .heroId = "h_bulldog", .shows = Glows, .lasts = 1.2, .properties = "{\"duration\":1.2}"}));

struct RageTest : PowerMatch {
  static bool Rages(Hero& hero) { return hero.Movement->walking->WalkSpeedMultiplier.Value() == 1.5f; }
  void Shift(Hero& hero, float x) {
    host->In([&] { MoveHero(hero, {x, 0, 0}); });
  }
};

TEST_F(RageTest, SpreadsFarAtFirstThenNearAndEndsForAllAtOnce) {
  Begin("h_bulldog", Bare, 1.5f, "{\"duration\":4}");
  // Cat and dan stand only 1.1 m apart, so dan would catch it as well if cat could pass it on.
  Hero &cat = AddHero("cat", 1, {-2.9f, 0, 0}), &dan = AddHero("dan", 1, {-4, 0, 0}),
       &eve = AddHero("eve", 1, {4, 0, 0});
  Press(ann->Input->Super);
  Run(1.1);
  EXPECT_TRUE(Rages(*ann) && Rages(cat));
  EXPECT_FALSE(Rages(*bob)) << "an opponent";
  EXPECT_FALSE(Rages(dan)) << "only its user passes it on";
  EXPECT_EQ(Record(*host, "cat")->AttackMultipliers.Value(), 1.5f);
  EXPECT_EQ(cat.Movement->punching->PunchIntervalMultiplier.Value(), 0.15f);

  KnockOut(&cat);
  Run(0.1);
  EXPECT_FALSE(Rages(cat));
  Revive(&cat);
  // Brings dan from -4 to -1. Cat has been left near -2.9, where she caught it at first, so that
  // she stays calm now shows that the reach has become shorter.
  Shift(dan, 3);
  host->In([&] { ann->Status->SetEnergy(100); });
  Press(ann->Input->Super);
  Run(1.8);
  EXPECT_EQ(host->In([&] { return ann->Status->Energy(); }), 100) << "she rages already";
  EXPECT_TRUE(Rages(dan));
  EXPECT_FALSE(Rages(cat)) << "too far by now";

  Shift(eve, -3.3f);
  Run(0.7);
  EXPECT_FALSE(Rages(eve)) << "in its last second";
  EXPECT_TRUE(Rages(*ann) && Rages(dan));
  // With this the runs add up to 4.0 s, the whole duration counted from ann's first press. Dan
  // caught it much later and must still lose it together with her.
  Run(0.3);
  EXPECT_FALSE(Rages(*ann) || Rages(dan));
}

// The news of hero and rage comes in one frame where the line, or the client, has stuck.
TEST_F(RageTest, ClientsSeeItCatchWhoHasJustSpawned) {
  Begin("h_bulldog", Watched, 1.5f, "{\"duration\":20}");
  Press(ann->Input->Super);
  Run(0.3);
  line.Way(bobsPeer->world).jitter = 0.4f;
  // All four fit into one rage, 0.3 + 4 * 1 s of its 20. Each mate has a new id and is destroyed
  // afterwards, so the client meets a fresh spawn under jitter every time.
  for (const char* id : {"dan", "eve", "fay", "gil"}) {
    Hero& mate = AddHero(id, 1, {-1, 0, 0});
    Run(1);
    Ref<Hero> seen = On(*bobsPeer, &mate);
    EXPECT_TRUE(bobsPeer->In([&] { return Glows(*seen, *seen); })) << id;
    host->In([&] { mate.Character()->NetworkDestroy(); });
  }
}

TEST_F(RageTest, ClientsSeeItCatchThoughTheyJoinLate) {
  Begin("h_bulldog", Watched);
  Hero& dan = AddHero("dan", 1, {-2, 0, 0});
  Press(ann->Input->Super);
  Run(0.3);
  Ref<Hero> seen = On(*bobsPeer, &dan);
  EXPECT_TRUE(bobsPeer->In([&] { return Glows(*seen, *seen); }));

  Peer& late = JoinLate(2);
  for (Hero* hero : {ann.Get(), &dan}) {
    Ref<Hero> there = On(late, hero);
    EXPECT_TRUE(late.In([&] { return Glows(*there, *there); }));
  }
}

}  // namespace
}  // namespace game
