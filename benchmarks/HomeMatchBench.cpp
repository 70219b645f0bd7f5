#include <algorithm>

#include "Bench.h"
#include "HomeBrawl.h"

using namespace game;

// A brawl against bots, as the player sees it who hosts it: bars, numbers, shadows, particles and all.
BENCH(home_match) {
  WorldSettings settings;
  settings.driven = true;
  settings.seed = 1;
  World world(settings);
  bench::StartHomeBrawl(world);

  std::vector<long> made(200);
  for (long& count : made) {
    long before = bench::Allocations();
    world.Frame();
    count = bench::Allocations() - before;
  }
  // Not in all: now and then somebody comes back, falls or scores.
  std::nth_element(made.begin(), made.begin() + 100, made.end());
  bench::Count("allocations in the usual frame", 0, double(made[100]));
}
