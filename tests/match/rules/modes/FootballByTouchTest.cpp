/*
 * Plays football through the real controls, by touch or by keys and mouse, and checks that strikes
 * match their preview, that stray taps don't shoot and that late joiners can win. Act sends her to
 * the ball or to a corner of the goal and calls Aim or LetGo, which share aimedFor as the record
 * of a strike under way. Other fixtures change the arena and the connection, compare the drawing
 * cost of the fields with the roof's, or collect pictures on sheets.
 */
#include "ByTouch.h"
#include "engine/graphics/LineRenderer.h"
#include "match/hero/BodyParts.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/football/BallTrajectoryFX.h"
#include "match/presentation/football/LocalTeamGoalpost.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"
#include "match/rules/modes/football/BallController.h"
#include "match/rules/modes/football/BallTransform.h"
#include "match/rules/modes/football/FootballFieldManager.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "match/rules/modes/football/Goalpost.h"
#include "support/match/MoveHero.h"
#include "ui/localization/LocalizedText.h"
#include "ui/sound/SoundIdentityPreset.h"
#include "ui/sound/SoundSource.h"
#include "ui/windows/UINotification.h"

namespace game {
namespace {

// She fetches the ball, runs at the goal, and strikes: with two thumbs, or with keys and mouse.
struct FootballByTouch : ByTouch {
  static constexpr int kMouse = 0;
  bool usesMouse = false;
  Key strikes = Key::RightMouse;
  // At 0 no strike is under way and its button is up.
  int aimedFor = 0;  // tenths of a second
  // The share of a full pull, used alike for the thumb's distance and for the mouse's target.
  float power = 0.55f;
  Vector2 aimStick;

  FootballByTouch() { mode = "football", arena = "SoccerYard", goal = 2; }

  static LineRenderer& Preview() { return *Scenes::Find<BallTrajectoryFX>()->Get<LineRenderer>(); }
  static bool HasBall() {
    return FootballModeManager::Instance()->BallOwnerControllerId() == PlayerData::FindById("ann")->ControllerID();
  }

  void Act(NetworkCharacter& own) override {
    const Vector3 place = own.Hero()->LiveBreastPosition();
    const Vector3 corner = Goalpost::FindOpposer(own.TeamID())->GetTransform()->Position() + Vector3(0, 0, 1.8f);
    const Vector3 target = HasBall() ? corner : BallTransform::Inst()->GetTransform()->Position();
    usesMouse ? Type(OnStick(target - place)) : Steer(place, target);
    // Five calls aim and the next one lets go, which is the strike. Losing the ball or getting too
    // far away also lets go. If she still has the ball afterwards, the count starts again from 0.
    if (HasBall() && Distance(place, corner) < 7.5f && aimedFor < 5)
      Aim(place, corner - place);
    else
      LetGo();
  }

