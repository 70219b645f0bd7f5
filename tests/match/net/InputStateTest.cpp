#include "match/net/InputState.h"

#include "foundation/core/Engine.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct InputStateTest : TestWorld {
  InputState input;
  DigitalState& hit = input.Hit;

  // What a step sees: '.' up, '/' just down, '-' held, '\' just up.
  char Step() {
    Frame();
    input.Update();
    return hit.JustDown() ? '/' : hit.JustUp() ? '\\' : hit.State ? '-' : '.';
  }
  std::string Steps(int count) {
    std::string seen;
    while (count-- > 0) seen += Step();
    return seen;
  }
};

TEST_F(InputStateTest, StepsSeeEachChangeOnce) {
  EXPECT_EQ(Steps(2), "..");
  hit.Set(true);
  EXPECT_EQ(Steps(3), "/--");
  EXPECT_NEAR(hit.TimeSinceStateUpdate(), 0.06f, 1e-5f);
  hit.Set(false);
  EXPECT_EQ(Steps(3), "\\..");
  EXPECT_NEAR(hit.TimeSincePrevStateUpdate() - hit.TimeSinceStateUpdate(), 0.06f, 1e-5f) << "how long it was held";
}

TEST_F(InputStateTest, TimedPressesEndByThemselves) {
  hit.Press(0.05f);
  EXPECT_EQ(Steps(2), "/-");
  hit.Press(0.05f);
  EXPECT_EQ(Steps(5), "--\\\\.");  // a release inside a step is seen in the next one, too
  hit.Press(0.05f);
  EXPECT_EQ(Steps(1), "/");
  input.ResetInput();
  EXPECT_EQ(Steps(4), "....");
}

TEST_F(InputStateTest, ShortestPressIsSeenAndRenewedOneStaysDown) {
  hit.Press(0.001f);
  Frame();  // two without a step
  Frame();
  EXPECT_EQ(Steps(2), "/\\");
  std::string seen;
  for (int i = 0; i < 4; ++i) {
    hit.Press(0.001f);
    seen += Step();
    input.Update();  // a slow frame has several
    EXPECT_TRUE(hit.State);
  }
  EXPECT_EQ(seen, "/---");
}

TEST_F(InputStateTest, FramesHearOfEachTapOnce) {
  for (int steps : {1, 2, 5}) {
    int downs = 0, ups = 0;
    for (int frame = 0; frame < 60; ++frame) {
      if (frame % 6 == 0) hit.Receive(true), hit.Receive(false);
      Frame();
      for (int i = 0; i < steps && frame % 3 != 0; ++i) input.Update();  // every third has none
      downs += hit.WentDown(), ups += hit.WentUp();
    }
    EXPECT_EQ(downs, 10) << steps;
    EXPECT_EQ(ups, 10) << steps;
  }
}

TEST_F(InputStateTest, TapBetweenTwoStepsIsSeen) {
  hit.Receive(true);
  hit.Receive(false);
  EXPECT_EQ(Steps(3), "/\\.");
  hit.Receive(true);
  hit.Receive(false);
  hit.Receive(true);
  EXPECT_EQ(Steps(2), "/-");
  hit.Receive(false);
  EXPECT_EQ(Steps(2), "\\.");
}

}  // namespace
}  // namespace game
