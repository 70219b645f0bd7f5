#include "match/net/sync/StreamClock.h"

#include "engine/world/Random.h"
#include "net/NetworkTime.h"
#include "support/TestWorld.h"

namespace game {
namespace {

using net::NetworkTime;

struct StreamClockTest : TestWorld {
  StreamClock clock;
};

TEST_F(StreamClockTest, MakesTheSendersClockWhole) {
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
  EXPECT_TRUE(clock.Accept(uint16_t(265'600)));
  EXPECT_EQ(clock.Tick(), 265'600);
}

TEST_F(StreamClockTest, ShowsTheSenderLateEnoughAndEvenly) {
  // Messages leave every 0.02 s and take 0.05 to 0.11 s.
  double sent = 0, newest = 0, shown = 0;
  int early = 0;
  std::multimap<double, uint16_t> way;
  for (int frame = 0; frame < 1000; ++frame) {
    Frame();
    double now = NetworkTime::LocalTime();
    for (; sent <= now; sent += 0.02) way.emplace(sent + 0.05 + Random::Float(0, 0.06f), uint16_t(sent * 1000));
    while (!way.empty() && way.begin()->first <= now) {
      clock.Accept(way.begin()->second);
      clock.isMoving = true;
      newest = clock.Received();
      way.erase(way.begin());
    }
    clock.Advance();
    double former = std::exchange(shown, clock.Shown(0.02));
    if (frame < 100) continue;
    EXPECT_NEAR(shown - former, 0.02, 0.0081);
    EXPECT_LT(now - shown, 0.16);
    early += shown > newest;
  }
  EXPECT_LT(early, 30);
}

}  // namespace
}  // namespace game
