#include <LinearMath/btQuickprof.h>

#include <algorithm>
#include <chrono>
#include <cstring>

#include "Bench.h"
#include "HostedBrawl.h"
#include "match/hero/Hero.h"

using namespace game;

namespace {

constexpr int kFrames = 1000;
constexpr uint16_t kPort = 17'453;

using Real = std::chrono::steady_clock;

// What Bullet's steps take, by the zones that it tells of.
int s_Depth = 0;
Real::time_point s_Entered;
Real::duration s_Steps{};
void Enter(const char* zone) {
  if (s_Depth > 0 || std::strcmp(zone, "internalSingleStepSimulation") == 0) ++s_Depth;
  if (s_Depth == 1) s_Entered = Real::now();
}
void Leave() {
  if (s_Depth > 0 && --s_Depth == 0) s_Steps += Real::now() - s_Entered;
}

}  // namespace

BENCH(match) {
  HostedBrawl brawl(kPort);
  World::Use use(brawl.host);
  auto play = [&] {
    brawl.PlayClients();
    s_Steps = {};
    auto start = Real::now();
    brawl.host.Frame();
    return std::chrono::duration<double>(Real::now() - start) / s_Steps;
  };
  btSetCustomEnterProfileZoneFunc(Enter);
  btSetCustomLeaveProfileZoneFunc(Leave);
  std::vector<double> ratios;
  while (ratios.size() < kFrames && HostedBrawl::IsActive()) {
    double ratio = play();
    if (Hero::Spawned->Count() == HostedBrawl::kClients + 1) ratios.push_back(ratio);  // nobody is out just now
  }
  bench::Count("frames in which they don't all fight", 0, kFrames - double(ratios.size()));
  std::nth_element(ratios.begin(), ratios.begin() + kFrames / 2, ratios.end());
  bench::Count("the host's whole frame, to Bullet's step in it", 2, ratios[kFrames / 2]);
}
