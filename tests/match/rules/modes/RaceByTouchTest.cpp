/*
 * Plays races by touch: a runner is steered with a stick and a button pressed on the screen, and
 * the tests look at finishes, standings and controls on her peer and the host. Act turns her
 * position into a goal, at a group of doors or else on the path's line, and the goal into input.
 * The times movedAt and jumpedAt, kept from call to call, tell it whether she is stuck or still in
 * the air. Tests set arena, bots and width before Arrive, which can use a host made earlier.
 */
#include "ByTouch.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "match/bots/race/AI_RaceDoor.h"
#include "match/bots/race/AI_RaceDoorGroup.h"
#include "match/bots/race/AI_RacePath.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/controls/DigitalButtonExtended.h"
#include "match/presentation/hud/race/PlayerProgressElementUI.h"
#include "match/presentation/hud/race/PlayerProgressUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"
#include "match/rules/modes/race/RaceModeManager.h"
#include "support/match/MoveHero.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizedText.h"

namespace game {
namespace {

struct RaceByTouch : ByTouch {
  int width = 640;
  Vector3 lastPlace;
  // movedAt is when she last got on or had a reason to stand still; 0.9 seconds later she counts
  // as held up. jumpedAt is the last press of the button, be it for a jump or on the revive
  // button.
  double movedAt = 0, jumpedAt = 0;
  int door = 0;  // that she tries

  RaceByTouch() { mode = "race", arena = "RaceLevel1", bots = 1; }

  void Adapt(GameModeSettings& rules) override {
    ByTouch::Adapt(rules);
    rules.maxWaitDuration = 0.1f;
  }

  void Arrive(bool isHosted) {
    // A test that needs others in the match before her makes the host itself, and that one is
    // kept.
    if (!isHosted && !host) host = &Host("");
    AddAnn(isHosted, width);
    Run(1.5);
  }

  void Act(NetworkCharacter& own) override {
    GameplayUI& hud = *GameUI::Inst()->gameplayUI;
    const bool isDown = hud.uiReviveElement->IsVisible();
    if (!isDown && hud.uiControllerElement->IsVisible()) return RunOn(own.Hero()->LiveBreastPosition());
    // Without controls the stick is let go, and movedAt moves along so that the wait doesn't count
    // as being held up.
    Push({});
    movedAt = Clock::Now();
    Input::Release(kButton);
    // While she is down the revive button is tapped: released on each call, and pressed anew once
    // 0.15 seconds have passed since the last press.
    if (!isDown || Clock::Now() < jumpedAt + 0.15) return;
    Input::Press(kButton, PlaceOf(*hud.uiReviveElement->GetInChildren<DigitalButtonExtended>()->Get<UiRect>()));
    jumpedAt = Clock::Now();
  }

  // She jumps over small gaps and whatever holds her up, and waits at wide ones.
  void RunOn(Vector3 place) {
    // Moving no more than 0.5 away from lastPlace leaves movedAt alone, so trembling against an
    // obstacle lets the 0.9 seconds run out.
    if (Distance(place, lastPlace) > 0.5f) lastPlace = place, movedAt = Clock::Now();
    const bool isHeldUp = Clock::Now() > movedAt + 0.9;
    std::optional<Vector3> atDoor = GoalAtDoors(place, isHeldUp);
    Vector3 way = atDoor.value_or(GoalOnLine(place)) - place;
    way = Normalized(Vector3(way.x, 0, way.z));
    auto isGround = [&](float ahead) {
      return Physics::Ray(place + way * ahead, -Vector3::Up(), 3, Constants::Layers->WALKABLE_SHIFTED);
    };
    // Both near probes must miss to make a gap, so a crack under one of them causes no jump. For
    // 0.7 seconds after a press she just steers on, with the button still held.
    const bool isInAir = Clock::Now() < jumpedAt + 0.7, isGap = !isGround(0.6f) && !isGround(0.8f);
    if (isInAir) return Push(way);
    Input::Release(kButton);
    // One hit among the three far probes makes a gap small enough: with ground at 2.1 but none
    // from 0.6 to 1.3 she jumps. If all three miss she stands still, and movedAt is renewed so
    // that waiting doesn't turn into being held up.
    const bool isWide = !isGround(1.1f) && !isGround(1.3f) && !isGround(2.1f);
    if (isWide) movedAt = Clock::Now();
    Push(isWide ? Vector3() : way);
    // At doors she doesn't jump even when held up, as GoalAtDoors has already answered with
    // another door.
    if (isWide || atDoor || !(isGap || isHeldUp)) return;
    Input::Press(kButton, PlaceOf("Jump"));
    jumpedAt = movedAt = Clock::Now();
  }

