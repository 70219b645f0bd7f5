/*
 * Flies a hosted hero with a jetpack and checks its height and the order of its ignition and boost
 * events. The constructor lets the hero settle, adds the action and fills its energy; from then on
 * the callbacks append each change to one story, so a missing, repeated or misplaced event shows
 * up in a single comparison.
 */
#include "FightMatch.h"
#include "match/hero/movement/JetpackAction.h"
#include "match/hero/movement/JumpKickAction.h"

namespace game {
namespace {

struct JetpackTest : FightMatch {
  Hero& ann = Spawn("ann", {0, 0.01f, 0}, 0, 1, {"jump_kick"});
  std::shared_ptr<JetpackAction> jetpack;
  std::string story;

  JetpackTest() {
    Run(1);
    host.In([&] {
      jetpack = std::make_shared<JetpackAction>(ann);
      jetpack->OnIgnitionChanged.Add([&](bool on) { story += on ? "on " : "off "; });
      jetpack->OnBoostChanged.Add([&](bool on) { story += on ? "boost " : "glide "; });
      ann.Movement->AddAction(jetpack);
      ann.Status->SetEnergy(100);
    });
  }
  float Height() {
    return host.In([&] { return ann.Body->Breast.Position().y - ring.y; });
  }
};

TEST_F(JetpackTest, FliesWhileHeldAndGlidesDown) {
  ann.Input->Super.Set(true);
  Run(1);
  EXPECT_GT(Height(), 2);
  HeroStage::Stick(ann, 1, 0);
  Run(2);
  EXPECT_NEAR(Height(), 5, 2);  // it bobs
  EXPECT_GT(host.In([&] { return HeroStage::At(ann).x; }), 5);
  // Still the same two words after 3 s: holding the button mustn't repeat an event.
  EXPECT_EQ(story, "on boost ");
  HeroStage::Stick(ann, 0, 0);
  ann.Input->Super.Set(false);
  Run(3);
  EXPECT_LT(Height(), 1);
  EXPECT_EQ(story, "on boost glide off ");
}

TEST_F(JetpackTest, EndsWithItsEnergyOrAKick) {
  ann.Input->Super.Set(true);
  Run(0.6);
  host.In([&] { ann.Movement->GetAction<JumpKickAction>()->IsKicking.SetValue(true); });
  EXPECT_EQ(story, "on boost glide off ");
  // Super is still down, so it is the lack of energy that has to keep the ignition off.
  host.In([&] { ann.Status->SetEnergy(0.5f); });
  Run(0.1);
  EXPECT_FALSE(jetpack->Ignition());
}

}  // namespace
}  // namespace game
