#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <new>
#include <set>
#include <vector>

#include "Bench.h"

namespace {

struct Entry {
  const char* name;
  void (*run)();
};
std::vector<Entry>& Entries() {
  static std::vector<Entry> entries;
  return entries;
}
bool s_OnlyCounts = false;
double s_Worst = 0;
int s_TooMany = 0;  // counts above what is allowed
std::atomic<long> s_Allocations = 0;

void Row(const std::string& what, double ratio, double allowed) {
  std::printf("  %-64s %8.2f   of %g\n", what.c_str(), ratio, allowed);
  s_Worst = std::max(s_Worst, allowed > 0 ? ratio / allowed : ratio);
}

using Clock = double();  // in seconds

double RealTime() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
double ProcessorTime() { return double(std::clock()) / CLOCKS_PER_SEC; }

double Seconds(Clock* now, const std::function<void()>& work, int times) {
  const double start = now();
  for (int i = 0; i < times; ++i) work();
  return (now() - start) / times;
}

// The two take turns, so that a machine that slows down slows both; the median of the pairs counts.
double MedianRatio(Clock* now, const std::function<void()>& work, const std::function<void()>& yardstick) {
  const double once = Seconds(RealTime, work, 1) + Seconds(RealTime, yardstick, 1);
  const int times = std::clamp(int(0.01 / once), 1, 10'000);
  std::vector<double> ratios;
  for (int i = 0; i < 21; ++i) {
    const double ours = Seconds(now, work, times);
    ratios.push_back(ours / Seconds(now, yardstick, times));
  }
  std::nth_element(ratios.begin(), ratios.begin() + 10, ratios.end());
  return ratios[10];
}

void Compare(Clock* now, const std::string& what, double allowed, const std::function<void()>& work,
             const std::function<void()>& yardstick) {
  if (!s_OnlyCounts) return Row(what, MedianRatio(now, work, yardstick), allowed);
  work();
  yardstick();
}

}  // namespace

void* operator new(size_t size) {
  ++s_Allocations;
  if (void* memory = std::malloc(size ? size : 1)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace bench {

bool Enter(const char* name, void (*run)()) {
  Entries().push_back({name, run});
  return true;
}

uint16_t FreePort() {
  const int probe = ::socket(AF_INET, SOCK_DGRAM, 0);
  sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  socklen_t length = sizeof(address);
  ::bind(probe, reinterpret_cast<sockaddr*>(&address), length);
  ::getsockname(probe, reinterpret_cast<sockaddr*>(&address), &length);
  ::close(probe);
  return ntohs(address.sin_port);
}

long Allocations() { return s_Allocations; }

double ThreadSeconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

bool OnlyCounts() { return s_OnlyCounts; }

void Ratio(const std::string& what, double allowed, const std::function<void()>& work,
           const std::function<void()>& yardstick) {
  Compare(RealTime, what, allowed, work, yardstick);
}

void ProcessorRatio(const std::string& what, double allowed, const std::function<void()>& work,
                    const std::function<void()>& yardstick) {
  Compare(ProcessorTime, what, allowed, work, yardstick);
}

void Ratio(const std::string& what, double allowed, double ratio) {
  if (!s_OnlyCounts) Row(what, ratio, allowed);
}

void Count(const std::string& what, double allowed, double count) {
  Row(what, count, allowed);
  s_TooMany += count > allowed;
}

}  // namespace bench

namespace {

bool Run(const Entry& entry) {
  s_Worst = s_TooMany = 0;
  try {
    entry.run();
  } catch (const bench::NotRun& obstacle) {
    std::printf("%s: not run: %s\n", entry.name, obstacle.what());
    return !s_OnlyCounts;
  } catch (const std::exception& fault) {
    std::printf("%s: failed: %s\n", entry.name, fault.what());
    return false;
  }
  std::printf("%s: %.2f\n", entry.name, s_Worst);
  if (!s_OnlyCounts || !s_TooMany) return true;
  std::printf("%s: failed: %d of its counts are above what is allowed\n", entry.name, s_TooMany);
  return false;
}

}  // namespace

int main(int count, char** arguments) {
  std::set<std::string> names(arguments + 1, arguments + count);
  s_OnlyCounts = names.erase("-counts");
  ::setlinebuf(stdout);  // in order with the log, and there even if one crashes
  int ran = 0, failed = 0;
  for (const Entry& entry : Entries()) {
    if (!names.empty() && !names.contains(entry.name)) continue;
    ++ran;
    failed += !Run(entry);
  }
  if (!ran) std::printf("There is no such benchmark.\n");
  return ran && !failed ? 0 : 1;
}
