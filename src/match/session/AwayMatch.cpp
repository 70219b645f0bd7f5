#include "match/session/AwayMatch.h"

#include "engine/world/Clock.h"

namespace game {

using enum AwayState;
using net::EndReason;

bool AwayMatch::MayGoOn(AwayWitness witness) const {
  return m_State != None && m_State != Gone && witness != AwayWitness::Nobody;
}

bool AwayMatch::IsDead(double lastHeard) const {
  constexpr double kLongestSilence = 2;  // s
  return m_State == Gone && Clock::Real() - m_Since > kLongestSilence && Clock::Now() - lastHeard > kLongestSilence;
}

void AwayMatch::OnCalled(const Text& endpoint) {
  if (endpoint != m_Endpoint) OnMade();
  m_Endpoint = endpoint;
  m_State = m_State == Lost || m_State == Returning ? Returning : Called;
  m_Since = Clock::Real();
}

void AwayMatch::OnIn() {
  if (m_State == Called) m_State = In;
  if (m_State == Returning) m_State = Back;
}

// A match that he hosts ends, too, but while he is on no way to this one.
void AwayMatch::OnLineEnded(EndReason why) {
  if (why == EndReason::Left && (IsUnderWay() || m_State == Gone))
    m_State = Left;
  else if (IsUnderWay())
    m_State = why == EndReason::Ended ? Gone : m_State == Called ? Refused : Lost;
}

void AwayMatch::OnGone() {
  if (m_State == None || m_State == Left) return;
  m_State = Gone;
  m_Since = Clock::Real();
}

void AwayMatch::OnOtherExpected() {
  if (m_State == Left) m_State = Gone;
}

// Whoever wakes after hours finds yesterday's match over, though nobody has told him yet. The device's clock doesn't
// tell: he may set it in the middle of a match.
void AwayMatch::NoticeSleep() {
  constexpr double kLongestMatch = 10 * 60;  // s, with all its pauses
  const double now = Clock::Real(), last = std::exchange(m_Awake, now);
  if (last != 0 && now - last > kLongestMatch) OnGone();
}

// A host that has never answered can't be reached from here. One that refuses him at once, while no ticket leads there,
// knows him no more: he has left in an earlier run. For ten seconds it may also refuse him because it still believes in
// his old line.
WayOut AwayMatch::FindWayOut(EndReason why, AwayWitness witness) {
  constexpr int kMostReturns = 3;
  constexpr double kLongestAnswer = 5;  // s
  OnLineEnded(why);
  const bool isExpected = m_Returns > 0 || witness == AwayWitness::Ticket;
  const bool isWanted = why == EndReason::Lost       ? m_State == Lost
                        : why == EndReason::Expelled ? isExpected
                                                     : why == EndReason::Full;
  if (isWanted && m_Returns < kMostReturns && MayGoOn(witness)) {
    m_State = m_State == Lost ? Returning : Called;
    return m_Returns++ > 0 || why == EndReason::Expelled ? WayOut::BackAfterPause : WayOut::Back;
  }
  if (why == EndReason::Expelled && !isExpected && witness == AwayWitness::Room) m_State = Left;
  // Whoever isn't expected any more has left the match's room, or was removed from it and reads so at home.
  const bool isDismissed = why == EndReason::Expelled && m_State == Gone;
  if (why == EndReason::Left || m_State == Left || isDismissed) return WayOut::HomeSilently;
  // Where UDP is blocked, the host seems silent from the start, while the backend still leads there. One that was
  // started anew meanwhile has ended the match.
  const bool isSilent = why == EndReason::Lost && m_State == Refused && Clock::Real() - m_Since >= kLongestAnswer;
  const bool isNamed = witness == AwayWitness::Ticket || witness == AwayWitness::Room;
  return isSilent && isNamed ? WayOut::HomeAdvised : WayOut::Home;
}

}  // namespace game
