/*
 * Checks the rules of football: the strike's path, who has the ball, goals, assists, passes and
 * the keeper. The helpers place heroes and ball on the host and work the heroes' input there,
 * while events, scores and the ball's owner are read on Ann's client. A typical test gives
 * somebody the ball, strikes, lets time run and compares what was heard, in order. Some groups
 * repeat this over a slow and lossy connection.
 */
#include "Duel.h"
#include "engine/input/Joystick.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PunchAction.h"
#include "match/net/InputState.h"
#include "match/presentation/football/LocalTeamGoalpost.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/controls/DigitalButton.h"
#include "match/presentation/hud/controls/UIInputController.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/BallTransform.h"
#include "match/rules/modes/football/FootballFieldManager.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "match/rules/modes/football/Goalpost.h"

namespace game {
namespace {

TEST(BallPathTest, StrongStrikesRiseAndKeepToTheRun) {
  // The strength of the aim sets the length, 0.5 giving 4 of the 8, and at full strength the end
  // also rises by 4. Strong strikes turn less from the run: a full one aimed 90 degrees aside goes
  // 45, so x and z are 8 * 0.7071 = 5.657. At 0.25 the length is 2, and 180 degrees become 120.
  // The tiny x there decides to which side it turns.
  const struct {
    Vector3 aim, end;
  } kCases[] = {{{0, 0, 0.5f}, {0, 0, 4}},
                {{0.5f, 0, 0}, {4, 0, 0}},
                {{0, 0, 1}, {0, 4, 8}},
                {{1, 0, 0}, {5.657f, 4, 5.657f}},         // 45 degrees of the 90
                {{0.001f, 0, -0.25f}, {1.732f, 0, -1}}};  // 120 of the 180
  BallPath path(8);
  for (const auto& [aim, end] : kCases) {
    StrikingBall::CalculatePath(path, {}, aim, Vector3::Forward());
    EXPECT_LT(Distance(path.p3, end), 0.01f) << aim.x << " " << aim.z;
    // Going from a time to its point and back must give the same time.
    EXPECT_NEAR(path.GetClosestTimeOnPath(path.GetPositionAtTime(0.4f)), 0.4f, 0.02f);
    // A point far beyond the end is held to 1, the end of the path.
    EXPECT_EQ(path.GetClosestTimeOnPath(end * 3), 1);
  }
  StrikingBall::CalculatePath(path, {}, {}, Vector3::Forward());
  EXPECT_EQ(path.GetClosestTimeOnPath({1, 2, 3}), 0) << "a path without length";
}

// Ann attacks towards +x, where Bob's goal line lies at 13. The test works their sticks on the host.
struct Football : Duel {
  std::vector<std::string> heard;  // by Ann's device

  // The arena must be set before Begin. The field is reset before the heroes are put in place, so
  // that the reset can't undo their places.
  void SetUp() override {
    arena = "SoccerYard";
    Begin("football");
    host->In([] { FootballFieldManager::Inst()->ResetPositions(); });  // no need to wait for the kick-off
    client->In([&] {
      FootballModeEvents::OnFootbalEvent->Add([this](FootballEventType type, Ref<PlayerData> player) {
        heard.push_back(std::string(EnumText(type)) + " " + (player ? player->PlayerID().Str() : ""));
      });
    });
    Put("ann", {-6, 0, 0});
    Put("bob", {-10, 0, 6});
  }

  static BallController& Ball() { return *BallController::Inst(); }
  static Vector3 PlaceOf(const Text& id) { return HeroOf(id).Body->Pelvis.Position(); }
  Vector3 BallPlace() {
    return host->In([] { return Ball().Position(); });
  }
  float ScoreOf(const Text& id) { return Record(*client, id)->Score(); }
  // Controller 0 stands for nobody and gives an empty name.
  static Text IdOf(uint8_t controller) {
    return controller ? PlayerData::FindByController(controller)->PlayerID() : "";
  }
  Text Owner() {
    return client->In([] { return IdOf(FootballModeManager::Instance()->BallOwnerControllerId()); });
  }

