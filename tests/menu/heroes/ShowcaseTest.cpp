/*
 * Checks how the hero on the menu's stand reacts to touches and how he moves when left alone.
 * Fingers are placed by projecting points of his world onto the screen, and the results are read
 * from bone positions and directions, where negative z faces the viewer. Simulated time passes
 * between touch and check, so he can swing, turn or settle. The disabled tests put pictures of
 * these movements together into strips.
 */
#include "engine/graphics/Painter.h"
#include "engine/input/Input.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/rig/Skin.h"
#include "menu/heroes/HeroDescriptionUI.h"
#include "menu/heroes/showcase/ShowcaseRagdollCamera.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/shell/MenuManager.h"
#include "models/GD.h"
#include "online/LocalPlayerInfo.h"
#include "support/PictureWorld.h"
#include "support/menu/MenuTest.h"

namespace game {
namespace {

class ShowcaseTest : public MenuTest {
 protected:
  void SetUp() override {
    Enter();
    camera = MenuManager::Inst()->menuCamera;
    stand = camera->Get<ShowcaseRagdollCamera>()->ragdolls.First();
    // The stand's own reaction is replaced by a counter, so a tap does not open another screen in
    // the middle of a test.
    stand->onTapAction.Clear();
    stand->onTapAction.Add(stand.Get(), [this] { ++taps; });
    Run(1);
  }

  Transform& Bone(const char* name) { return *Tools::FindTransformViaName(stand->GetTransform(), name); }
  Vector3 Head() { return Bone("head_bone").Position(); }
  Vector2 OnScreen(Vector3 point) { return Vector2(camera->WorldToScreen(point)); }
  // Found anew at each call, because the head moves; the point lies slightly above the bone.
  Vector2 Face() { return OnScreen(Head() + Vector3(0, 0.2f, 0)); }
  void Hold(Vector2 at, double seconds) {
    Input::Press(1, at);
    Run(seconds);
  }
  void LetGo(double seconds) {
    Input::Release(1);
    Run(seconds);
  }

  // Him alone, row by row.
  void Film(std::string_view name, int columns, int rows, const std::function<void(int)>& before) {
    constexpr int kWidth = 240, kHeight = 460;
    Picture film(columns * kWidth, rows * kHeight);
    for (int shot = 0; shot < columns * rows; ++shot) {
      before(shot);
      // Drawing is switched on for the captured frame alone, so the time that passes in before
      // costs no rendering.
      Painter::Current->isBlind = false;
      Frame();
      Painter::Current->isBlind = true;
      Picture picture = Screen::Capture();
      // The first row gets the highest y. With 7 columns and 3 rows, shot 0 goes to (0, 920) and
      // shot 8 to (240, 460).
      Vector2 corner(shot % columns * kWidth, (rows - 1 - shot / columns) * kHeight);
      for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
          film.At(int(corner.x) + x, int(corner.y) + y) = picture.At((picture.width - kWidth) / 2 + x, y + 170);
    }
    PictureWorld::Save("menu-" + std::string(name), film);
  }

