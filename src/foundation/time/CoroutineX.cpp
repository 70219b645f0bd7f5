#include "foundation/time/CoroutineX.h"

#include "foundation/time/StaticCoroutine.h"

namespace game {

void CoroutineX::Start(Routine instructions) {
  Stop();
  if (!m_Mono.WasSet()) m_Mono = StaticCoroutine::Inst();
  int turn = m_Turn;
  RoutineHandle started = m_Mono->Start(Wrap(std::move(instructions), turn));
  // Its first part has run, and may have stopped it or started a successor.
  if (turn == m_Turn)
    m_Current = started;
  else
    m_Mono->Stop(started);
}

bool CoroutineX::Stop() {
  ++m_Turn;
  if (!IsStarted()) return false;
  m_Mono->Stop(std::exchange(m_Current, {}));
  return true;
}

Routine CoroutineX::Wrap(Routine instructions, int turn) {
  co_await std::move(instructions);
  if (turn != m_Turn) co_return;
  m_Current = {};
  OnEnd();
}

}  // namespace game