  // Shifts the whole body by one offset, so that its pose is kept and the pelvis ends 0.6 above
  // the ground. From then on the hero ignores input from the network, which would otherwise
  // compete with what the test sets.
  void Put(const Text& id, Vector3 ground) {
    host->In([&] {
      Player(id).Character()->IgnoreNetworkInput = true;
      const Vector3 way = ground + Vector3(0, 0.6f, 0) - PlaceOf(id);
      // The targets are worked out before a part is moved, because moving a transform also carries
      // its children along, and their places would then be read wrongly.
      std::vector<Vector3> places;
      for (BodyPart* part : HeroOf(id).Body->All) places.push_back(part->Position() + way);
      for (size_t i = 0; i < places.size(); ++i) HeroOf(id).Body->All[i]->trans->SetPosition(places[i]);
    });
  }
  void Throw(Vector3 from, Vector3 velocity = {}) {
    host->In([&] {
      // The ball is first freed from its present state, so that no owner or strike goes on
      // steering it.
      Ball().SetState(nullptr);
      Ball().rigid->GetTransform()->SetPosition(from);
      Ball().rigid->SetVelocity(velocity);
    });
  }
  void Walk(const Text& id, Vector3 way, double seconds) {
    // The reference is kept while time runs, so the hero must not be respawned during the walk.
    InputState& input = *host->In([&] { return HeroOf(id).Input.get(); });
    input.Horizontal = way.x, input.Vertical = way.z;
    Run(seconds);
    input.Horizontal = input.Vertical = 0;
  }
  // The player takes the ball there, and has gone a few steps that way.
  void Give(const Text& id, Vector3 ground, Vector3 way) {
    // The way should have length 1. He then starts 2 before the spot with the ball half a step
    // ahead of him, and walks into it.
    Put(id, ground - way * 2);
    Throw(ground - way * 1.5f + Vector3(0, 0.3f, 0));
    Walk(id, way, 0.8);
  }
  void Tap(const Text& id, DigitalState InputState::*button) {
    // The press lasts 0.1 seconds and the run 0.2, so it is over on return.
    host->In([&] { (*HeroOf(id).Input.*button).Press(0.1f); });
    Run(0.2);
  }
  void Strike(const Text& id, Vector3 aim) {
    InputState& input = *host->In([&] { return HeroOf(id).Input.get(); });
    // Two frames of held aim, then one in which the stick is back in the middle and the button is
    // up. The strike must therefore use the aim held before the release.
    for (auto [push, isHeld] : {std::pair(aim, true), {aim, true}, {Vector3(), false}}) {
      input.AimHorizontal = push.x, input.AimVertical = push.z;
      host->In([&] { input.Aim.Receive(isHeld); });
      Frame();
    }
  }
};

using BallTest = Football;

TEST_F(BallTest, ComesDownOnceEverybodyMayRunForIt) {
  const double kickOff = host->In([] {
    // Holds the ball up again, since SetUp has already put it into play.
    FootballFieldManager::Inst()->HoldUp();
    return FootballModeManager::SecondsToKickOff(*ModeManagerBase::Inst()->Settings());
  });
  Put("ann", {0, 0, 0});
  Run(kickOff - 0.1);
  EXPECT_GT(BallPlace().y, 5);
  EXPECT_EQ(Owner(), "");
  Run(1.5);
  EXPECT_EQ(Owner(), "ann");
}

TEST_F(BallTest, StaysAtHerFeetUntilSheIsStunned) {
  Walk("ann", {1, 0, 0}, 2.5);
  // A quarter turn and then a full reversal, the cases in which the ball could most easily be left
  // behind.
  for (Vector3 way : {Vector3(0, 0, 1), Vector3(-1, 0, 0), Vector3(1, 0, 0)}) {
    Walk("ann", way, 1);
    EXPECT_EQ(Owner(), "ann");
    host->In([&] { EXPECT_GT(Dot(Ball().Position() - PlaceOf("ann"), way), 0.15f) << "it is ahead"; });
  }
  Run(0.6);
  client->In([&] {
    // The client has no controller for the ball, just a transform that follows the host's.
    EXPECT_FALSE(BallController::HasInstanceCheck());
    EXPECT_LT(Distance(BallTransform::Inst()->GetTransform()->Position(), BallPlace()), 0.2f);
  });
  host->In([] {
    // Her punch is held back while she has the ball, and must be free again once she has lost it.
    EXPECT_TRUE(HeroOf("ann").Movement->punching->IsDelayed());
    HeroOf("ann").Movement->disableUntil = Clock::Now() + 1;
  });
  Run(0.4);
  EXPECT_EQ(Owner(), "");
  host->In([] { EXPECT_FALSE(HeroOf("ann").Movement->punching->IsDelayed()); });
}

TEST_F(BallTest, FliesAlongItsPathInEveryDirection) {
  for (float power : {0.45f, 1.0f})
    for (float degrees : {0.0f, 90.0f, 180.0f, 270.0f}) {
      const Quaternion turn = Euler(0, degrees, 0);
      const Vector3 way = turn * Vector3::Forward();
      Give("ann", way * -3, way);
      // She aims 40 degrees away from her run, which is less than the 45 that a full strike still
      // allows, so the aim isn't bent.
      Strike("ann", turn * Euler(0, 40, 0) * Vector3::Forward() * power);
      const BallPath path = host->In([] { return Ball().striking->path; });
      // Holds the distance to the end from the last frame in which the ball was still shot. It
      // starts at infinity, so a strike that never flew fails the check below.
      float nearestToEnd = INFINITY;
      for (int step = 0; step < 30 && host->In([] { return Ball().IsShot(); }); ++step, Frame()) {
        EXPECT_LT(Distance(path.GetClosestPosition(BallPlace()), BallPlace()), 0.65f) << power << " " << degrees;
        nearestToEnd = Distance(path.p3, BallPlace());
      }
      EXPECT_LT(nearestToEnd, 0.9f) << power << " " << degrees;
      EXPECT_NEAR(path.p3.y - path.p0.y, power == 1 ? 4 : 0, 0.01f);
    }
  // Two powers in four directions make eight strikes, and no other event may come between them.
  EXPECT_EQ(heard, std::vector<std::string>(8, "Strike ann"));
}

TEST_F(BallTest, StaysWithWhoLetsGoInTheMiddleOfTheStick) {
  Give("ann", {0, 0, 0}, {1, 0, 0});
  Put("bob", {2.6f, 0, 0});
  // The stick returns to the middle while the button is still held, and the press runs out
  // afterwards. That calls the strike off, unlike in Strike, where both happen in the same frame.
  host->In([] { HeroOf("ann").Input->Aim.Press(0.2f), HeroOf("ann").Input->AimHorizontal = 1; });
  Run(0.1);
  host->In([] { HeroOf("ann").Input->AimHorizontal = 0; });
  Run(1);
  EXPECT_TRUE(heard.empty());
  EXPECT_EQ(Owner(), "ann");
}

TEST_F(BallTest, ShakesTheCrossbarAndComesBackWhenLost) {
  int hits = 0;
  client->In([&] {
    FootballModeEvents::OnBallHitCrossbar->Add(
        [&](Ref<BallController> ball, Ref<LocalTeamGoalpost> goal) { hits += !ball && !goal->trueBlue; });
  });
  // It covers the 4 to the goal line in about 0.17 seconds and reaches it still near its starting
  // height.
  Throw({9, 2.6f, 0}, {24, 1.8f, 0});
  Run(0.6);
  EXPECT_EQ(hits, 1);
  EXPECT_LT(BallPlace().x, 12);
  // Far outside the field, from where it must be brought back to the middle.
  Throw({0, 1, 30});
  Run(1);
  EXPECT_LT(Length(BallPlace()), 1.5f);
}

struct OnABadLine : Football {
  void SetUp() override {
    Football::SetUp();
    // Set once the match is running, so that joining and placing the heroes still go over a good
    // line.
    line.Way(client->world) = {.loss = 0.1f, .delay = 0.05f, .jitter = 0.03f};
  }
};
TEST_F(BallTest, WhoComesBackWithItAtHisFeetCanStrike) {
  Give("bob", {0, 0, 0}, {1, 0, 0});
  // Bob was the last to join in Begin, so the last peer is his.
  peers.back().In([&] { peers.back().manager->StopClient(); });
  Run(0.3);
  Peer& back = Join("bob");
  back.In([] { net::NetworkServer::OverrideHeadlessValue(false); });
  Run(2.5);
  ASSERT_EQ(Owner(), "bob");
  back.In([] {
    // Whoever has the ball gets the stick for aiming in place of the hit button, and that must
    // also hold for somebody who returns to it.
    const UIInputController& controls = *GameUI::Inst()->inputController;
    EXPECT_TRUE(controls.aimJoystick->GetObject()->IsActiveInHierarchy());
    EXPECT_FALSE(controls.hit->GetObject()->IsActive());
  });
}

using GoalTest = OnABadLine;

TEST_F(GoalTest, CountsOnceAndIsFollowedByAKickOff) {
  Give("ann", {7, 0, 0}, {1, 0, 0});
  Strike("ann", {0.5f, 0, 0});
  Run(1);
  EXPECT_GT(BallPlace().x, 13.3f) << "it stays in the net";
  // The ball goes into the other goal before the kick-off has followed. Neither the events nor the
  // score may show a second goal.
  Throw({-12, 0.3f, 0}, {-10, 0, 0});
  // He is still down when play is to resume, so the kick-off has to bring him back healthy.
  host->In([] { HeroOf("bob").Status->KnockOut({}); });
  Run(3.8);
  EXPECT_EQ(heard, (std::vector<std::string>{"Strike ann", "Goal ann"}));
  EXPECT_EQ(ScoreOf("ann") - ScoreOf("bob"), 1);
  EXPECT_LT(Length(BallPlace()), 1.5f);
  client->In([] {
    EXPECT_EQ(Player("bob").Character()->HealthState(), HealthState::Healthy);
    // Both are back in their own halves, Bob at positive x and Ann at negative.
    EXPECT_GT(HeroOf("bob").LiveBreastPosition().x, 4);
    EXPECT_LT(HeroOf("ann").LiveBreastPosition().x, -4);
  });
  Run(0.5);
  const float before = host->In([] { return PlaceOf("bob").x; });
  Walk("bob", {-1, 0, 0}, 1);
  host->In([&] { EXPECT_LT(PlaceOf("bob").x, before - 2.3f) << "he isn't stuck in the floor"; });
}

TEST_F(GoalTest, GoesToTheShooterOrElseToTheNearestOfTheOthers) {
  Join("cat");
  Run(3);
  enum Who { Nobody, Ann, Bob, Cat };
  const Text kIds[] = {"", "ann", "bob", "cat"};
  // In each case Cat passes to passTo, shooter shoots, and the ball is in Bob's goal ago seconds
  // later. After 3.7 seconds the shot still counts for Ann, with Cat's assist. After 4.1 it is too
  // old, and Cat gets the goal as the nearest blue player. Bob's shot into his own goal also goes
  // to Cat.
  const struct {
    Who passTo, shooter;
    double ago;
    Who scorer, assist;
  } kCases[] = {{Ann, Ann, 3.7, Ann, Cat},
                {Nobody, Ann, 0, Ann, Nobody},
                {Ann, Ann, 4.1, Cat, Nobody},
                {Cat, Bob, 0, Cat, Nobody}};
  host->In([] {
    Player("cat").SetTeamID(Team::BLUE);
    // Four goals follow, and they must not end the match early.
    ModeManagerBase::Inst()->SetMaxTeamScore(10);
  });
  for (const auto& [passTo, shooter, ago, scorer, assist] : kCases) {
    // Looks the player up in the current world, so it has to be called inside host->In.
    auto controller = [&](Who who) -> uint8_t { return who ? Player(kIds[who]).ControllerID() : 0; };
    Put("cat", {10, 0, 6});
    host->In([&] {
      Ball().events.Add(FootballPassEvent(controller(Cat), controller(passTo)));
      Ball().events.Add(FootballShootEvent(controller(shooter)));
    });
    Run(ago + 0.04);
    Throw({14.5f, 0.3f, 0});
    Run(0.1);
    host->In([&] {
      auto* goal = static_cast<const FootballGoalEvent*>(Ball().events.GetLastEvent(FootballEventType::Goal, 1));
      ASSERT_TRUE(goal);
      EXPECT_EQ(IdOf(goal->controllerId), kIds[scorer]) << ago;
      EXPECT_EQ(IdOf(goal->assistControllerId), kIds[assist]) << ago;
    });
    // Lets the kick-off pass and this case's shot grow too old to count in the next one.
    Run(4.2);
  }
  host->In([] { ModeManagerBase::Inst()->FinishMatch(); });
  Throw({14.5f, 0.3f, 0});
  Run(0.2);
  // The four cases gave blue four points, and the ball thrown in after the end adds none.
  EXPECT_EQ(ScoreOf("ann") + ScoreOf("cat"), 4) << "none after the end";
}

TEST_F(GoalTest, APassFindsTheMateAndAShotTheGoal) {
  host->In([] { Player("bob").SetTeamID(Team::BLUE); });
  Put("bob", {7, 0, 2});
  Give("ann", {0, 0, -3}, {1, 0, 0});
  Tap("ann", &InputState::Jump);
  EXPECT_EQ(Owner(), "ann") << "only bots pass by their button";
  // The pass is called directly, as a bot would do it, since the tap has just been shown to do
  // nothing.
  host->In([] { Ball().passing->Pass(HeroOf("ann")); });
  Run(1.2);
  ASSERT_EQ(Owner(), "bob");
  // Bob waits at a z of 2, so he runs slightly inwards, towards the middle of the goal.
  Walk("bob", {1, 0, -0.2f}, 0.8);
  Tap("bob", &InputState::Hit);
  host->In([] { Ball().shooting->Shoot(HeroOf("bob")); });
  Run(1);
  // There is a single "Shoot bob", so tapping Hit didn't shoot and the direct call did.
  EXPECT_EQ(heard, (std::vector<std::string>{"Pass ann", "Shoot bob", "Goal bob"}));
  host->In([] {
    auto* goal = static_cast<const FootballGoalEvent*>(Ball().events.GetLastEvent(FootballEventType::Goal, 1));
    EXPECT_TRUE(goal && IdOf(goal->assistControllerId) == "ann");
  });
}

using KeeperTest = OnABadLine;

TEST_F(KeeperTest, ReachesWhatNobodyElseWould) {
  auto keeper = [&] {
    return client->In([] { return IdOf(FootballModeManager::Instance()->RedGoalkeeperControllerId()); });
  };
  auto saves = [&] { return std::ranges::count(heard, "GoalInterception bob"); };
  // At 8.2 Bob is too far from his goal to be its keeper, at 11 he is. The count is checked at the
  // start of both rounds, so the six strikes past him at 8.2 must bring no save.
  for (float x : {8.2f, 11.0f}) {
    EXPECT_EQ(saves(), 0);
    for (float more : {0.0f, 0.03f, 0.06f})
      for (auto [power, distance] : {std::pair(0.5f, 4.5f), {0.66f, 6.5f}}) {  // with a foot, with the hands
        // He stands 1.85 beside the line of the strike, so he has to reach for the ball.
        Put("bob", {x, 0, 1.85f});
        Give("ann", {x - distance, 0, 0}, {1, 0, 0});
        EXPECT_EQ(keeper(), x > 9 ? "bob" : "");
        Strike("ann", {power + more, 0, 0});
        // Waits about as long as the ball needs to get to him: 0.32 seconds for 4.5 and 0.46 for
        // 6.5.
        Run(distance / 14);
      }
  }
  // The last save still has to cross the slow line before it can be counted.
  Run(1);
  EXPECT_GE(saves(), 2) << "of six, each as far off as he can surely reach";
}

}  // namespace
}  // namespace game