  Ref<Camera> camera;
  Ref<ShowcaseRagdollVisualizer> stand;
  int taps = 0;
};

TEST_F(ShowcaseTest, ThePlayersHeroStandsInHisClothesAndRecoversFromAPoke) {
  EXPECT_EQ(stand->Maker()->Name(), LocalPlayerInfo::GetSelectedCharacter(""));
  LocalPlayerInfo::SetSelectedSkins({"s_top_hat"});
  stand->Create(stand->Maker()->Name());
  EXPECT_EQ(stand->SkinTarget()->AppliedIds(), List<Text>{"s_top_hat"});
  Vector3 rest = Head();
  EXPECT_GT(rest.y, 0.95f);

  Hold(Face(), 0.06);
  LetGo(0.14);
  EXPECT_EQ(taps, 1);
  // The poke pushes his head away from the viewer, and two seconds later it is back near its rest.
  EXPECT_GT(Head().z, rest.z + 0.05f);
  Run(2);
  EXPECT_LT(Length(Head() - rest), 0.05f);

  stand->SetVisibility(false);
  // Clothes put on while he is hidden must stay hidden with him.
  stand->ApplySkins({"s_top_hat"});
  EXPECT_FALSE(stand->SkinTarget()->Applied.First()->elements.First()->Renderer()->IsActiveAndEnabled());
  stand->Create("../Hero");
  EXPECT_FALSE(stand->Maker());
}

TEST_F(ShowcaseTest, AFingerPullsHimTurnsHimAndDrawsHisLook) {
  Hold(Face(), 0.2);
  Input::MoveTo(1, Face() - Vector2(200, 0));
  Run(0.5);
  float left = Head().x;
  Input::MoveTo(1, Face() + Vector2(200, 0));
  Run(0.5);
  EXPECT_GT(Head().x, left + 0.04f);
  LetGo(1);

  Hold(OnScreen(Vector3(-1.2f, 1.9f, 0)), 1);
  EXPECT_LT(Bone("head_bone").Forward().x, -0.3f);
  LetGo(1);
  EXPECT_LT(Bone("head_bone").Forward().z, -0.75f);  // or wherever he is glancing

  // A drag that begins on the floor turns him, unlike one that begins on his face. Eighteen steps
  // of up to ten degrees make the half turn after which his breast points away from the viewer.
  Vector2 floor = OnScreen(Vector3(0, -0.15f, -0.3f));
  Hold(floor, 0.2);
  for (int step = 1; step <= 18; ++step) {  // at most ten degrees in each
    Input::MoveTo(1, floor + Vector2(25 * float(step), 0));
    Frame();
  }
  LetGo(1);
  EXPECT_GT(Bone("breast_bone").Forward().z, 0.95f);
  // Long holds and drags do not count as taps.
  EXPECT_EQ(taps, 0);

  stand->Create("h_shark");
  Run(1);
  // The next hero starts facing forward and does not inherit the turn.
  EXPECT_LT(Bone("breast_bone").Forward().z, -0.95f);
}

TEST_F(ShowcaseTest, InHisPanelHeLooksAtThePlayer) {
  Hold(OnScreen(Vector3(-1.2f, 1.9f, 0)), 1);  // before anybody has stood there
  LetGo(1);
  Tap("Home/Heroes");
  Tap("Heroes/h_bulldog");
  // From here on the bone helpers read the hero in the panel, while the camera stays the same.
  stand = MenuManager::Inst()->heroDescription->ragdoll;
  int moments = 0;
  for (int moment = 0; moment < 100; ++moment) {
    Run(0.1);
    moments += Angle(Bone("head_bone").Forward(), camera->GetTransform()->Position() - Head()) < 15;
  }
  // He may glance elsewhere, so facing the camera is asked for in more than 40 of 100 samples over
  // ten seconds.
  EXPECT_GT(moments, 40);
}

TEST_F(ShowcaseTest, HeLivesWhileNobodyPlaysWithHim) {
  Vector3 low = Head(), high = low;
  float furthestLook = 0;
  for (int moment = 0; moment < 100; ++moment) {
    Run(0.1);
    // Taken separately for each axis, so low and high span the box in which his head moved: he has
    // to sway, but not wander off.
    low = Min(low, Head());
    high = Max(high, Head());
    furthestLook = std::max(furthestLook, std::abs(Bone("head_bone").Forward().x));
  }
  EXPECT_GT(high.x - low.x, 0.02f);
  EXPECT_LT(Length(high - low), 0.2f);
  EXPECT_GT(furthestLook, 0.3f);
  EXPECT_GT(Bone("left_hand_bone").Position().y, Bone("left_arm_bone").Position().y);

  float rest = Bone("pelvis_bone").Position().y, highest = rest;
  stand->Jump();
  // The highest point is caught frame by frame, since he is back on the ground at the end.
  for (int frame = 0; frame < 50; ++frame) {
    Frame();
    highest = std::max(highest, Bone("pelvis_bone").Position().y);
  }
  EXPECT_GT(highest, rest + 0.08f);
  EXPECT_NEAR(Bone("pelvis_bone").Position().y, rest, 0.03f);
}

TEST_F(ShowcaseTest, DISABLED_FilmOfAPoke) {
  LocalPlayerInfo::SetSelectedSkins({"s_top_hat"});
  Save("podium");
  Hold(Face() + Vector2(30, 0), 0.06);
  LetGo(0.02);
  Film("poke", 8, 1, [this](int) { Run(0.06); });
}

TEST_F(ShowcaseTest, DISABLED_FilmOfWaiting) {
  Film("waiting", 11, 1, [this](int) { Run(0.9); });
  stand->Jump();
  Film("jump", 11, 1, [this](int) { Run(0.06); });
}

TEST_F(ShowcaseTest, DISABLED_AllOfThem) {
  List<Text> ids = GD::IDs::HERO_IDS;
  // There is room for 21 heroes. With fewer, the remainder starts the list again; with more, the
  // last ones are not shown.
  Film("all-heroes", 7, 3, [&](int shot) {
    stand->Create(ids[shot % ids.Count()]);
    Run(1.5);
  });
}

}  // namespace
}  // namespace game
