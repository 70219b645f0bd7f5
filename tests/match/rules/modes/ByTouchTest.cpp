#include "engine/canvas/UiRect.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "engine/navigation/Navigation.h"
#include "foundation/core/SceneTools.h"
#include "match/RoofMatch.h"
#include "match/hero/Hero.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "support/PictureWorld.h"
#include "ui/core/UIElement.h"

namespace game {
namespace {

// Ann plays with two thumbs, by what her own device shows.
struct ByTouch : RoofMatch {
  static constexpr int kStick = 1, kButton = 2;
  Text mode;
  int bots = 0;
  float goal = 0;
  Peer *host = nullptr, *ann = nullptr;
  bool isSteering = false, isLifting = false;
  double liftedAt = 0;

  void Adapt(GameModeSettings& rules) override {
    rules.MaxPossibleAIPlayers = bots;
    rules.maxPreperationDuration = 0.1f;
    rules.TargetScoreCountdown = 1;
    if (goal > 0) rules.MaxTeamScore = goal;
  }

  // On a dedicated host she comes late.
  void Begin(bool isHosted, int width = 640) {
    if (!isHosted) {
      host = &Host("");
      host->In([&] { SceneData::Inst()->selectedGameMode = mode; });
      for (const char* id : {"bob", "cat"}) Join(id);
      Run(5);
    }
    ann = &AddPeer();
    ann->In([&] {
      ASSERT_TRUE(Window::Open({.width = width, .height = width * 9 / 16, .isHidden = true}));
      Painter::Current->isBlind = true;
      KeepAcrossScenes(ann->manager->GetObject());
      LocalPlayerInfo::SetPlayerID("ann");
      if (!isHosted) return Connect(*ann);
      Scenes::Load("Rooftop");
      ann->world.Frame();
      SceneData::Inst()->selectedGameMode = mode;
    });
    if (isHosted) host = &Start(*ann, "ann");
    if (isHosted && bots == 0) Join("bob");
    Run(5.5);
  }

  bool IsOver() {
    return ann->In([] { return ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Finished; });
  }
  void Play(double seconds) {
    for (double left = seconds; left > 0 && !IsOver(); left -= 0.1) {
      ann->In([&] {
        if (Ref<NetworkCharacter> own = PlayerData::FindById("ann")->Character())
          mode == "crown" ? GoForCrown(own->Hero()->LiveBreastPosition()) : GoForChicken(*own);
      });
      Run(0.1);
    }
  }

  void GoForCrown(Vector3 place) {
    for (CrownObject& crown : *CrownObject::Spawned)
      Steer(place,
            CrownObject::IsWornBy(PlayerData::FindById("ann")) ? Vector3(0, 0, -5) : crown.GetTransform()->Position());
  }

  // The game lets go of the button for her once she is home.
  void GoForChicken(NetworkCharacter& own) {
    const Vector3 place = own.Hero()->LiveBreastPosition();
    std::optional<Vector3> nearest;
    for (ChickenObject& chicken : *ChickenObject::Spawned)
      if (Vector3 at = chicken.GetTransform()->Position();
          chicken.OwnerId() != own.TeamID() && (!nearest || Length(at - place) < Length(*nearest - place)))
        nearest = at;
    const bool isNear = nearest && Length(*nearest - place) < 1.3f;
    const bool carries = isNear && nearest->y > place.y;
    Lift(carries || (isNear && (!isLifting || Clock::Now() < liftedAt + 1.2)));
    Steer(place,
          carries ? ChickenArenaBase::FindByOwner(own.TeamID())->GetTransform()->Position() : nearest.value_or(place));
  }

  static Vector2 PlaceOf(const char* name) {
    auto corners = Tools::FindChild<UiRect>(GameUI::Inst().Get(), {name})->WorldCorners();
    return Vector2((corners[0] + corners[2]) / 2);
  }
  void Lift(bool holds) {
    if (std::exchange(isLifting, holds) == holds) return;
    holds ? Input::Press(kButton, PlaceOf("Lift")) : Input::Release(kButton);
    liftedAt = Clock::Now();
  }
  void Steer(Vector3 from, Vector3 to) {
    NavPath path;
    if (Navigation::FindPath(from, to, -1, path))
      for (Vector3 corner : path.corners)
        if (to = corner; Length(Vector2(to.x - from.x, to.z - from.z)) > 0.4f) break;
    if (!std::exchange(isSteering, true)) Input::Press(kStick, stick = PlaceOf("Stick"));
    Input::MoveTo(kStick, stick + Normalized(Vector2(to.x - from.x, to.z - from.z)) * 90);
  }

  void Save(const std::string& name) {
    ann->In([] { Painter::Current->isBlind = false; });
    Frame();
    ann->In([&] {
      PictureWorld::Save(mode.Str() + "-" + name, Screen::Capture());
      Painter::Current->isBlind = true;
    });
  }

  void ExpectHerToWin(bool isHosted) {
    Begin(isHosted);
    Play(60);
    ASSERT_TRUE(IsOver());
    EXPECT_EQ(Record(*ann, "ann")->Score(), goal);
    ExpectSameRecords();
    Run(4);
    ann->In([] { EXPECT_TRUE(GameUI::Inst()->finalResultUI->uiElement->IsVisible()); });
  }

  // build/pictures/crown-*.png, chicken-*.png
  void Film() {
    bots = 5;
    Begin(true, 1280);
    for (int i = 10; i < 34 && !IsOver(); ++i) {
      Play(i < 26 ? 0.8 : 6);
      Save(std::to_string(i));
      ann->In([&] { Input::Release(kStick), isSteering = false; });  // a knock-out takes the stick away
      Frame();
    }
  }

  Vector2 stick;
};

struct CrownByTouchTest : ByTouch {
  CrownByTouchTest() { mode = "crown", goal = 3; }
};
TEST_F(CrownByTouchTest, SheWinsAtHome) { ExpectHerToWin(true); }
TEST_F(CrownByTouchTest, SheJoinsLateAndWins) { ExpectHerToWin(false); }
TEST_F(CrownByTouchTest, DISABLED_Film) { goal = 0, Film(); }

struct ChickenByTouchTest : ByTouch {
  ChickenByTouchTest() { mode = "chicken", goal = 1; }
};
TEST_F(ChickenByTouchTest, SheWinsAtHome) { ExpectHerToWin(true); }
TEST_F(ChickenByTouchTest, SheJoinsLateAndWins) { ExpectHerToWin(false); }
TEST_F(ChickenByTouchTest, DISABLED_Film) { goal = 0, Film(); }

}  // namespace
}  // namespace game
