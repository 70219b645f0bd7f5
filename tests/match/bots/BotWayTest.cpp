/*
 * Tests how bots find and follow their way on the roof. The first test checks the arithmetic of a
 * path alone; the others place bots through BotRoof, give them a destination, a target to follow
 * or a volume to react to, and run frames until they arrive or time is up. Orders and checks that
 * touch the world go through host.In.
 */
#include "BotRoof.h"
#include "match/bots/AI_ActionTrigger.h"
#include "match/bots/AI_VolumeTrigger.h"
#include "match/hero/movement/Movement.h"

namespace game {
namespace {

engine::NavPath Line(std::vector<Vector3> corners) { return {engine::NavPath::Complete, std::move(corners)}; }

TEST(NavigationPathTest, FindsPlacesAlongIt) {
  NavigationPath path(64);
  // Lengths leave out height: the first leg counts 4 and not 5, and with the second leg of 6 the
  // total is 10.
  path.distanceDimension = Dimension::XZ;
  path.LoadPath(Line({{0, 0, 0}, {4, 3, 0}, {4, 3, 6}}));
  EXPECT_EQ(path.TotalDistance, 10);
  // Halfway along the first leg, so height is still interpolated, to 1.5.
  EXPECT_EQ(path.GetPointAtDistance(2), Vector3(2, 1.5f, 0));
  // A time past the end gives the last corner.
  EXPECT_EQ(path.GetPointAtTime(2), Vector3(4, 3, 6));
  // The nearest place is (4, 3, 1), which is 4 and 1 more along the path. Looking 2 further ahead
  // gives 7, or z = 3 on the second leg.
  EXPECT_FLOAT_EQ(path.GetClosestDistanceAlongPath({5, 3, 1}), 5);
  EXPECT_EQ(path.GetLookForwardPoint({5, 3, 1}, 2), Vector3(4, 3, 3));

  path.LoadPath(Line({{1, 0, 1}, {1, 0, 1}}));  // it is there already
  EXPECT_EQ(path.GetLookForwardPoint({9, 9, 9}, 1), Vector3(1, 0, 1));
  path.Clear();
  // An empty path answers with the zero vector.
  EXPECT_EQ(path.GetPointAtDistance(1), Vector3());

  std::vector<Vector3> many;
  for (int i = 0; i < 100; ++i) many.push_back({float(i), 0, 0});
  path.LoadPath(Line(many));
  // The path holds 64 points, so of 100 corners a metre apart the first 64 are kept, and they span
  // 63 m.
  EXPECT_EQ(path.TotalDistance, 63);
}

struct BotWayTest : BotRoof {};

TEST_F(BotWayTest, WalksRoundTheShaftAndUpTheDeck) {
  AI_Controller& bot = AddBot("a", {0, 0.1f, -4}, 1);
  Run(0.5);
  for (Vector3 goal : {Vector3(0, 0, 4), Vector3(-7.4f, 1, 4.6f), Vector3(-7.8f, 0, -5)}) {
    host.In([&] { bot.Movement->SetDestination(goal); });
    EXPECT_TRUE(RunUntil([&] { return !bot.Movement->HasDestination; }, 12)) << At(bot).x << " " << At(bot).z;
    // Height is left out, as the goals lie on different levels and the anchor sphere isn't at the
    // feet.
    EXPECT_LT(Length(Tools::SetY(At(bot) - goal, 0)), 0.6f);
    // On arrival the stick has to be released, or the bot would walk on.
    EXPECT_EQ(bot.hero->Input->Vertical, 0);
  }
  // Nowhere to go: it waits.
  host.In([&] { bot.Movement->SetDestination({60, 0, 60}); });
  Vector3 place = At(bot);
  Run(1);
  EXPECT_LT(Length(At(bot) - place), 0.6f);
}

// Off the ground that they know, they first go back there; from a vent they hop down.
TEST_F(BotWayTest, ComeDownFromWallsAndVents) {
  const struct {
    Vector3 from, to;
  } ways[] = {{{-3.5f, 1.1f, -6.9f}, {0, 0, -4}}, {{-2.9f, 1.1f, -4.3f}, {-5, 0, 0}}, {{2.9f, 1.1f, 4.3f}, {5, 0, 0}}};
  std::vector<AI_Controller*> bots;
  for (const auto& way : ways) bots.push_back(&AddBot(Format("{0}", bots.size()), way.from, 1));
  Run(0.5);
  for (size_t i = 0; i < bots.size(); ++i) {
    // They must still be up there, or the way down would not be tested.
    ASSERT_GT(At(*bots[i]).y, 1);
    host.In([&] { bots[i]->Movement->SetDestination(ways[i].to); });
  }
  // All of them walk at once, so the wait for the first also gives time to the others.
  for (AI_Controller* bot : bots)
    EXPECT_TRUE(RunUntil([&] { return !bot->Movement->HasDestination; }, 6)) << At(*bot).x << " " << At(*bot).z;
}

TEST_F(BotWayTest, NoneHangsOverTheWallForLong) {
  std::vector<AI_Controller*> bots;
  for (float x : {-4, -1, 2}) bots.push_back(&AddBot(Format("{0}", bots.size()), {x, 0.6f, -7.05f}, 1));
  Run(1);
  auto hangs = [](AI_Controller* bot) {
    // Only a healthy hero in the Fall state counts, and only above -0.5: whoever has dropped below
    // that hangs no longer.
    return bot->IsHealthy() && bot->hero->Movement->ragdoll->State() == HeroState::Fall && At(*bot).y > -0.5f;
  };
  // At least one has to hang at first, or the check at the end would prove nothing.
  ASSERT_TRUE(host.In([&] { return std::ranges::any_of(bots, hangs); }));
  host.In([&] {
    for (AI_Controller* bot : bots) bot->Movement->SetDestination({At(*bot).x, 0, -3});
  });
  EXPECT_TRUE(RunUntil([&] { return std::ranges::none_of(bots, hangs); }, 4));
}

TEST_F(BotWayTest, FollowsSomebody) {
  AI_Controller& bot = AddBot("a", {-5, 0.1f, -3}, 1);
  Run(0.5);
  Transform* target = host.In([] { return NewObject("Target")->GetTransform(); });
  host.In([&] { bot.Movement->SetFollowTarget(target); });
  for (float x : {0, 4}) {
    host.In([&] { target->SetPosition({x, 0, -4}); });
    // The target moves along x only, so x alone is compared.
    EXPECT_TRUE(RunUntil([&] { return std::abs(At(bot).x - x) < 0.6f; }, 4));
  }
}

// One who is chased flies over the shaft; others are at its edge, or on their way round its corner at full speed.
TEST_F(BotWayTest, NobodyFallsByHimself) {
  AI_Controller &chaser = AddBot("a", {0, 0.1f, -4}, 1), &idler = AddBot("b", {-1, 0.1f, 1.62f}, 1),
                &runner = AddBot("c", {1.6f, 0.1f, -2.2f}, 1);
  Run(0.2);
  Transform* target = host.In([&] {
    chaser.Movement->SetFollowTarget(NewObject("Target")->GetTransform());
    return chaser.Movement->FollowTarget().Get();
  });
  for (int lap = 0; lap < 8; ++lap) {
    host.In([&] {
      // The side changes with every lap and the depth with every second one: (-1.5, 0.6), (1.5,
      // 0.6), (-1.5, -0.6), (1.5, -0.6), then again. The chaser is thus drawn back and forth
      // across the shaft, while the runner turns round each lap.
      target->SetPosition({lap % 2 ? 1.5f : -1.5f, 0.8f, lap % 4 < 2 ? 0.6f : -0.6f});
      runner.Movement->SetDestination(lap % 2 ? Vector3(1.6f, 0, -2.2f) : Vector3(2.9f, 0, 1.4f));
    });
    Run(1.2);
  }
  // Whoever fell into the shaft would be below 0.
  for (AI_Controller* bot : {&chaser, &idler, &runner}) EXPECT_GT(At(*bot).y, 0) << bot->player->PlayerID().Str();
}

TEST_F(BotWayTest, VolumesTellThemWhatToDo) {
  AI_Controller& bot = AddBot("a", {0, 0.1f, -4}, 1);
  Run(0.5);
  std::string story;
  AI_VolumeTrigger* trigger = host.In([&] {
    Object* object = NewObject("Trigger");
    // Switched off while it is put together, so that the volume, the orders and the listeners are
    // in place when it wakes.
    object->SetActive(false);
    auto* trigger = object->AddComponent<AI_VolumeTrigger>();
    trigger->volume.localSpace = true;
    trigger->onStayVolumeThickness = 0.5f;
    auto* orders = object->AddComponent<AI_ActionTrigger>();
    // 60 s outlast the test, so only the order on leaving can end the wait.
    orders->onEnterActions.Add({.action = AI_ActionState::StopAndWait, .actionDuration = 60}, 1);
    orders->onExitActions.Add({.action = AI_ActionState::StopAndWait, .terminate = true}, 1);
    trigger->OnEnter.Add([&](AI_Controller*) { story += "+"; });
    trigger->OnExit.Add([&](AI_Controller*) { story += "-"; });
    object->SetActive(true);
    return trigger;
  });
  // Moves the trigger rather than the bot, then hands back the story and empties it, so each check
  // sees only what this move caused.
  auto moved = [&](float x) {
    host.In([&] { trigger->GetTransform()->SetPosition({x, 0.5f, -4}); });
    Run(0.3);
    return std::exchange(story, "");
  };
  EXPECT_EQ(moved(3), "");
  EXPECT_EQ(moved(0.8f), "+");
  EXPECT_EQ(bot.Actions->State, AI_ActionState::StopAndWait);
  // The bot stays near x = 0. From 1.3 the volume still holds it, thanks to the extra 0.5 for
  // those inside; from 1.8 it no longer does.
  EXPECT_EQ(moved(1.3f), "") << "it is larger for those inside";
  EXPECT_EQ(moved(1.8f), "-");
  EXPECT_EQ(bot.Actions->State, AI_ActionState::None);
  EXPECT_EQ(moved(0), "+");
  host.In([&] { bot.hero->Character()->NetworkDestroy(); });
  Run(0.1);
  EXPECT_EQ(story, "") << "who is gone hasn't left";
  EXPECT_TRUE(trigger->InsideVolume.IsEmpty());
}

TEST_F(BotWayTest, CellsMeetAtTheirFaces) {
  host.In([] {
    AI_VolumeSegmentManager& cells = *AI_VolumeSegmentManager::Inst();
    const AI_Segment& middle = cells.Get({15, 0, 0});
    EXPECT_EQ(middle.volume.Center(), Vector3());
    // Comparing addresses shows that both points get the very same segment, not two equal ones.
    EXPECT_EQ(&cells.Get({-15, 15, 3}), &middle);
    EXPECT_EQ(cells.Get({45, 0, 0}).volume.Center(), Vector3(60, 0, 0));
  });
}

TEST_F(BotWayTest, StepsOutOfTheWay) {
  AI_Controller& bot = AddBot("a", {0, 0.1f, -4}, 1);
  Run(0.5);
  AI_VelocityVolumeTrigger* danger = host.In([&] {
    auto* danger = NewObject("Cart")->AddComponent<AI_VelocityVolumeTrigger>();
    danger->volume.box = {{-1, -1, -1}, {1, 1, 1}};
    danger->GetTransform()->SetPosition({-5, 0.5f, -4});
    return danger;
  });
  // Moves the danger by 4 cm a call. The tests below call it inside RunUntil, so it advances once
  // a frame.
  auto drive = [&] { danger->GetTransform()->SetPosition(danger->GetTransform()->Position() + Vector3(0.04f, 0, 0)); };
  EXPECT_TRUE(RunUntil([&] { return drive(), danger->InsideVolume.Contains(&bot); }, 4));
  // At -1.5 the front of the box would be at -0.5, still short of the bot at 0, so it must have
  // been noticed before the box reached it.
  EXPECT_LT(danger->GetTransform()->Position().x, -1.5f) << "it looks ahead";
  host.In([&] { bot.Actions->StartAction(bot.Actions->AvoidVelocityVolume(danger, 2.5f, 0)); });
  EXPECT_TRUE(RunUntil([&] { return drive(), !danger->InsideVolume.Contains(&bot); }, 2));
  // The action needs a moment to see that the bot is outside and to end.
  Run(0.1);
  EXPECT_FALSE(bot.Actions->IsRunning());
  host.In([&] { bot.Actions->StartAction(bot.Actions->AvoidVelocityVolume(nullptr, 2.5f, 0)); });
  EXPECT_FALSE(bot.Actions->IsRunning()) << "nothing to avoid";
}

}  // namespace
}  // namespace game
