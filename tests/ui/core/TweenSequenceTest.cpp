/*
 * Plays sequences of tweens for position and colour and checks values, pauses, waits and the
 * events at their steps and end. Parameters are set before Play, and time then passes through Run.
 */
#include "engine/graphics/MeshRenderer.h"
#include "support/TestWorld.h"
#include "ui/core/TweenSequence.h"

namespace game {
namespace {

struct TweenSequenceTest : TestWorld {
  PositionTweenSequence* player = Add<PositionTweenSequence>();
  int steps = 0, ends = 0;

  TweenSequenceTest() {
    TweenVector there, back;
    // The first step goes from 0 to 1 and the second back to 0. The object starts at 5, a place on
    // neither way, so any early move would show.
    there.to = back.from = Vector3(1, 0, 0);
    there.ease = back.ease = Ease::Linear;
    player->SetParameters({there, back});
    player->intervals = {0.2f};
    player->OnStepCompletedEvent.Add([&] { ++steps; });
    player->OnCompletedEvent.Add([&] { ++ends; });
    player->GetTransform()->SetPosition({5, 0, 0});
  }
  float X() const { return player->GetTransform()->Position().x; }
};

TEST_F(TweenSequenceTest, GoesStepByStep) {
  player->GetSequence();
  EXPECT_EQ(X(), 5) << "nothing moves before it plays";
  player->Play();
  Run(0.12);
  EXPECT_NEAR(X(), 0.5f, 0.15f);
  player->Pause();
  float paused = X();
  Run(0.3);
  EXPECT_EQ(X(), paused);
  player->Play();
  Run(0.2);
  EXPECT_EQ(X(), 1) << "it pauses between the steps";
  Run(0.4);
  EXPECT_EQ(X(), 0);
  // The end of the last step is told as the end of the sequence and not as a step, so two steps
  // give one of each.
  EXPECT_EQ(std::pair(steps, ends), std::pair(1, 1));
  player->Kill();
  // After Kill there is nothing left to restart, so X stays at 0.
  player->Restart();
  Run(0.2);
  EXPECT_EQ(X(), 0);
}

TEST_F(TweenSequenceTest, WaitsBeforeEachRestart) {
  player->delay = 0.5f;
  player->loops = 2;
  player->Play();
  Run(0.3);
  EXPECT_FALSE(player->IsPlaying());
  // The new wait of 0.5 s begins here, at 0.3 s. After 0.3 s more the first wait would long be
  // over, but X is still at the start; 0.35 s later the step is under way.
  player->Restart();
  Run(0.3);
  EXPECT_EQ(X(), 0) << "the second wait has replaced the first";
  Run(0.35);
  EXPECT_GT(X(), 0.5f);
  Run(1.2);
  // Each of the two loops tells one step, but the end comes once.
  EXPECT_EQ(std::pair(steps, ends), std::pair(2, 1));
}

TEST_F(TweenSequenceTest, WithoutStepsItEndsAtOnce) {
  player->SetParameters({});
  player->intervals = {};
  player->Play();
  EXPECT_EQ(ends, 1);
}

TEST_F(TweenSequenceTest, ColoursItsOwnMaterial) {
  auto renderer = Add<MeshRenderer>();
  auto colors = renderer->GetObject()->AddComponent<ColorTweenSequence>();
  TweenColor red;
  red.from = red.to = Color(1, 0, 0);
  colors->SetParameters({red});
  colors->Play();
  Run(0.3);
  EXPECT_EQ(renderer->OwnMaterial().MainColor(), Color(1, 0, 0));
}

}  // namespace
}  // namespace game
