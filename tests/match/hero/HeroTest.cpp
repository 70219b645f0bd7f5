/*
 * Checks the rules around a hero rather than how well it moves: when it counts as ready, how its
 * actions are ordered, delayed and reset, how the stick becomes a direction, and how jumps and
 * dashes begin and end. Most tests add a hero to an offline world, change input, state or an
 * action directly, and read the fields that other parts of the hero derive from it. The last test
 * does without that stage and puts a hero on a host.
 */
#include "match/hero/Hero.h"

#include "foundation/core/Prefabs.h"
#include "match/hero/AimDriver.h"
#include "match/hero/movement/DashAction.h"
#include "match/hero/movement/FallAction.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/HeadbuttAction.h"
#include "match/hero/movement/JumpAction.h"
#include "match/hero/movement/JumpKickAction.h"
#include "match/hero/movement/PunchAction.h"
#include "match/hero/movement/RagdollExtraActions.h"
#include "match/hero/movement/ThrowAction.h"
#include "support/TestWorld.h"
#include "support/match/HeroStage.h"
#include "support/net/TestMatch.h"

namespace game {
namespace {

struct HeroTest : TestWorld, HeroStage {
  int spawned = 0, destroyed = 0;

  // Lists the actions by class name in the order the movement holds them. The typeid of a
  // reference gives the class of the object behind it, and the name is cut after its last colon.
  // Without a colon, rfind gives npos, npos + 1 wraps to 0 and the name stays whole.
  std::vector<std::string> Order(Hero& hero) {
    std::vector<std::string> names;
    for (const auto& action : hero.Movement->actions) {
      const RagdollAction& kind = *action;
      std::string name = ReadableName(typeid(kind));
      names.push_back(name.substr(name.rfind(':') + 1, name.size()));
    }
    return names;
  }
};

TEST_F(HeroTest, JoinsTheOthersOnceItsStartIsOver) {
  Hero::OnSpawned->Add([&](Hero*) { ++spawned; });
  Hero::OnDestroyed->Add([&](Hero*) { ++destroyed; });
  Hero& hero = AddHero({});
  EXPECT_TRUE(hero.IsActive() && hero.Targeting);
  Frame();
  EXPECT_FALSE(hero.IsReady());
  Frame();
  EXPECT_TRUE(hero.IsReady() && Hero::Spawned->Contains(&hero));
  // Gone before its second frame, it is not counted as spawned, yet it is the one that OnDestroyed
  // reports.
  Destroy(AddHero({2, 0, 0}).GetObject());  // never ready
  Frame();
  EXPECT_EQ(spawned, 1);
  EXPECT_EQ(destroyed, 1);

  // Without a match nobody is simulated, unless asked.
  *Hero::IsSimulatedOffline = false;
  Hero& shown = AddHero({4, 0, 0});
  Run(0.1);
  EXPECT_TRUE(shown.IsReady());
  EXPECT_FALSE(shown.IsActive() || shown.Targeting || shown.Body->PhysicsParent);
}

TEST_F(HeroTest, ActionsRunInTheirOrder) {
  Hero& hero = AddHero({});
  EXPECT_EQ(Order(hero), (std::vector<std::string>{"WalkAction", "PunchAction", "GrabAction", "HeadbuttAction",
                                                   "JumpAction", "FallAction"}));
  int updates = 0;
  hero.Movement->OnActionsUpdated.Add([&](Movement*) { ++updates; });
  ExpectLine("Ragdoll Action ID is invalid: fly");
  // The unknown name is logged and the repeated one ignored, so two actions arrive with a single
  // update. They take their fixed places, not the order of this list.
  RagdollExtraActions::Create(&hero, {"jump_kick", "double_jump", "fly", "jump_kick"});
  EXPECT_EQ(Order(hero), (std::vector<std::string>{"WalkAction", "JumpKickAction", "PunchAction", "GrabAction",
                                                   "HeadbuttAction", "JumpAction", "DoubleJumpAction", "FallAction"}));
  EXPECT_EQ(updates, 1);
  RagdollExtraActions::Create(&hero, {"double_jump"});
  EXPECT_EQ(lines.back(), "Hero already contains has the actions: double_jump");
  // A base class can be asked for too; here it finds the walking action.
  EXPECT_EQ(hero.Movement->GetAction<RagdollBreakableAction>(), hero.Movement->walking);
  hero.Movement->RemoveAction(hero.Movement->GetAction<JumpKickAction>());
  EXPECT_FALSE(hero.Movement->GetAction<JumpKickAction>());
}

TEST_F(HeroTest, ActionsHoldEachOtherOff) {
  Hero& hero = AddHero({});
  RagdollExtraActions::Create(&hero, {"jump_kick", "throw_objects"});
  auto dash = std::make_shared<DashAction>(hero);
  hero.Movement->AddAction(dash);
  Run(1);
  auto* kick = hero.Movement->GetAction<JumpKickAction>();
  // No frame passes from here on, so all delays can be compared with this one time.
  double now = Clock::Now();
  kick->IsKicking.SetValue(true);
  EXPECT_NEAR(hero.Movement->punching->delayUntil, now + 0.5, 1e-6);
  hero.Movement->GetAction<ThrowAction>()->IsThrowing.SetValue(true);
  // The throw replaces the half second that the kick had given the punch.
  for (double until : {kick->delayUntil, hero.Movement->punching->delayUntil, hero.Movement->grabbing->delayUntil})
    EXPECT_NEAR(until, now + 1, 1e-6);
  dash->TimeDash(hero.Body->Breast, {0, 3, 0}, 2, Vector3(1), Easing::Linear);
  // The 2 s of the dash and another 0.05 s.
  EXPECT_NEAR(kick->delayUntil, now + 2.05, 1e-6);
}

TEST_F(HeroTest, LosesCommandOverItself) {
  struct Counter : RagdollAction {
    using RagdollAction::RagdollAction;
    int updates = 0, resets = 0;
    void Update() override { ++updates; }
    void Reset() override { ++resets; }
  };
  Hero& hero = AddHero({});
  auto counter = std::make_shared<Counter>(hero);
  hero.Movement->AddAction(counter);
  Run(0.5);
  int before = counter->updates;
  // Two ways of losing command follow each other without a gap: first the time lock, then
  // unconsciousness. The action must not be updated in either, and must be reset once for both
  // together.
  hero.Movement->disableUntil = Clock::Now() + 0.2;
  Run(0.2);
  hero.Movement->ragdoll->SetState(HeroState::Unconscious);
  Run(0.2);
  EXPECT_EQ(counter->updates, before);
  EXPECT_EQ(counter->resets, 1);
  EXPECT_NEAR(hero.Movement->ragdoll->appliedForce, 0.1f, 1e-6f);
  EXPECT_EQ(hero.Character()->HealthState(), HealthState::Unconscious);
  hero.Movement->ragdoll->SetState(HeroState::Fall);
  EXPECT_EQ(hero.Character()->HealthState(), HealthState::Healthy);
  std::vector<float> forces;
  for (int i = 0; i < 6; ++i) {
    Frame();
    forces.push_back(hero.Movement->ragdoll->appliedForce);
  }
  // The force comes back by 0.2 a frame and is capped: 0.1, 0.3, 0.5, 0.7, 0.9, then 1 instead of
  // 1.1.
  for (size_t i = 0; i < 6; ++i) EXPECT_NEAR(forces[i], std::min(1.0f, 0.1f + 0.2f * float(i)), 1e-5f);
  EXPECT_GT(counter->updates, before);
}

TEST_F(HeroTest, SteeringKeepsItsDirection) {
  Hero& hero = AddHero({}, 90);
  ControlState& control = *hero.Movement->control;
  EXPECT_EQ(control.direction, Vector3(1, 0, 0));
  Stick(hero, 3, 4);
  Frame();
  // The stick has length 5, and the direction is brought to length 1.
  EXPECT_EQ(control.rawDirection, Vector3(0.6f, 0, 0.8f));
  // A stick that isn't a number is ignored, and the last direction stays.
  Stick(hero, NAN, 0);
  Frame();
  EXPECT_EQ(control.rawDirection, Vector3(0.6f, 0, 0.8f));
  Stick(hero, 0, 0);
  Frame();
  EXPECT_EQ(control.rawDirection, Vector3());
  EXPECT_EQ(control.rawDirectionDelta, Vector3(-0.6f, 0, -0.8f));
  // Letting go clears the raw direction, but this one keeps where the hero was last steered.
  EXPECT_EQ(control.direction, Vector3(0.6f, 0, 0.8f));
  control.disableUntil = Clock::Now() + 1;
  Stick(hero, 1, 0);
  Frame();
  EXPECT_EQ(control.rawDirection, Vector3());
}

TEST_F(HeroTest, JumpsOnlyFromTheGroundAndHopsWhileHeld) {
  Hero& hero = AddHero({0, 0.01f, 0});
  Run(1);
  int jumps = 0;
  hero.Movement->jumping->jump.OnChanged.Add([&](bool starts) { jumps += starts; });
  hero.Input->Jump.Set(true);
  // Long enough for one jump but not for the next, although the button stays down. The 2 s after
  // it bring the further hops.
  Run(0.6);
  EXPECT_EQ(jumps, 1);
  Run(2);
  EXPECT_GE(jumps, 3);
  hero.Input->Jump.Set(false);
  Run(1);

  hero.Movement->jumping->DelayFor(0.3);  // longer than a press is remembered
  hero.Input->Jump.Set(true);
  Frame();
  hero.Input->Jump.Set(false);
  int before = jumps;
  Run(0.5);
  EXPECT_EQ(jumps, before);
}

TEST_F(HeroTest, DashesCarryAPart) {
  Hero& hero = AddHero({0, 0.01f, 0});
  auto dash = std::make_shared<DashAction>(hero);
  hero.Movement->AddAction(dash);
  Run(1);
  BodyPart& breast = hero.Body->Breast;
  Vector3 from = breast.Position();
  Transform* goal = NewObject()->GetTransform();
  goal->SetPosition(from + Vector3(3, 0, 0));
  dash->SpeedDash(breast, goal, {0, 0.5f, 0}, 6);
  dash->scaleVelocityOnStop = {0, 1, 0};
  // 3 m at 6 m/s take 0.5 s, plus 0.05 s. The offset of 0.5 m doesn't count towards the distance.
  EXPECT_NEAR(dash->Timeline.max - dash->Timeline.min, 0.55, 1e-5);
  goal->SetPosition(from + Vector3(3, 1, 0));  // it moves meanwhile
  Run(0.28);
  // 0.28 s is about half of the 0.55 s, so the breast should be about half-way along x.
  EXPECT_NEAR(breast.Position().x, from.x + 1.5f, 0.3f);
  while (dash->IsDashing) Frame();
  // The dash must end at the goal's new place, 1 m higher than where it was when the dash began.
  EXPECT_LT(Distance(breast.Position(), goal->Position() + Vector3(0, 0.5f, 0)), 0.4f);
  // The scale of 0 for x and z takes away the sideways speed on stopping.
  EXPECT_LT(std::abs(Velocity(hero).x), 0.5f);
  EXPECT_FALSE(dash->BodyPart);
}

// ---- On a host

struct HostedHeroTest : net::TestMatch {
  HostedHeroTest() : TestMatch("content") {}
};

TEST_F(HostedHeroTest, MovesButWaitsForItsRecord) {
  Peer& host = AddPeer();
  host.manager->StartHost();
  Run(0.1);
  // Cloned directly on the host and not through AddHero, so nothing gives it a record. It is
  // simulated and falls, but doesn't become ready.
  Ref<Hero> hero = host.In([] { return Ref(Clone(Prefabs::GetCharacter<Hero>("h_panda"))); });
  Run(0.5);
  host.In([&] {
    EXPECT_TRUE(hero->IsActive());
    EXPECT_FALSE(hero->IsReady());
    EXPECT_LT(hero->Body->Pelvis.Position().y, 0);  // there is no floor
  });
}

}  // namespace
}  // namespace game
