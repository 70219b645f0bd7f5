/*
 * Runs the real loop with frames that each take 45 ms and checks that game time still advances by
 * one step a frame.
 */
#include <thread>

#include "engine/world/App.h"
#include "engine/world/Frame.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

TEST(Loop, WithoutAWindowFramesThatComeLateCostGameTimeOnly) {
  World world({.content = "tests/content", .driven = false});
  const auto start = std::chrono::steady_clock::now();
  Frame::OnEnd->Add([] {
    std::this_thread::sleep_for(std::chrono::milliseconds(45));
    if (Clock::Frames() == 20) App::Quit();
  });
  world.Loop();
  const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
  EXPECT_DOUBLE_EQ(Clock::Now(), 20 * kStep);
  EXPECT_EQ(Clock::Steps(), 20);
  // Twenty frames have 19 gaps between them, so at least 0.855 s of real time must show on the
  // clock.
  EXPECT_GT(Clock::Real(), 19 * 0.045);
  EXPECT_LE(Clock::Real(), passed.count());
}

}  // namespace
}  // namespace engine
