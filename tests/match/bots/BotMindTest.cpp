/*
 * Tests single decisions of a bot: its settings, its choice of enemies, carrying, actions,
 * behaviour states, flight and the use of powers. Most tests place bots by hand, give them half a
 * second to come to life and then force a situation inside the host's world. Where the bots should
 * act, RunUntil waits for the outcome; where only the decision counts, the method is called
 * directly. Settings are shared by the bots of a difficulty, so some tests give a bot its own copy
 * before changing them.
 */
#include "BotRoof.h"
#include "match/bots/AI_Superpower.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"
#include "match/net/NetworkSceneObject.h"
#include "match/rules/modes/brawl/BrawlModeManager.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"

namespace game {
namespace {

struct BotMindTest : BotRoof {};

TEST_F(BotMindTest, DifficultyDecidesItsSettings) {
  host.In([&] {
    AI_Controller& a =
        *GameplayManager::Inst()->SpawnAIData("a", "", "h_panda", 0, 0)->GetObject()->Get<AI_Controller>();
    AI_Controller& b =
        *GameplayManager::Inst()->SpawnAIData("b", "", "h_panda", 0, 0)->GetObject()->Get<AI_Controller>();
    EXPECT_EQ(a.settings->difficulty, Difficulty::Medium);
    // Both point to the same object, not just to equal values. Changing it for one bot would
    // change it for the other.
    EXPECT_EQ(a.settings, b.settings);
    int changes = 0;
    // Counts 1 if the new settings are already in place when the event comes, otherwise 100, so
    // that a wrong order shows in the sum.
    a.OnSettingsChanged.Add([&](const Shared<AI_Settings>& settings) { changes += settings == a.settings ? 1 : 100; });
    a.SetDifficulty(Difficulty::Medium);
    EXPECT_EQ(changes, 0);
    a.SetDifficulty(Difficulty::Hard);
    EXPECT_EQ(a.settings->difficulty, Difficulty::Hard);
    EXPECT_EQ(changes, 1);
    // Once the difficulty is fixed, the later call with Medium changes nothing and raises no
    // event. That leaves two changes: to Hard and to Easy.
    a.SetFixedDifficulty(Difficulty::Easy);
    a.SetDifficulty(Difficulty::Medium);
    EXPECT_EQ(a.settings->difficulty, Difficulty::Easy);
    EXPECT_EQ(changes, 2);
  });
}

// Whom it goes for: those who are after it, before all others.
TEST_F(BotMindTest, PicksItsEnemies) {
  AI_Controller &own = AddBot("own", {-6, 0.1f, -4}, 1), &mate = AddBot("mate", {-5, 0.1f, -4}, 1),
                &a = AddBot("a", {4, 0.1f, 4}, 2), &b = AddBot("b", {5, 0.1f, 4}, 2),
                &down = AddBot("down", {6, 0.1f, 4}, 2);
  Run(0.5);
  KnockOut(down);
  host.In([&] {
    // Their own minds are put to sleep, or they would choose targets themselves and spoil the ones
    // set below.
    for (AI_Controller* bot : {&own, &mate, &a, &b, &down}) bot->disableUntil = 1e9;
    own.settings = Shared<AI_Settings>::Make(*own.settings);
    // At 100 the preference for an aggressor is certain, so the expected sets don't depend on
    // luck.
    own.settings->pickAgressorAsAttackTargetChance = 100;
    std::set<Hero*> picked;
    auto pick = [&] {
      picked.clear();
      // The choice is random. If two enemies are equally likely, 40 picks miss one of them in only
      // 2 of 2^40 cases.
      for (int i = 0; i < 40; ++i) picked.insert(own.Attack->FindEnemyToAttack().Get());
      return picked;
    };
    // Neither the teammate nor the enemy who is knocked out may be picked.
    EXPECT_EQ(pick(), (std::set{a.hero.Get(), b.hero.Get()}));
    b.Attack->Target = own.hero;
    // Now that b is after it, a is no longer considered.
    EXPECT_EQ(pick(), std::set{b.hero.Get()});
    own.Attack->Target = b.hero;
    // Its present target is passed over even though b is still the aggressor, so the search leads
    // to somebody new.
    EXPECT_EQ(pick(), std::set{a.hero.Get()}) << "another one";
  });
}

TEST_F(BotMindTest, SticksToItsChoice) {
  AI_Controller& own = AddBot("own", {-6, 0.1f, -4}, 1, true);
  AddBot("enemy", {6, 0.1f, 4}, 2);
  Run(0.5);
  own.settings = Shared<AI_Settings>::Make(*own.settings);
  own.settings->randomActionChance = 0;
  for (int i = 0; i < 12; ++i) {  // its modules run at other times each time
    // Each round waits one step longer than the one before, which shifts the moment of the reset
    // against the rhythm of the modules.
    Run(i * kStep);
    host.In([&] {
      own.ResetState();
      own.Attack->SetState(AI_Attack::AttackState::None);
    });
    ASSERT_TRUE(RunUntil([&] { return bool(own.Attack->Target); }, 8));
    // Passes only if the target is kept for the whole 0.2 seconds; a target dropped and found
    // again would be noticed.
    EXPECT_FALSE(RunUntil([&] { return !own.Attack->Target; }, 0.2)) << i;
  }
}

TEST_F(BotMindTest, CarriesTheFallenToTheShaft) {
  AI_Controller &own = AddBot("own", {-4.6f, 0.1f, -4}, 1), &victim = AddBot("victim", {-3.6f, 0.1f, -2.6f}, 2);
  Run(0.5);
  KnockOut(victim);
  host.In([&] { own.Attack->SetTarget(victim.hero.Get(), true); });
  EXPECT_TRUE(RunUntil([&] { return own.Relocate->HoldsTarget(); }, 8));
  // The hero may be gone by the time of the check, so a missing one counts as dead.
  EXPECT_TRUE(
      RunUntil([&] { return !victim.hero || victim.hero->Character()->HealthState() == HealthState::Dead; }, 30));
  Run(1);
  // With the victim gone it must drop the attack and let go of the lift key, or it would go on
  // grabbing at nothing.
  EXPECT_EQ(own.Attack->State(), AI_Attack::AttackState::None);
  EXPECT_FALSE(own.hero->Input->Lift.State);
}

TEST_F(BotMindTest, LeavesWhoIsSwitchedOffWithoutMuchAdo) {
  AI_Controller &own = AddBot("own", {-4.6f, 0.1f, -4}, 1), &victim = AddBot("victim", {-3.6f, 0.1f, -2.6f}, 2);
  Run(0.5);
  // Tries again after the given time and returns how many such lines the host has logged in all,
  // not just the new ones.
  auto linesAfter = [&](double seconds) {
    Run(seconds);
    host.In([&] { own.Relocate->Relocate(victim.hero.Get(), {}); });
    return std::ranges::count_if(host.lines, [](auto& line) { return line.starts_with("The target relocate object"); });
  };
  host.In([&] { victim.hero->GetObject()->SetActive(false); });
  EXPECT_EQ(linesAfter(0), 1);
  // The complaint is held back for about a minute: nothing new after 55 seconds, but a second line
  // after 61.
  EXPECT_EQ(linesAfter(55), 1);
  EXPECT_EQ(linesAfter(6), 2);
  EXPECT_FALSE(own.Relocate->Target);
}

TEST_F(BotMindTest, GetsUpWhereItIsToldToWait) {
  AI_Controller& bot = AddBot("a", {0, 0.1f, -4}, 1, true);
  Run(0.5);
  KnockOut(bot);
  Run(0.2);
  host.In([&] { bot.Behaviour->StartAction(bot.Actions->StopAndWait(30)); });
  // The wait would last 30 seconds, so being healthy within 12 shows that getting up doesn't
  // depend on the action that runs.
  EXPECT_TRUE(RunUntil([&] { return bot.IsHealthy(); }, 12));
}

TEST_F(BotMindTest, ActionsEndByThemselves) {
  AI_Controller& bot = AddBot("a", {0, 0.1f, -4}, 1);
  Run(0.5);
  // Starts an action and returns how long it ran in game time. On the way it checks that the
  // action leaves nothing behind, neither a state nor a destination.
  auto lasts = [&](auto make) {
    double start = host.In([&] {
      bot.Actions->StartAction(make(*bot.Actions));
      return Clock::Now();
    });
    EXPECT_TRUE(RunUntil([&] { return !bot.Actions->IsRunning(); }, 20));
    EXPECT_EQ(bot.Actions->State, AI_ActionState::None);
    EXPECT_FALSE(bot.Movement->HasDestination);
    return host.In([&] { return Clock::Now() - start; });
  };
  EXPECT_NEAR(lasts([](AI_Actions& does) { return does.Jump({}, 0.3f); }), 0.3, 0.05);
  EXPECT_NEAR(lasts([](AI_Actions& does) { return does.DoubleJump({1, 0, 0}, 0.2f); }), 0.9, 0.05);
  EXPECT_NEAR(lasts([](AI_Actions& does) { return does.StopAndWait(1); }), 1.14, 0.05);
  // Exactly 0 means that the action was over before the clock moved on.
  EXPECT_EQ(lasts([](AI_Actions& does) { return does.GoToDestinationAndWait({5, 0, -4}, 0, true); }), 0);
  EXPECT_NEAR(lasts([](AI_Actions& does) { return does.GoToSafeSpotAndWait(2); }), 2, 0.05);
  EXPECT_GT(lasts([](AI_Actions& does) { return does.DiveAndWalkArround(); }), 2.9);
  host.In([] {
    // With every prop switched off there is nothing to pick up, so the action has to end at once
    // instead of waiting for an item.
    for (NetworkSceneObject& prop : *NetworkSceneObject::Spawned) prop.SetActivity(false);
  });
  EXPECT_EQ(lasts([](AI_Actions& does) { return does.PickUpRandomItemAndRelocateOrThrow(); }), 0) << "there is none";

  host.In([&] {
    bot.Actions->StartAction(bot.Actions->StopAndWait(5));
    // Ending a jump leaves the wait alone, since only an action of the named state is ended.
    // Starting the jump, however, replaces the wait without ending it first.
    bot.Actions->TerminateAction(AI_ActionState::Jump);
    EXPECT_TRUE(bot.Actions->IsRunning());
    bot.Actions->StartAction(bot.Actions->Jump({}, 1));
    EXPECT_EQ(bot.Actions->State, AI_ActionState::Jump);
    bot.Actions->TerminateAction(AI_ActionState::Jump);
    EXPECT_FALSE(bot.Actions->IsRunning());
  });
}

TEST_F(BotMindTest, FetchesThings) {
  AI_Controller& bot = AddBot("a", {-5, 0.1f, 0}, 1);
  Run(0.5);
  host.In([&] { bot.Actions->StartAction(bot.Actions->PickUpRandomItemAndRelocateOrThrow()); });
  EXPECT_TRUE(RunUntil([&] { return bot.Relocate->HoldsTarget(); }, 15));
  // It isn't done when the action ends with the item still in its hands; both conditions must hold
  // together.
  EXPECT_TRUE(RunUntil([&] { return !bot.Actions->IsRunning() && !bot.hero->Body->HoldsSomething(); }, 16));
}

TEST_F(BotMindTest, StatesFollowEachOther) {
  // A behaviour whose states write down what happens to them: a plus and the name at the start, a
  // minus and the name at the finish. The order of the calls can then be compared as text.
  struct Story : AI_Behaviour {
    struct Step : AI_State {
      Step(Story& behaviour, const char* name, Step* next = nullptr)
          : AI_State(behaviour), story(behaviour.story), name(name), next(next) {}
      void Start() override {
        // Written before the move to the next state, whose own entries would otherwise come first.
        story += std::string("+") + name;
        if (next) Behaviour.SetState(next);
      }
      void Finish() override { story += std::string("-") + name; }
      std::string& story;
      const char* name;
      Step* next;
    };
    std::string story;
    // The order of the fields matters: the steps keep a reference to story, and first takes the
    // address of last.
    Step idle{*this, "i"}, last{*this, "l"}, first{*this, "f", &last};
    AI_State& Idle() override { return idle; }
  };
  AI_Controller& bot = AddBot("a", {0, 0.1f, -4}, 1);
  Run(0.5);
  host.In([&] {
    Story states;
    states.SetUp(&bot);
    states.SetState(&states.idle);
    EXPECT_EQ(std::exchange(states.story, ""), "+i");
    states.SetState(&states.first);
    // The first state moves on while it is still starting, so it is finished and last is started
    // within the one call to SetState.
    EXPECT_EQ(std::exchange(states.story, ""), "-i+f-f+l");
    EXPECT_EQ(states.State(), &states.last);
    states.StartAction(bot.Actions->StopAndWait(5));
    // An action takes the place of the state: the state is finished and no other starts until
    // Reset goes back to idle and stops the action.
    EXPECT_EQ(std::exchange(states.story, ""), "-l");
    EXPECT_TRUE(bot.Actions->IsRunning());
    states.Reset();
    EXPECT_EQ(states.story, "+i");
    EXPECT_FALSE(bot.Actions->IsRunning());
  });
}

TEST_F(BotMindTest, GoesForPointsUnlessItIsDown) {
  AI_Controller &up = AddBot("up", {-6, 0.1f, -4}, 1, true), &down = AddBot("down", {6, 0.1f, 0}, 1, true);
  Run(0.5);
  KnockOut(down);
  Run(0.2);
  auto& revives = dynamic_cast<AI_BrawlBehaviour&>(*down.Behaviour);
  // Getting up comes first for the bot that is down, and the new point below must not draw it
  // away.
  EXPECT_EQ(revives.State(), &revives.revive);
  Ref<BrawlPointObject> point = host.In([] {
    auto prefab = dynamic_cast<BrawlModeManager&>(*ModeManagerBase::Inst()).pointPrefab;
    Ref<BrawlPointObject> point = Clone(prefab);
    net::NetworkServer::Spawn(point->GetObject());
    point->Activate({2, 1, -4}, {2, 0, -4});
    return point;
  });
  EXPECT_EQ(revives.State(), &revives.revive);
  // The point turns inactive when it is taken, and the score shows that the healthy bot took it.
  EXPECT_TRUE(RunUntil([&] { return !point->IsActive(); }, 8));
  EXPECT_EQ(up.player->Score(), 1);
  EXPECT_TRUE(RunUntil([&] { return down.IsHealthy(); }, 15)) << "it gets up by itself";
}

TEST_F(BotMindTest, RunsWhenItIsAboutToLose) {
  AI_Controller& own = AddBot("own", {0, 0.1f, -4}, 1, true);
  AddBot("enemy", {1.5f, 0.1f, -4}, 2);
  Run(0.5);
  auto& mind = dynamic_cast<AI_BrawlBehaviour&>(*own.Behaviour);
  // Returns whether the bot chooses to run with this score and this share of its health. Reset
  // clears the choice of the call before, and health is filled up first so that each call ends
  // with a loss.
  auto hurt = [&](float score, float health) {
    return host.In([&] {
      mind.Reset();
      own.player->SetScore(score);
      own.hero->Status->SetHealth(own.player->Hitpoints());
      own.hero->Status->SetHealth(health * own.player->Hitpoints());
      return mind.State() == &mind.runToSafeSpot;
    });
  };
  // With 20 points to win, a score of 15 is worth protecting. At half health it still fights; at a
  // fifth it runs.
  host.In([] { ModeManagerBase::Inst()->SetMaxTeamScore(20); });
  EXPECT_FALSE(hurt(15, 0.5f));
  EXPECT_TRUE(hurt(15, 0.2f));
  Vector3 place = At(own);
  Run(2);
  EXPECT_GT(Length(At(own) - place), 2);
  EXPECT_EQ(mind.State(), &mind.runToSafeSpot);
  host.In([&] { own.hero->Status->SetHealth(own.player->Hitpoints()); });
  Run(0.1);
  // Full health ends the flight, so the state doesn't hold on to a reason that is gone.
  EXPECT_NE(mind.State(), &mind.runToSafeSpot);
}

// A power that does nothing itself, so that only the bot's use of the key is tested.
struct FakePower : Superpower {
  DESCRIBED(FakePower, Superpower)
};
REGISTER(FakePower);

TEST_F(BotMindTest, UsesPowersAsTheyAreMeant) {
  AI_Controller &own = AddBot("own", {0, 0.1f, -4}, 1), &enemy = AddBot("enemy", {4, 0.1f, -4}, 2);
  Run(0.5);
  FakePower* power = host.In([&] {
    auto* power = NewObject("Power")->AddComponent<FakePower>();
    power->Config = Shared<SuperpowerConfig>::Make();
    power->Config->energy.energyConsumption = 40;
    power->SetCharacterNetId(own.hero->Character()->NetId());
    own.hero->Status->superpower = power;
    return power;
  });
  // Gives the power another way of using energy and announces it again, so that the bot can adapt
  // to it. Returns for how many seconds the key was held during 150 frames.
  auto presses = [&](std::unique_ptr<EnergyConsumer> consumer, float energy) {
    host.In([&] {
      power->EnergyConsumer = std::move(consumer);
      Superpower::OnInitialized->Raise(power);
    });
    double held = 0;
    for (int i = 0; i < 150; ++i) {
      // Filled up in each frame, so that use of the power can't change the energy the bot sees.
      host.In([&] { own.hero->Status->SetEnergy(energy); });
      Frame();
      held += own.hero->Input->Super.State ? kStep : 0;
    }
    return held;
  };
  // One short of the 40 that a use costs, so it must not press at all.
  EXPECT_EQ(presses(std::make_unique<EnergyPerUsageConsumer>(*power), 39), 0);
  double taps = presses(std::make_unique<EnergyPerUsageConsumer>(*power), 100);
  EXPECT_GT(taps, 0);
  // A power paid for per use is tapped, while the two kinds below are held for more than a second.
  EXPECT_LT(taps, 0.2);
  EXPECT_GT(presses(std::make_unique<EnergyPerSecondConsumer>(*power), 100), 1);
  EXPECT_GT(presses(std::make_unique<EnergyActivatedPerUsageConsumer>(*power), 100), 1);
  // The key may still be held from the run before and would be counted in the next one, which
  // expects none.
  host.In([&] { own.hero->Input->ResetInput(); });
  EXPECT_EQ(presses(std::make_unique<OverrideBodyEnergyConsumer>(*power), 100), 0);
  host.In([&] { enemy.hero->Character()->NetworkDestroy(); });
  Run(0.1);
  // The same consumer and energy led to taps above, so only the missing enemy can explain the
  // zero.
  EXPECT_EQ(presses(std::make_unique<EnergyPerUsageConsumer>(*power), 100), 0) << "nobody is near";
}

}  // namespace
}  // namespace game
