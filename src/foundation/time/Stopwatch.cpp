/*
 * Keeps named stopwatches in one map per world and adds up their running time. Start is what
 * creates an entry, and End or Dispose removes it. A watch holds the sum of its finished runs and
 * the start of the present one, so it can be read while it runs.
 */
#include "foundation/time/Stopwatch.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Map.h"
#include "engine/base/Numbers.h"

namespace game {
namespace {
PerWorld<Map<Text, Stopwatch>> s_Stopwatches;
}

double Stopwatch::Milliseconds() const {
  auto elapsed = m_IsRunning ? m_Elapsed + (Clock::now() - m_Start) : m_Elapsed;
  return std::chrono::duration<double, std::milli>(elapsed).count();
}

const Stopwatch* Stopwatch::Get(const Text& name) { return s_Stopwatches->Find(name); }

void Stopwatch::Start(const Text& name) {
  Stopwatch& watch = s_Stopwatches->GetOrAdd(name);
  // Starting a running watch changes nothing; its present run keeps its beginning.
  if (!std::exchange(watch.m_IsRunning, true)) watch.m_Start = Clock::now();
}

void Stopwatch::Stop(const Text& name) {
  Stopwatch* watch = s_Stopwatches->Find(name);
  if (watch && std::exchange(watch->m_IsRunning, false)) watch->m_Elapsed += Clock::now() - watch->m_Start;
}

void Stopwatch::Reset(const Text& name) {
  if (Stopwatch* watch = s_Stopwatches->Find(name)) *watch = {};
}

void Stopwatch::Restart(const Text& name) {
  // Without this check, Start would create the unknown name.
  if (!Get(name)) return;
  Reset(name);
  Start(name);
}

double Stopwatch::End(const Text& name, bool print) {
  if (!Get(name)) return -1;
  Stop(name);
  // Read before Dispose, which removes the entry.
  double milliseconds = Get(name)->Milliseconds();
  if (print) PrintMilliseconds(name);
  Dispose(name);
  return milliseconds;
}

void Stopwatch::PrintMilliseconds(const Text& name) {
  const Stopwatch* watch = Get(name);
  if (!watch) return;
  double milliseconds = watch->Milliseconds();
  // Three decimals, or six for tiny values that would otherwise print as 0: 12.34567 becomes
  // 12.346, and 0.0004567 becomes 0.000457.
  double places = milliseconds > 0.001 ? 1e3 : 1e6;
  milliseconds = RoundEven(milliseconds * places) / places;
  Log::Info(name.IsEmpty() ? Format("{0} ms", milliseconds) : Format("{0} : {1} ms", name, milliseconds));
}

void Stopwatch::Dispose(const Text& name) { s_Stopwatches->Remove(name); }

}  // namespace game
