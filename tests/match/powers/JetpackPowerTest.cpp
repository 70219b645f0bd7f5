/*
 * Flies ann's h_grumpy_cat and checks what the jetpack costs, when it goes out and how bots are
 * kept from falling off the roof. Super held down burns energy and lifts her; let go, she sinks
 * with the flame still lit, for free. The bot tests replace the AI's movement by a stub, so that
 * any steering against it must come from elsewhere.
 */
#include "EveryPower.h"
#include "engine/graphics/LineRenderer.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/hero/BodyParts.h"
#include "match/powers/jetpack/Jetpack.h"
#include "support/match/MoveHero.h"

namespace game {
namespace {

bool FliesOnFlames(Hero& user, Hero& opponent) {
  return user.BreastPosition().y > opponent.BreastPosition().y + 1 && user.GetInChildren<LineRenderer>()->IsEnabled();
}

// Sinking takes time after the button is released, hence the longer lingers.
INSTANTIATE_TEST_SUITE_P(Jetpack, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_grumpy_cat", .shows = FliesOnFlames, .lingers = 3}));

struct JetpackPowerTest : PowerMatch {
  float Energy() {
    return host->In([&] { return ann->Status->Energy(); });
  }
};

TEST_F(JetpackPowerTest, BurnsWhileTheThumbIsDownAndSinksForFree) {
  Begin("h_grumpy_cat", Dedicated);
  Jetpack& seen = PowerOf<Jetpack>(On(*bobsPeer, ann));
  Touch("Super", true);
  Run(0.8);
  float before = Energy();
  Run(0.25);
  // About 4 in a quarter of a second, or 16 a second.
  EXPECT_NEAR(before - Energy(), 4, 0.3);
  EXPECT_EQ(seen.Thrust(), 1);
  // From a mask of all ones (-1), only the bit worth 32 is cleared.
  EXPECT_EQ(seen.OverrideSkinVisibility(-1), ~32);

  Touch("Super", false);
  Run(1.5);
  ASSERT_TRUE(seen.Ignited());
  before = Energy();
  EXPECT_TRUE(RunUntil([&] { return !seen.Ignited(); }, 3));
  EXPECT_EQ(Energy(), before);
}

// A bot whose feet always want to go over the edge.
struct Plunger : AI_Movement {
  // Writes full forward on every update, so the bot never turns back by its own choice.
  void OnUpdate() override {
    Bot().Input->Horizontal = 0;
    Bot().Input->Vertical = 1;
  }
};

struct Idler : AI_Movement {
  void OnUpdate() override {}
};

TEST_F(JetpackPowerTest, BotsFlyOnlyWhereThereIsGround) {
  Begin("h_grumpy_cat", Bare, -3);
  AI_Controller& bot = *Record(*host, "ann")->Get<AI_Controller>();
  host->In([&] {
    bot.Movement = std::make_unique<Plunger>();
    bot.Movement->SetUp(&bot);
  });
  Press(ann->Input->Super, 0.8);
  ASSERT_TRUE(PowerOf<Jetpack>(ann).Ignited());
  host->In([&] {
    bot.disableUntil = 0;
    // Longer than the 4 s loop below, so the flame does not end for want of the button.
    ann->Input->Super.Press(5);
  });
  // Greatest distance along z from ann's starting place: over 1 proves that she flew at all, under
  // 3.1 that she was stopped at the edge.
  float farthest = -INFINITY;
  for (double left = 4; left > 0 && PowerOf<Jetpack>(ann).Ignited(); left -= kStep) {
    Frame();
    farthest = std::max(farthest, ann->Body->Pelvis.Position().z - kMiddle.z);
  }
  EXPECT_GT(farthest, 1);
  EXPECT_LT(farthest, 3.1) << "there the shaft begins";
}

TEST_F(JetpackPowerTest, ABotLetsGoOfTheStickWhereItIsSafeAgain) {
  Begin("h_grumpy_cat", Bare, -3);
  Press(ann->Input->Super, 0.8);
  host->In([&] {
    AI_Controller& bot = *Record(*host, "ann")->Get<AI_Controller>();
    bot.Movement = std::make_unique<Idler>();
    bot.Movement->SetUp(&bot);
    bot.disableUntil = 0;
    ann->Input->Super.Press(5);
    // 3.9 is beyond the edge at 3.1, so the stick must first pull back, then return to zero once
    // there is ground below.
    MoveHero(*ann, {0, 0, 3.9f});  // over the shaft
  });
  Run(0.1);
  ASSERT_LT(ann->Input->Vertical, 0);
  EXPECT_TRUE(RunUntil([&] { return ann->Input->Vertical == 0; }, 3));
  // Time enough to come down, which must end on the roof and unhurt.
  Run(2);
  EXPECT_EQ(ann->Character()->HealthState(), HealthState::Healthy);
  EXPECT_LT(ann->Body->Pelvis.Position().z - kMiddle.z, 3.1f);
}

}  // namespace
}  // namespace game