  static Vector3 GoalOnLine(Vector3 place) {
    const AI_RacePath& line = *AI_RacePath::Spawned->First();
    int next = line.CalculateClosestPointOnPathData(place).nextIdx;
    // Close to the next point she heads for the one after it, unless it is the last.
    if (next + 1 < line.points.Count() && Distance(place, line.points[next]) < 1.5f) ++next;
    // The goal is the nearest spot on the segment, moved up to 3 towards its end, which draws her
    // back to the line while she gets on. On a segment from z 0 to z 10, standing at x 2, z 4, she
    // heads for x 0, z 7.
    Vector3 near = NavigationPath::ClosestPointOnLineSegment(place, line.points[next - 1], line.points[next]);
    return MoveTowards(near, line.points[next], 3);
  }

  std::optional<Vector3> GoalAtDoors(Vector3 place, bool isHeldUp) {
    for (const Ref<AI_RaceDoorGroup>& group : Scenes::FindAll<AI_RaceDoorGroup>()) {
      Vector3 local = group->GetTransform()->ToLocal(place);
      if (std::abs(local.x) > 5 || local.z < -4 || local.z > 1) continue;
      // Held up here, she gives up this door for the next, after the last for the first again.
      // Renewing movedAt gives the new door its own 0.9 seconds.
      if (isHeldUp) door = (door + 1) % group->doors.Count(), movedAt = Clock::Now();
      const Transform& tried = *group->doors[door]->GetTransform();
      // Until she is in line with the door she goes to a spot 1 before it, then to one 2 behind
      // it. With local.z at -2, being 1.2 aside gives -1, and 0.3 aside gives 2.
      return tried.ToWorld({0, 0, std::abs(tried.ToLocal(place).x) < 0.55f || local.z > 0 ? 2 : -1.0f});
    }
    return {};
  }

  void Push(Vector3 way) {
    const bool steers = way != Vector3();
    // The stick is pressed or released only when steering begins or ends; in between the finger
    // just moves.
    if (std::exchange(isSteering, steers) != steers)
      steers ? Input::Press(kStick, stick = PlaceOf("Stick")) : Input::Release(kStick);
    // Turning back by the camera's yaw makes a direction in the world one on the screen: with the
    // camera at 90 degrees, (1, 0, 0) becomes (0, 0, 1), straight up on the stick.
    way = Euler(0, -Camera::Main()->GetTransform()->EulerAngles().y, 0) * way;
    if (steers) Input::MoveTo(kStick, stick + Vector2(way.x, way.z) * (width / 7.0f));
  }

  // From the top: "1 ann 12%; ".
  static std::string Standings() {
    std::string text;
    for (const auto& row : GameUI::Inst()->playerProgressUI->GetAllInChildren<PlayerProgressElementUI>(ActiveOnly))
      text += Format("{0} {1} {2}; ", row->positionText->GetTextValue(), row->TargetPlayer->PlayerID(),
                     row->progressText->GetTextValue())
                  .Str();
    return text;
  }

  static bool HasFinished(Peer& peer) {
    return peer.In([] {
      // The cast to a reference throws if the peer plays another mode, instead of passing that off
      // as not finished.
      return dynamic_cast<RaceModeManager&>(*ModeManagerBase::Inst()).HasFinished(*PlayerData::FindById("ann"));
    });
  }

  void LeaveAndReturn() {
    ann->In([&] {
      // This sets isSteering back to false, so her first push after the return presses the stick
      // anew.
      Push({});
      ann->manager->StopClient();
      Scenes::Load("Empty");
    });
    Run(8);
    Connect(*ann);
    Run(1.5);
  }

  void ExpectHerToFinish() {
    Play(140);
    // On failure ASSERT_TRUE leaves just this function; the test that called it goes on.
    ASSERT_TRUE(IsOver());
    EXPECT_TRUE(HasFinished(*host) && HasFinished(*ann));
    EXPECT_EQ(Records(*ann), Records(*host));
    Run(4);
    ann->In([] { EXPECT_TRUE(GameUI::Inst()->finalResultUI->uiElement->IsVisible()); });
  }

