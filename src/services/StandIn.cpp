/*
 * Records the calls to a pretended service and queues their answers, which GiveAnswers hands out
 * once they are due, at the earliest in the frame after the call.
 */
#include "services/StandIn.h"

#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "services/KeepLatest.h"

namespace services {

using engine::Clock;

StandIn::StandIn() { engine::Frame::OnInput->Add(this, &StandIn::GiveAnswers); }

void StandIn::FailNext(int count, const Text& error) {
  m_Fails = count;
  m_Error = error;
}

void StandIn::CancelAll() {
  for (Pending& pending : m_Pending) {
    pending.error = "cancelled";
    pending.due = 0;
  }
}

void StandIn::Note(const Text& call) {
  KeepLatest(calls, call);
  if (m_Throws > 0 && m_Throws--) throw engine::InvalidOperation("The service threw.");
}

void StandIn::Reply(const Text& call, Answer answer) {
  // If this throws, nothing is queued and no failure of FailNext is used up.
  Note(call);
  bool fails = m_Fails > 0 && m_Fails--;
  if (!m_IsSilent)
    m_Pending.push_back({std::move(answer), fails ? m_Error : Text(), Clock::Real() + m_Wait, Clock::Frames()});
}

void StandIn::Later(double seconds, std::function<void()> work) {
  m_Pending.push_back(
      {[work = std::move(work)](const Text&) { work(); }, {}, Clock::Real() + seconds, Clock::Frames()});
}

void StandIn::GiveAnswers() {
  // The queue is emptied first, because an answer may make new calls, which add to it while this
  // loop runs.
  std::vector<Pending> waiting = std::exchange(m_Pending, {});
  for (Pending& pending : waiting) {
    if (pending.due > Clock::Real() + 1e-7 || pending.frame == Clock::Frames())
      m_Pending.push_back(std::move(pending));
    else
      engine::Guard("a service's answer", [&] { pending.answer(pending.error); });
  }
}

}  // namespace services
