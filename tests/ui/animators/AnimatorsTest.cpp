/*
 * Runs two kinds of picture animator for measured times and reads positions, colours, sprites and
 * counters in between. One moves items along waypoints to a final point and reports single
 * arrivals and the end of all; the other changes sprites in place. The fixture provides three
 * sprites of different sizes and builds path animators whose later items fly longer, so a test can
 * stop between two arrivals.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/animators/UIPathAnimator.h"
#include "ui/animators/UISpriteAnimator.h"
#include "ui/core/UICanvas.h"

namespace game {
namespace {

struct AnimatorsTest : TestWorld {
  Canvas* canvas = Add<Canvas>();
  List<Ref<Sprite>> sprites;

  AnimatorsTest() {
    for (int i = 0; i < 3; ++i) {
      Sprite* sprite = Resources::Make<Sprite>();
      sprite->area = Vector2(float(10 * (i + 1)));
      sprites.Add(sprite);
    }
  }
  int Shown(const Image* image) const { return sprites.IndexOf(image->sprite); }

  // Item i flies for duration * (i + 1), so two items with the default take 0.5 and 1 second. The
  // coins must exist before the animator is added, because its items are already expected to be
  // filled in the loop that follows.
  UIPathAnimator* AddAnimator(int count, float duration = 0.5f) {
    Object* object = NewObject("Coins", canvas);
    for (int i = 0; i < count; ++i) {
      Object* coin = NewObject("Coin", object);
      coin->AddComponent<Image>();
      auto item = coin->AddComponent<UIPathAnimatedImage>();
      item->duration = duration * float(i + 1);
      item->waypoints = {Vector3(10, 0, 0), Vector3(20, 10, 0)};
    }
    auto animator = object->AddComponent<UIPathAnimator>();
    for (auto& item : animator->items) item->animator = animator;
    animator->frames = sprites;
    return animator;
  }
};

TEST_F(AnimatorsTest, ItemsFlyToTheFinalPointAndTellWhenAllAreThere) {
  UIPathAnimator* animator = AddAnimator(2);
  Object* purse = NewObject("Purse", canvas);
  purse->GetTransform()->SetPosition({50, 60, 0});
  animator->finalPoint = purse->GetTransform();
  animator->deactivateOnEnd = true;
  int any = 0, all = 0;
  animator->OnCompletedAnyListener.Add([&] { ++any; });
  animator->OnCompletedAllListener.Add([&] { ++all; });
  Object* hint = NewObject("Hint", canvas);
  hint->SetActive(false);
  hint->AddComponent<UIElement>();
  // The navigation events below name the hint only by text, so it is listed among a canvas's
  // elements.
  Add<UICanvas>()->uiElements.Add(hint->Get<UIElement>());
  animator->onStartNav = FromJson<List<NavigatioEvent>>(R"([["Hint", "Show"]])");
  animator->onEndNav = FromJson<List<NavigatioEvent>>(R"([["Hint", "Hide"]])");
  Frame();
  // With nothing in flight, deactivateOnEnd switches the object off within the first frame;
  // RestartAll has to switch it on again.
  EXPECT_FALSE(animator->GetObject()->IsActive());
  Run(1);

  animator->RestartAll(true);
  EXPECT_TRUE(animator->GetObject()->IsActive());
  EXPECT_TRUE(hint->IsActive());
  auto image = animator->items[0]->Get<Image>();
  EXPECT_EQ(image->color.a, 1);
  // The items need 0.5 and 1 second. At 0.56 only the first has arrived; 0.6 later, at 1.16, both
  // have.
  Run(0.56);
  EXPECT_EQ(std::pair(any, all), std::pair(1, 0));
  EXPECT_EQ(image->color.a, 0) << "hides soon after its arrival";
  EXPECT_EQ(animator->items[0]->GetTransform()->Position(), Vector3(50, 60, 0));
  Run(0.6);
  EXPECT_EQ(std::pair(any, all), std::pair(2, 1));
  EXPECT_FALSE(animator->GetObject()->IsActive());
  EXPECT_FALSE(hint->IsActive());
  EXPECT_EQ(animator->items[1]->Get<Image>()->color.a, 0);
}

TEST_F(AnimatorsTest, RestartWithoutForceLeavesFlyingItemsAlone) {
  // The shortest flight lasts 1 second, so nothing has landed after 0.1. The second call must
  // therefore add two items to the one already flying, which makes three.
  UIPathAnimator* animator = AddAnimator(4, 1);
  animator->Restart(1, false);
  Run(0.1);
  animator->Restart(2, false);
  std::vector<bool> playing;
  for (const auto& item : animator->items) playing.push_back(item->IsPlaying());
  EXPECT_EQ(playing, (std::vector{true, true, true, false}));
}

TEST_F(AnimatorsTest, PicturesTurnOnceOnTheWay) {
  UIPathAnimator* animator = AddAnimator(2, 0.9f);
  auto still = static_cast<UIPathAnimatedImage*>(animator->items[1].Get());
  // At speed 0 the item keeps the frame it starts from, while the first one turns.
  still->animationSpeed = 0;
  still->startFromFrame = 1;
  animator->RestartAll(true);
  auto image = animator->items[0]->Get<Image>();
  std::vector<int> shown;
  // Three frames share 0.9 seconds, 0.3 for each. The looks at 0.16, 0.48 and 0.8 seconds fall
  // well inside the frames 0, 1 and 2.
  for (int i = 0; i < 3; ++i) {
    Run(0.16);
    shown.push_back(Shown(image.Get()));
    EXPECT_EQ(image->GetRect()->Size(), image->sprite->Area());
    Run(0.16);
  }
  EXPECT_EQ(shown, (std::vector{0, 1, 2}));
  EXPECT_EQ(still->CurrentFrame(), 1);
}

TEST_F(AnimatorsTest, VariantsStayWithinTheirRange) {
  UIPathAnimator* animator = AddAnimator(1);
  UIPathAnimatedItem& item = *animator->items[0];
  // With all spreads at zero the variant has to be an exact copy.
  item.CreateVariant(0, 0, 0, 0, 0, 0, 1);
  EXPECT_EQ(animator->items[1]->waypoints, item.waypoints);
  EXPECT_EQ(animator->items[1]->duration, item.duration);
  item.CreateVariant(2, 3, 1, 0.2f, 0.4f, 10, 20);
  ASSERT_EQ(animator->items.Count(), 22);
  // Items 0 and 1 are the original and its exact copy, so the twenty scattered variants begin at
  // 2. The extra 0.001 allows for rounding; delays may lie between 0 and 0.4.
  for (int i = 2; i < 22; ++i) {
    const UIPathAnimatedItem& variant = *animator->items[i];
    EXPECT_LE(Distance(variant.GetTransform()->Position(), item.GetTransform()->Position()), 3.001f);
    EXPECT_LE(Distance(variant.waypoints[0], item.waypoints[0]), 2.001f);
    EXPECT_LE(Distance(variant.waypoints[1], item.waypoints[1]), 1.001f);
    EXPECT_NEAR(variant.duration, 0.5f, 0.2f);
    EXPECT_NEAR(variant.delay, 0.2f, 0.2f);
  }
}

TEST_F(AnimatorsTest, SpriteAnimatorEndsAfterItsLoops) {
  Object* object = NewObject("Star", canvas);
  Image* image = object->AddComponent<Image>();
  auto animator = object->AddComponent<UISpriteAnimator>();
  for (const auto& sprite : sprites) animator->frames.Add({.duration = 0.09f, .sprite = sprite});
  animator->loopsCount = 2;
  animator->Restart();
  std::vector<int> shown;
  // Two loops of three frames at 0.09 last 0.54 seconds. The sixth look, at 0.5, still sees the
  // last frame; from 0.6 on the animator has stopped, noted as -1, with the last sprite left in
  // place.
  for (int i = 0; i < 8; ++i) {
    shown.push_back(animator->IsPlaying() ? Shown(image) : -1);
    Run(0.1);
  }
  EXPECT_EQ(shown, (std::vector{0, 1, 2, 0, 1, 2, -1, -1}));
  EXPECT_EQ(Shown(image), 2);
  animator->Play();
  animator->SetFrame(-1);
  EXPECT_EQ(Shown(image), 2);
}

}  // namespace
}  // namespace game
