/*
 * Checks the game clock, the UTC clock, the logger, the stopwatches and the moving average through
 * the TestWorld fixture. Tests set a clock or let time run, then compare the value read or the
 * lines that were logged.
 */
#include "foundation/time/Time.h"

#include "engine/base/ExponentialMovingAverage.h"
#include "foundation/time/Stopwatch.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct TimeTest : TestWorld {};

TEST_F(TimeTest, FollowsItsSource) {
  double start = Time::time();
  Run(0.5);
  EXPECT_NEAR(Time::ElapsedSince(start), 0.5, 1e-9);
  *Time::OverrideTime = [] { return 1e6; };
  EXPECT_EQ(Time::time(), 1e6);
  *Time::OverrideTime = []() -> double { throw InvalidOperation("No clock."); };
  ExpectLine("No clock.");
  EXPECT_NEAR(Time::ElapsedSince(start), 0.5, 1e-9);
}

TEST_F(TimeTest, CountsMillisecondsSince1970) {
  Clock::SetUtc(Time::ToUtc(2024, 2, 29, 12, 30, 15));
  // 19'782 days of 86'400 s, and 45'015 s for 12:30:15, in milliseconds.
  EXPECT_EQ(Time::UtcNow(), 1'709'209'815'000);
  EXPECT_EQ(Time::ElapsedSinceUTC(Time::UtcNow() - 1500), 1.5);
}

TEST_F(TimeTest, LoggerHasSwitches) {
  Logger::Debug("unseen");
  Logger::InfoFormat("{0} of {1}", 1, 2.5);
  *Logger::PushError = false;
  Logger::Error("unseen");
  EXPECT_EQ(lines, (std::vector<std::string>{"1 of 2.5"}));
}

TEST_F(TimeTest, StopwatchAddsItsRuns) {
  Stopwatch::Start("A");
  while (Stopwatch::Get("A")->Milliseconds() < 1) {}
  Stopwatch::Stop("A");
  double before = Stopwatch::Get("A")->Milliseconds();
  EXPECT_EQ(Stopwatch::Get("A")->Milliseconds(), before);
  Stopwatch::Start("A");
  EXPECT_GE(Stopwatch::End("A"), before);
  EXPECT_EQ(lines.at(0).substr(0, 4), "A : ");
  // The first End removed the stopwatch, so a second one finds none and returns -1.
  EXPECT_EQ(Stopwatch::End("A"), -1);
  EXPECT_EQ(Stopwatch::Get("A"), nullptr);
}

TEST_F(TimeTest, MovingAverage) {
  ExponentialMovingAverage ping(20);
  ping.Add(100);
  EXPECT_EQ(ping.Value, 100);
  EXPECT_EQ(ping.Var, 0);
  // With a weight of 2 / (20 + 1) the step of 21 moves the mean by 2, and the variance becomes
  // 19/21 * 2/21 * 21 * 21 = 38.
  ping.Add(121);
  EXPECT_NEAR(ping.Value, 102, 1e-5);
  EXPECT_NEAR(ping.Var, 38, 1e-5);
}

}  // namespace
}  // namespace game
