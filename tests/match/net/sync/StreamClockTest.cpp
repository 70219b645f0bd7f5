/*
 * Checks a clock that follows a sender's time by 16-bit stamps of milliseconds, which may come
 * late, out of order or all at once. One test feeds it stamps by hand; the others use Play, which
 * simulates a line and lets the test judge after each frame which moment of the sender the clock
 * shows.
 */
#include "match/net/sync/StreamClock.h"

#include "engine/world/Random.h"
#include "net/NetworkTime.h"
#include "support/TestWorld.h"

namespace game {
namespace {

using net::NetworkTime;

struct StreamClockTest : TestWorld {
  StreamClock clock;
  double newest = 0;  // that has come

  // For 20 s. Messages leave every 0.02 s and arrive when `due` says.
  void Play(const std::function<double(double sent)>& due, const std::function<void(double now, double shown)>& see) {
    double sent = 0;
    // Sorted by arrival, so a message with a shorter delay overtakes those sent before it.
    std::multimap<double, uint16_t> way;
    for (int frame = 0; frame < 1000; ++frame) {
      Frame();
      double now = NetworkTime::LocalTime();
      for (; sent <= now; sent += 0.02) way.emplace(due(sent), uint16_t(sent * 1000));
      while (!way.empty() && way.begin()->first <= now) {
        clock.Accept(way.begin()->second);
        clock.isMoving = true;
        newest = clock.Received();
        way.erase(way.begin());
      }
      clock.Advance();
      see(now, clock.Shown(0.02));
    }
  }
  static double Usually(double sent) { return sent + 0.05 + Random::Float(0, 0.06f); }
};

TEST_F(StreamClockTest, MakesTheSendersClockWhole) {
  // A stamp starts anew at 65536, so 5 after 65530 means tick 65536 + 5 = 65541, and 65535 after
  // that is an old one and refused.
  struct {
    uint16_t stamp;
    bool always;
    bool isAccepted;
    int64_t tick;
  } cases[] = {
      {100, false, true, 100},       {100, false, false, 100},       {20, false, false, 100},
      {20, true, true, 20},                                     // everything at once always counts
      {300, false, true, 300},       {150, false, false, 300},  // however late it is
      {20'000, false, true, 20'000}, {50'000, false, true, 50'000},  {65'530, false, true, 65'530},
      {5, false, true, 65'541},      {65'535, false, false, 65'541},
  };
  for (auto& each : cases) {
    EXPECT_EQ(clock.Accept(each.stamp, each.always), each.isAccepted) << each.stamp;
    EXPECT_EQ(clock.Tick(), each.tick) << each.stamp;
  }
  Run(200);  // three rounds of the stamp
  // 265600 is 4 * 65536 + 3456, and the stamp holds just the 3456, so the rounds can be known only
  // from the time that has passed.
  EXPECT_TRUE(clock.Accept(uint16_t(265'600)));
  EXPECT_EQ(clock.Tick(), 265'600);
}

TEST_F(StreamClockTest, ShowsTheSenderLateEnoughAndEvenly) {
  double former = 0;
  int early = 0;
  Play(&Usually, [&](double now, double shown) {
    // Exchanged before the return, so that the first step judged after 2 s of settling is also one
    // frame long.
    double step = shown - std::exchange(former, shown);
    if (now < 2.01) return;
    EXPECT_NEAR(step, 0.02, 0.0081);
    EXPECT_LT(now - shown, 0.16);
    early += shown > newest;
  });
  EXPECT_LT(early, 30);
}

// From 5 to 7 s nothing comes, then all at once. From 12 s on the line is slower for good.
TEST_F(StreamClockTest, AHoleInTheLineLeavesTheSenderWhereHeWas) {
  double latest = 0;
  int early = 0;
  auto due = [](double sent) {
    double usually = Usually(sent);
    return usually > 5 && usually < 7 ? 7 : usually + (sent > 12 ? 0.6 : 0);
  };
  Play(due, [&](double now, double shown) {
    // The clock must run on through the hole, or the lag would grow to about 2 s.
    if (now > 1 && now < 12) latest = std::max(latest, now - shown);
    if (now > 17) early += shown > newest;
  });
  EXPECT_LT(latest, 0.3);
  EXPECT_LT(early, 8) << "what is shown hasn't come yet";
}

}  // namespace
}  // namespace game
