#pragma once

#include <functional>
#include <stdexcept>
#include <string>

namespace bench {

// A benchmark compares: what the game's code takes, against the least that the same work could take, in one run.
//   BENCH(world) {
//     Ratio("a frame over 10,000 components", 2, [&] { world.Frame(); }, [&] { CallThemPlainly(); });
//   }
// Its last line names the worst of its ratios, each divided by what is allowed: above 1 is too slow.
#define BENCH(name)                                                                   \
  static void Run_##name();                                                           \
  [[maybe_unused]] static const bool kBench_##name = bench::Enter(#name, Run_##name); \
  static void Run_##name()

bool Enter(const char* name, void (*run)());

// Thrown by one that this machine can't run, with the reason.
struct NotRun : std::runtime_error {
  using std::runtime_error::runtime_error;
};

void Ratio(const std::string& what, double allowed, const std::function<void()>& work,
           const std::function<void()>& yardstick);
// In the time of all processors, for work that several share: how long that takes depends on how many are idle.
void ProcessorRatio(const std::string& what, double allowed, const std::function<void()>& work,
                    const std::function<void()>& yardstick);
void Ratio(const std::string& what, double allowed, double ratio);  // of times that the benchmark took itself
void Count(const std::string& what, double allowed, double count);  // of something that isn't time

// With -counts all work is done once, and matches are as short as their counts bear: one above what is allowed fails
// the program, as does a benchmark that can't run, and times aren't told.
bool OnlyCounts();

uint16_t FreePort();     // for a match's host: two runs on one machine don't meet
long Allocations();      // of this program so far
double ThreadSeconds();  // of the processor: waiting for a turn on it doesn't count

}  // namespace bench