  static void Type(Vector2 way) {
    // Opposite keys get opposite signs, so they can't both be down. A way of (0.7, 0.7) holds d
    // and w, while (0.3, 0.95) holds just w. Keys below the threshold are released on each call,
    // so a turn leaves none stuck.
    for (auto [key, push] : {std::pair('d', way.x), {'a', -way.x}, {'w', way.y}, {'s', -way.y}})
      push > 0.38f ? Input::PressKey(Key(key)) : Input::ReleaseKey(Key(key));
  }
  void Aim(Vector3 place, Vector3 way) {
    // The first call presses and the later ones just move. The thumb's starting point is kept,
    // because the pull is measured from there.
    if (aimedFor++ == 0) usesMouse ? Input::PressKey(strikes) : Input::Press(kButton, aimStick = PlaceOf("Aim"));
    if (usesMouse) {
      // The height is dropped before normalizing, so the length depends on power alone: 0.55 puts
      // the target 4.4 ahead of her. The mouse then goes to where that point near the ground
      // appears on the screen.
      const Vector3 target = place + Normalized(Vector3(way.x, 0, way.z)) * (8 * power);
      return Input::MoveTo(kMouse, Vector2(Camera::Main()->WorldToScreen({target.x, 0.56f, target.z})));
    }
    // The pull grows with the screen: at power 0.55 it is about 94 pixels on a height of 1080 and
    // about 62 on 720.
    Input::MoveTo(kButton, aimStick + OnStick(way) * (power * 170 * float(Screen::Height()) / 1080));
  }
  // Needs her to host, since it reads the BallController, which a mere client doesn't have. It
  // returns the way from the first to the last point of the preview.
  Vector3 StrikeAsShown() {
    Begin(true);
    // Stops when the fifth call has aimed and the button is still down, so the preview can be read
    // just before the strike.
    for (int i = 0; i < 200 && aimedFor < 5; ++i) Play(0.1);
    const Vector3 shown = ann->In([] {
      EXPECT_TRUE(Preview().IsEnabled());
      return Preview().points.Last() - Preview().points.First();
    });
    Play(0.2);
    ann->In([&] {
      EXPECT_FALSE(Preview().IsEnabled());
      // Start and end are compared as a difference, because the ball moves on with her between the
      // preview and the strike.
      const BallPath& flown = BallController::Inst()->striking->path;
      EXPECT_LT(Distance(flown.p3 - flown.p0, shown), 0.3f);
    });
    return shown;
  }
  void LetGo() {
    // The count is cleared in the same step, so further calls without a new aim send no input.
    if (std::exchange(aimedFor, 0) > 0) usesMouse ? Input::ReleaseKey(strikes) : Input::Release(kButton);
  }
};

using FootballHostedTest = FootballByTouch;
TEST_F(FootballHostedTest, SheWinsByTouch) { ExpectHerToWin(true); }
TEST_F(FootballHostedTest, SheWinsByMouse) { usesMouse = true, ExpectHerToWin(true); }

TEST_F(FootballHostedTest, AFullStrikeGoesWhereThePreviewShowed) {
  power = 1;
  // A full strike rises by 4, the same height that BallPathTest expects.
  EXPECT_NEAR(StrikeAsShown().y, 4, 0.05f);
}
TEST_F(FootballHostedTest, KeysAloneStrikeLowToWhereSheRuns) {
  usesMouse = true, strikes = Key('j');
  const Vector3 strike = StrikeAsShown();
  EXPECT_GT(std::abs(strike.x), 3);
  // The power is still 0.55 here, and the strike must stay near the ground.
  EXPECT_LT(strike.y, 1);
}

// Her thumb still taps where the button was, and then the system takes it away.
TEST_F(FootballHostedTest, OnlyWhoMeansItShoots) {
  Begin(true);
  // Read before she has the ball, because the button is hidden from whoever has it.
  const Vector2 button = ann->In([] { return PlaceOf("Hit"); });
  // Short steps, so that the taps begin right after she gets the ball.
  for (int i = 0; i < 100 && !ann->In(HasBall); ++i) Play(0.02);
  // Three taps of 0.08 seconds, which begin about 0.1, 0.3 and 0.5 seconds after she got the ball.
  for (double pause : {0.1, 0.12, 0.12}) {
    Run(pause);
    ann->In([&] { Input::Press(kButton, button); });
    Run(0.08);
    ann->In([] { Input::Release(kButton); });
  }
  // A shot set off by one of the taps would have parted her from the ball by now.
  Run(1);
  EXPECT_TRUE(ann->In(HasBall)) << "tapped";
  // The press lands off the middle of the stick, so that there is an aim to preview. Cancelling it
  // must end the aim without a strike.
  ann->In([&] { Input::Press(kButton, PlaceOf("Aim") + Vector2(30, 30)); });
  Run(0.5);
  ann->In([] {
    EXPECT_TRUE(Preview().IsEnabled());
    Input::Cancel(kButton);
  });
  Run(0.5);
  EXPECT_TRUE(ann->In(HasBall)) << "taken away";
}

struct FootballFarAwayTest : FootballByTouch {
  FootballFarAwayTest() { arena = "GymFootball", way = {.loss = 0.1f, .delay = 0.06f, .jitter = 0.04f}; }
};
TEST_F(FootballFarAwayTest, SheJoinsLateAndWinsByTouch) { ExpectHerToWin(false); }
TEST_F(FootballFarAwayTest, SheJoinsLateAndWinsByMouse) { usesMouse = true, ExpectHerToWin(false); }

struct KickOffTest : FootballByTouch {
  bool HearsWhistle(bool isHosted) {
    Begin(isHosted);
    Run(1);
    return ann->In([] {
      const int whistle = SoundIdentityPreset::Inst()->GetIdentity("Whistle")->m_id;
      // Looks for a source that holds the whistle's clip, so the test needs no real sound.
      return Tools::Exists(Scenes::FindAll<SoundSource>(),
                           [&](const auto& source) { return source->ClipId() == whistle; });
    });
  }
};
TEST_F(KickOffTest, IsWhistled) { EXPECT_TRUE(HearsWhistle(true)); }
TEST_F(KickOffTest, IsNotWhistledAgainForWhoComesLate) { EXPECT_FALSE(HearsWhistle(false)); }

// As a match's camera sees their middles, without heroes.
struct FieldTest : PictureWorld {
  Screen::Counts CostOf(const Text& scene) {
    Scenes::Load(scene);
    Run(0.1);
    // The same viewpoint is set after each load, so that the counts differ by the scene and not by
    // the camera.
    Camera::Main()->GetTransform()->SetPosition({0, 11, -14});
    Frame();
    return Screen::LastCounts();
  }
};
TEST_F(FieldTest, CostsNoMoreThanTheRoof) {
  world.Start("Empty");
  const Screen::Counts roof = CostOf("Rooftop");
  for (const char* field : {"SoccerYard", "GymFootball"}) {
    const Screen::Counts cost = CostOf(field);
    EXPECT_LE(cost.triangles, roof.triangles) << field;
    EXPECT_LE(cost.drawCalls, roof.drawCalls) << field;
  }
}

// build/pictures/football-*.png
struct FootballFilmTest : FootballByTouch {
  Picture sheet{3 * 640, 4 * 360};
  int taken = 0;