  // Every few seconds, and more closely at her checkpoints and after the end: build/pictures/race-*.png
  void FilmRace() {
    bots = 5, width = 1280;
    Arrive(true);
    Run(2.5);
    // due counts steps of 0.1 seconds down to 0, with a picture at each multiple of 4: set to 16,
    // it gives pictures at 12, 8, 4 and 0. Numbers from 10 on keep the names in order up to 99.
    int due = 12, taken = 10;
    ann->In([&] {
      RaceModeEvents::OnPlayerReachedCheckpoint->Add([&](Ref<PlayerData> runner, Ref<RaceCheckpoint>, int) {
        if (runner->PlayerID() == "ann") due = 16;
      });
    });
    auto shoot = [&] { Save(Format("{0}-{1}", arena, taken++).Str()); };
    for (int i = 0; !IsOver(); ++i) {
      Play(0.1);
      // Every 50 steps are 5 seconds. On such a step due isn't counted down, as the left side
      // already decides.
      if (i % 50 == 0 || (due-- > 0 && due % 4 == 0)) shoot();
    }
    for (int i = 0; i < 9; ++i) {
      shoot();
      Run(0.6);
    }
  }
};

struct RaceAtHomeTest : RaceByTouch {};
TEST_F(RaceAtHomeTest, SheFinishes) {
  arena = "RaceLevel2";
  Arrive(true);
  ExpectHerToFinish();
}
// GoogleTest skips tests named DISABLED_ unless it is told to run them too.
TEST_F(RaceAtHomeTest, DISABLED_FilmLagoon) { FilmRace(); }
TEST_F(RaceAtHomeTest, DISABLED_FilmCrater) { arena = "RaceLevel2", FilmRace(); }

struct RaceOnServerTest : RaceByTouch {};
TEST_F(RaceOnServerTest, SheFinishesTwice) {
  Arrive(false);
  ExpectHerToFinish();
  LeaveAndReturn();
  // She has come back into a new race, so the second run can't pass on the strength of the first
  // finish.
  EXPECT_FALSE(HasFinished(*host) || HasFinished(*ann));
  ExpectHerToFinish();
}

TEST_F(RaceOnServerTest, WhoComesBackAfterHerFinishHasNoControls) {
  // Bob is in the race and not at the finish, so hers doesn't end it.
  host = &Host("");
  Join("bob");
  Arrive(false);
  Run(7);
  auto hasControls = [&] {
    return ann->In([] {
      const GameplayUI& hud = *GameUI::Inst()->gameplayUI;
      return hud.uiControllerElement->IsVisible() || hud.uiReviveElement->IsVisible();
    });
  };
  EXPECT_TRUE(hasControls());
  host->In([] {
    Hero& hero = *PlayerData::FindById("ann")->Character()->Hero();
    const Vector3 finish = RaceCheckpoint::FindById(0)->GetTransform()->ToWorld({0, 1, 1});
    MoveHero(hero, finish - hero.Body->Pelvis.Position());
  });
  Run(0.5);
  EXPECT_FALSE(hasControls());
  // Neither being struck down nor recovering may bring back a button or the stick.
  for (HealthState state : {HealthState::Unconscious, HealthState::Healthy}) {
    host->In([&] { PlayerData::FindById("ann")->Character()->SetHealthState(state); });
    Run(0.2);
    EXPECT_FALSE(hasControls());
  }
  ann->ExpectLine("Nobody leads to the menu");
  LeaveAndReturn();
  Run(4);
  // She has a character, so the controls aren't missing merely for want of one.
  EXPECT_TRUE(Record(*ann, "ann")->HasCharacter());
  EXPECT_FALSE(hasControls());
}

struct StandingsTest : RaceByTouch {};
TEST_F(StandingsTest, RowsFollowThePlaces) {
  Arrive(false);
  Run(3);
  ann->In([] {
    Ref<PlayerData> own = PlayerData::FindById("ann");
    PlayerProgressUI& list = *GameUI::Inst()->playerProgressUI;
    // Replaces the list on Ann's peer and raises its event by hand. The higher progress goes
    // first; a tie leaves her on top.
    auto show = [&](float hers, float his) {
      *PlayerProgress::List = {{own, hers}, {PlayerData::FindById("0"), his}};
      if (his > hers) std::ranges::reverse(*PlayerProgress::List);
      PlayerProgress::OnListUpdated->Raise();
      return Standings();
    };
    // 12.5 and 37.5 both go to the even neighbour, 12 and 38.
    EXPECT_EQ(show(0.125f, 0.375f), "1 0 38%; 2 ann 12%; ");
    EXPECT_EQ(own->Character()->Hero()->GetInChildren<PlayerStatusUI>()->topText->GetTextValue(), "<size=30>#2</size>");
    EXPECT_EQ(show(0.5f, 0), "1 ann 50%; 2 0 0%; ");
    // This turns the rows round but not the numbers of the places.
    list.reverseSorting = true;
    EXPECT_EQ(show(0.5f, 0), "2 0 0%; 1 ann 50%; ");
    list.Stop();
    EXPECT_EQ(Standings(), "");
    EXPECT_TRUE(list.TryActivate());
    EXPECT_TRUE(Text(Standings()).Contains(" 0 0%; ")) << "what its row showed last is written again";
  });
}

TEST_F(StandingsTest, WhoComesLateSeesEverybody) {
  bots = 5;
  host = &Host("");
  Join("bob");
  Run(2);
  Arrive(false);
  Save("late");
  // Each row ends in one semicolon, so this counts rows.
  EXPECT_EQ(std::ranges::count(ann->In(&Standings), ';'), 6);
  Join("cid");
  Run(2);
  const Text standings = ann->In(&Standings);
  EXPECT_TRUE(standings.Contains(" cid ")) << standings.Str() << "he has the row of the bot whose place he took";
  EXPECT_EQ(std::ranges::count(standings.Str(), ';'), 6);
}

}  // namespace
}  // namespace game
