/*
 * Runs coroutines as work that spans frames or physics steps. Start() hands a coroutine's frame to
 * a Run and takes it to its first wait at once; from there Resume() asks the pending waits and
 * lets Continue() go on with those that are over. A co_awaited child becomes the Run's current
 * handle and gives way to its parent when it ends. End() destroys the root frame, either right
 * away or once the routine has paused.
 */
#include "engine/world/Routine.h"

#include "engine/base/Log.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"

namespace engine {

void Wait::await_suspend(Routine::Handle handle) {
  Routine::Run& run = *handle.promise().run;
  run.waiting = this;
  run.since = IsForStep() ? Clock::Steps() : Clock::Frames();
}

Seconds::Seconds(double seconds) : m_End(Clock::Now() + seconds) {}
// The margin absorbs rounding: 0.1 added ten times gives slightly less than 1, yet a wait of one
// second should end there.
bool Seconds::IsOver() { return Clock::Now() >= m_End - 1e-7; }
RealSeconds::RealSeconds(double seconds) : m_End(Clock::Real() + seconds) {}
bool RealSeconds::IsOver() { return Clock::Real() >= m_End - 1e-7; }

RoutineHandle Routines::Start(Component& host, Routine routine) {
  if (!host.GetObject()->IsActiveInHierarchy() || host.IsEnding()) {
    Log::Error("A routine can't start on \"" + host.Name() + "\": it is not active.");
    return {};
  }
  auto run = std::make_shared<Routine::Run>();
  run->host = &host;
  // Takes the handle out of the Routine, whose destructor would otherwise destroy the frame; from
  // here the Run owns it.
  run->root = run->current = std::exchange(routine.m_Handle, nullptr);
  run->root.promise().run = run;
  host.m_HasRoutines = true;
  m_Runs.push_back(run);
  Continue(run);
  return RoutineHandle(run);
}

// Runs on to the next wait.
void Routines::Continue(const std::shared_ptr<Routine::Run>& run) {
  run->waiting = nullptr;
  run->isRunning = true;
  run->current.resume();
  run->isRunning = false;
  // Finish sets current to the ended routine's parent, so null means that the root has ended. A
  // child's fault is rethrown in its parent, so only the root's is left to report.
  if (!run->current) {
    if (std::exception_ptr fault = run->root.promise().fault)
      Guard("a routine of " + (run->host ? run->host->Name().Str() : "a destroyed object"),
            [&] { std::rethrow_exception(fault); });
    run->isDone = true;
  }
  if (run->isDone || run->isStopped) End(*run);
}

void Routines::End(Routine::Run& run) {
  run.isStopped = true;
  // A frame can't be destroyed while it runs. A routine that stops itself is only marked, and
  // Continue() calls End() again when it pauses.
  if (run.isRunning || !run.root) return;
  Routine::Handle root = std::exchange(run.root, nullptr);
  run.current = nullptr;
  root.destroy();  // takes its children with it
}

void Routines::Stop(const RoutineHandle& routine) {
  if (routine.m_Run) End(*routine.m_Run);
}

void Routines::StopAll(const Component& host) {
  if (!host.m_HasRoutines) return;
  const_cast<Component&>(host).m_HasRoutines = false;
  // By index and with a copy of the pointer, since destructors in the frame may start routines and
  // so move the vector's contents.
  for (size_t i = 0; i < m_Runs.size(); ++i)
    if (m_Runs[i]->host == &host) End(*std::shared_ptr(m_Runs[i]));
}

void Routines::Resume(bool afterStep) {
  int now = afterStep ? Clock::Steps() : Clock::Frames();
  size_t count = m_Runs.size();  // what starts meanwhile has had its turn
  for (size_t i = 0; i < count; ++i) {
    std::shared_ptr<Routine::Run> run = m_Runs[i];
    // A wait that began in this very frame or step is left for the next one, so even NextFrame
    // lasts until then.
    if (run->isStopped || !run->waiting || run->waiting->IsForStep() != afterStep || run->since == now) continue;
    if (!run->host) {
      End(*run);
      continue;
    }
    bool isOver = false;
    if (!Guard("a routine's condition", [&] { isOver = run->waiting->IsOver(); })) End(*run);
    if (isOver && !run->isStopped) Continue(run);
  }
  if (!afterStep) std::erase_if(m_Runs, [](const auto& run) { return run->isStopped || run->isDone; });
}

int Routines::Count() const {
  return int(std::count_if(m_Runs.begin(), m_Runs.end(), [](const auto& run) { return !run->isStopped; }));
}

void Routines::Clear() {
  for (size_t i = 0; i < m_Runs.size(); ++i) End(*std::shared_ptr(m_Runs[i]));
  m_Runs.clear();
}

}  // namespace engine