  void Add(const Picture& picture, const std::string& name) {
    // Fills three columns from left to right, with the first row at the highest y. With taken at 4
    // the picture goes to (640, 720). Pictures may be at most 640 by 360, or they run into their
    // neighbours.
    for (int y = 0; y < picture.height; ++y)
      for (int x = 0; x < picture.width; ++x)
        sheet.At(taken % 3 * 640 + x, (3 - taken / 3 % 4) * 360 + y) = picture.At(x, y);
    // A sheet is saved when its twelfth picture is in, and the next twelve then overwrite it in
    // memory.
    if (++taken % 12 == 0) PictureWorld::Save("football-" + name + std::to_string(taken / 12), sheet);
  }

  void Shoot(uint8_t team, const std::string& name) {
    goal = 0, bots = 5, power = 0.62f;
    Begin(true);
    int due = 0;  // pictures
    ann->In([&] {
      if (PlayerData::FindById("ann")->TeamID() != team) {
        // Swaps the sides of all players, as 3 minus the team turns 1 into 2 and 2 into 1. The
        // characters are then spawned again, so that they belong to the new teams.
        for (PlayerData& record : *PlayerData::Created) record.SetTeamID(3 - record.TeamID());
        ModeManagerBase::Inst()->DestroyCharacters();
        ModeManagerBase::Inst()->SpawnCharacters();
      }
      FootballModeEvents::OnFootbalEvent->Add(
          [&](FootballEventType type, Ref<PlayerData>) { due = type == FootballEventType::Goal ? 24 : 3; });
    });
    for (int i = 0; i < 900 && taken < 60 && !IsOver(); ++i) {
      Play(0.1);
      // After a goal due runs down from 24, and pictures are taken at 20, 16, 12, 8, 4, 3, 2, 1
      // and 0: sparse at first, then dense. Another event gives three in a row. The countdown
      // pauses in rounds where an earlier condition already asks for a picture.
      if (i % 50 == 0 || aimedFor == 4 || (due-- > 0 && (due < 4 || due % 4 == 0))) Add(Look(), name);
      if (i % 10 == 0) ann->In([&] { Input::Release(kStick), isSteering = false; }), Frame();
    }
  }
};
TEST_F(FootballFilmTest, AnothersGoalIsShownWithItsBallAndThenHisName) {
  Begin(true);
  ann->In([] {
    const Vector3 goal = Goalpost::Find(PlayerData::FindById("ann")->TeamID())->GetTransform()->Position();
    // Points from Ann's goal back into the field, whichever side it stands on.
    const Vector3 out(goal.x > 0 ? -1 : 1, 0, 0);
    Hero& bob = *PlayerData::FindById("bob")->Character()->Hero();
    // The height is multiplied by 0, so Bob is shifted along the ground and keeps his own height.
    MoveHero(bob, (goal + out * 6 + Vector3(0, 0, 2) - bob.LiveBreastPosition()) * Vector3(1, 0, 1));
    FootballFieldManager::Inst()->ResetPositions();  // in play before its time
    BallController& ball = *BallController::Inst();
    ball.rigid->GetTransform()->SetPosition(goal + out * 2);
    // The ball has 2 to go at a speed of 10. Nobody has shot it, so the goal falls to the nearest
    // opponent of Ann's team, and Bob's name is expected on the banner.
    ball.rigid->SetVelocity(out * -10);
  });
  for (int i = 0; i < 50 && !ann->In(SuperCoolEffect::IsPlayingNow); ++i) Frame();
  auto isSeen = [](Vector3 point) {
    const Vector3 place = Camera::Main()->WorldToScreen(point);
    // A point behind the camera can also be projected into the picture, so its depth must be
    // positive.
    return place.z > 0 && Rect(Vector2(), Vector2(Screen::Width(), Screen::Height())).Contains(Vector2(place));
  };
  // Twelve pictures fill exactly one sheet, so it gets saved.
  for (int i = 0; i < 12; ++i) {
    Run(0.14);
    Add(Look(), "goal-");
    ann->In([&] {
      if (!SuperCoolEffect::IsPlayingNow()) return;
      const Vector3 ball = BallTransform::Inst()->GetTransform()->Position();
      EXPECT_TRUE(isSeen(ball)) << i;
      EXPECT_TRUE(isSeen(LocalTeamGoalpost::FindNearest(ball)->GetTransform()->Position())) << i;
    });
  }
  const Text& banner = ann->In([]() -> const Text& {
    return GameUI::Inst()->gameplayUI->textNotifications->topTextNotification->labels[0]->GetTextValue();
  });
  EXPECT_TRUE(banner.Contains("bob")) << banner.Str();
}
TEST_F(FootballFilmTest, DISABLED_Yard) { Shoot(Team::BLUE, "yard-"); }
TEST_F(FootballFilmTest, DISABLED_Gym) { arena = "GymFootball", Shoot(Team::RED, "gym-"); }

}  // namespace
}  // namespace game
