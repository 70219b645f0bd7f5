// A host that is too slow shows its clients a slower match, but the same one.
#include "match/rules/arena/vehicles/NetworkPathFollower.h"
#include "net/NetworkTime.h"
#include "support/match/RoofMatch.h"

namespace game {
namespace {

struct SlowHostTest : RoofMatch {
  Peer *host, *client;
  double now = kStep, last = 0, due = kStep, free = 0;  // free: the host's last frame is over

  // At their worst.
  float off = 0;    // a vehicle from where the host has it
  float moved = 0;  // in one frame
  float back = 0;   // against its way
  double clocksApart = 0;
  int seen = 0;  // frames with a vehicle

  SlowHostTest() {
    arena = "CityCrossroad";
    host = &Host("");
    client = &Join("ann");
    Run(1);
  }

  // The client is as fast as ever. The host has no window, and needs this long for a frame.
  void Play(double seconds, double frame = 0.001) {
    off = moved = back = 0, clocksApart = 0, seen = 0;
    for (double end = now + seconds; now < end; now += kStep) {
      for (double start = NextFrame(); start < now + 1e-6; start = NextFrame()) {
        const double passed = start - std::exchange(last, start);
        host->In([&] { Clock::SetScale(float(kStep / std::clamp(passed, 1e-6, 0.1))); });  // one step in each
        host->world.Frame(passed);
        due = std::max(due, start - 0.1) + kStep;
        free = start + frame;
      }
      client->world.Frame();
      Compare();
    }
  }
  double NextFrame() const { return std::max(due, free); }

  void Compare() {
    clocksApart =
        std::max(clocksApart, std::abs(host->In(&net::NetworkTime::Time) - client->In(&net::NetworkTime::Time)));
    const auto there = host->In(&Vehicles), here = client->In(&Vehicles);
    for (const auto& [id, place] : here) {
      if (!there.contains(id) || !m_Shown.contains(id)) continue;
      const Vector3 way = place - m_Shown[id], ahead = there.at(id) - m_There[id];
      ++seen;
      off = std::max(off, Distance(place, there.at(id)));
      moved = std::max(moved, Length(way));
      if (Length(ahead) > 0.01f) back = std::max(back, -Dot(way, Normalized(ahead)));
    }
    m_Shown = here;
    m_There = there;
  }

 private:
  using Places = std::map<uint32_t, Vector3>;
  static Places Vehicles() {
    Places places;
    for (NetworkPathFollower& vehicle : *NetworkPathFollower::Spawned)
      if (vehicle.IsFollowing()) places[vehicle.NetId()] = vehicle.followers[0].transform->Position();
    return places;
  }

  Places m_Shown, m_There;
};

TEST_F(SlowHostTest, ItsVehiclesRunEvenlyWhereItHasThem) {
  for (double frame : {2 * kStep, 1.34 * kStep}) {
    Play(30, frame);
    EXPECT_GT(seen, 200);
    EXPECT_LT(off, 0.8f) << frame;
    EXPECT_LT(moved, 0.3f) << frame;
    EXPECT_LT(back, 0.001f) << frame;
    EXPECT_LT(clocksApart, 0.05) << frame;
  }
}

TEST_F(SlowHostTest, ClocksStayTogetherThroughAStall) {
  for (double stall : {0.5, 5.0}) {
    Play(10);
    free = now + stall;
    Play(stall);
    Play(10);
    EXPECT_LT(clocksApart, 0.05) << stall;
    if (stall < 1) EXPECT_LT(back, 0.001f) << "they wait for it";
  }
}

}  // namespace
}  // namespace game
