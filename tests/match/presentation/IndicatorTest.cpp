/*
 * Checks the hints that the interface and the kill cam give during play: the arrow to a ball out
 * of sight, the freeze at a goal and the stamina bar that turns red. The tests place the ball
 * relative to the camera, raise a goal or tap a control, and then read positions, colours and what
 * is drawn. Some of them also save a picture of the result.
 */
#include "HighlightStage.h"
#include "engine/canvas/Image.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/slowmotion/SlowMotionEffect.h"
#include "match/rules/modes/football/BallTransform.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "models/SharedCatalog.h"

namespace game {
namespace {

// Takes corner 0 as the position and the way to the opposite corner as the size: (10, 20) and (40,
// 60) give a 30 by 40 area. This holds for rectangles that are not rotated.
Rect AreaOf(const UiRect& rect) {
  const auto corners = rect.WorldCorners();
  return {Vector2(corners[0]), Vector2(corners[2]) - Vector2(corners[0])};
}

struct IndicatorTest : HighlightStage {
  Transform* AddBall() {
    return host.In([] {
      // Cloned inactive, so that the body is kinematic and BallTransform is in place before the
      // ball wakes and is spawned. Kinematic, it stays where a test puts it.
      Object* ball = CloneInactive(Resources::Load<Object>("Prefabs/Props/Ball"));
      ball->Get<RigidBody>()->SetKinematic(true);
      ball->AddComponent<BallTransform>();
      ball->SetActive(true);
      net::NetworkServer::Spawn(ball);
      return ball->GetTransform();
    });
  }
};

TEST_F(IndicatorTest, AnArrowPointsToTheBallOutOfSight) {
  Transform* ball = AddBall();
  Ref<UiRect> icon, arrow;
  // Takes a place in the camera's own space, where z is depth, and tells whether the icon is shown
  // for it.
  auto put = [&](Vector3 fromCamera) {
    host.In([&] {
      icon = InHud<UiRect>("Off screen/Item"), arrow = InHud<UiRect>("Off screen/Arrow");
      ball->SetPosition(Camera::Main()->GetTransform()->ToWorld(fromCamera));
    });
    Run(0.1);
    return icon->GetObject()->IsActive();
  };
  EXPECT_FALSE(put({1, 1, 10}));
  for (float depth : {10.0f, 0.0f, -10.0f}) {  // also behind the camera it is on its own side
    // A plain perspective division would fail for two of these depths: 30 / 0 has no value, and 30
    // / -10 lands on the left. The icon must stay on the right, 110 inside the edge at 960.
    ASSERT_TRUE(put({30, 0, depth}));
    host.In([&] {
      EXPECT_EQ(icon->AnchoredPosition().x, 960 - 110) << depth;
      EXPECT_GT(arrow->AnchoredPosition().x, icon->AnchoredPosition().x);
      EXPECT_GT(arrow->Up().x, 0.8f);
    });
  }
  for (Vector3 corner : {Vector3(30, -17, 10), {-30, -17, 10}, {-30, 17, 10}}) {
    ASSERT_TRUE(put(corner));
    host.In([&] {
      for (const char* name : {"Controls/Hit", "Controls/Super", "Controls/Stick", "Status", "Chat/Button"})
        EXPECT_FALSE(AreaOf(*icon).Overlaps(AreaOf(*InHud<UiRect>(name)))) << name;
      // The product is positive when both have the same sign: for a corner at y = -17 the arrow
      // has to point down.
      EXPECT_GT(arrow->Up().y * corner.y, 0) << "it points on towards the ball";
    });
  }
  Steer({1, 1});
  put({-30, 2, 10});
  Save("hud-off-screen");
  host.In([&] {
    EXPECT_GT(InHud<Image>("Controls/Stick/Upper right")->color.a, 0.99f);
    EXPECT_EQ(InHud<Image>("Controls/Stick/Lower right")->color.a, 0);
    DestroyNow(ball->GetObject());
  });
  EXPECT_FALSE(icon->GetObject()->IsActive() || arrow->GetObject()->IsActive());
}

TEST_F(IndicatorTest, AGoalFreezesBallAndScorerInTheKillCam) {
  Transform* ball = AddBall();
  host.In([&] {
    Ref<Renderer> goal = Scenes::FindObject("Vent")->GetInChildren<Renderer>();
    Listener post = SuperCoolEffect::OnGoalShown->Add(
        [&](Vector3, SuperCoolEffect::Parents* shown) { shown->Add(goal->GetTransform()); });
    FootballModeEvents::OnFootbalEvent->Raise(FootballEventType::Goal, bob->Character()->Data());
    // The listener refers to a local variable of this block, so it must be gone before the block
    // ends.
    SuperCoolEffect::OnGoalShown->Remove(post);
    EXPECT_TRUE(ball->Get<SlowMotionEffect>()->InSlowMo() && ball->GetInChildren<Renderer>()->isDrawn);
    EXPECT_TRUE(goal->isDrawn);
    // cat has no part in the goal and serves as the contrast: neither slowed nor drawn, while ann
    // and bob are both.
    for (Hero* hero : {ann, bob, cat}) {
      EXPECT_EQ(hero->Refs->slowMotion->InSlowMo(), hero != cat);
      EXPECT_EQ(hero->Refs->skinnedMeshRenderer->isDrawn, hero != cat);
    }
  });
  Run(0.3);
  Save("highlight-goal");
}

TEST_F(IndicatorTest, TheStaminaBarBlinksAtARefusedPunch) {
  host.In([&] {
    // The cost is changed before ann's hero is made anew, so that the new one is built with it.
    SharedCatalog::GetConfig("h_panda")->staminaConsumption = 30;
    ann->Character()->NetworkDestroy();
  });
  Run(0.1);
  ann = &AddHero("ann", 1, {}, 0);
  Run(0.3);
  EXPECT_FALSE(Part(bob, "status/Bars/Stamina"));
  Ref<Image> bar = Part(ann, "status/Bars/Stamina")->Get<Image>();
  // A punch costs 30: with 80 it goes through and the bar keeps its colour, with 10 it is refused
  // and the bar turns red.
  for (float stamina : {80.0f, 10.0f}) {
    host.In([&] {
      GameUI::Inst()->gameplayUI->ShowGameplayUI();
      ann->Character()->SetStamina(stamina);
      EXPECT_NEAR(Part(ann, "status/Bars/Stamina/Fill")->Get<Image>()->fillAmount, stamina / 100, 0.011f);
    });
    Run(0.06);
    Tap("Controls/Hit");
    EXPECT_EQ(bar->color == Color(1, 0, 0), stamina < 30);
  }
  Save("hud-stamina");
}

}  // namespace
}  // namespace game
