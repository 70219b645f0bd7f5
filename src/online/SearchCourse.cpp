#include "online/SearchCourse.h"

#include "engine/world/Clock.h"

namespace game {

using enum SearchState;
using enum SearchStep;

namespace {

bool Exists(HeldTicket ticket) { return ticket != HeldTicket::None && ticket != HeldTicket::Unknown; }

}  // namespace

bool SearchCourse::IsInsistedOn() const {
  constexpr double kHaste = 1;  // s
  return (m_State == Asked || m_State == CutOff) && m_Starts > 2 &&
         Clock::Real() - std::max(m_StartedAt, m_InsistedAt) < kHaste;
}

void SearchCourse::Insist() { m_InsistedAt = Clock::Real(); }

SearchStep SearchCourse::On(SearchEvent event, HeldTicket ticket) {
  const bool isAsking = m_State == Asked || m_State == TakenBack;
  switch (event) {
    case SearchEvent::Begun:
      return Begin();
    case SearchEvent::Cancelled:
      if (m_State == None || m_State == Found) return Rest;
      if (isAsking) return Enter(TakenBack);
      return m_State == CallingBots && !Exists(ticket) ? Enter(None) : Cancel(ticket);
    case SearchEvent::TicketChanged:
      return isAsking ? Rest : Follow(ticket);  // the answer says more
    case SearchEvent::MatchMade:
      return isAsking ? Enter(TakenBack) : Follow(ticket);  // he has one now, and wants no other
    case SearchEvent::Answered:
      if (isAsking) return Follow(ticket);
      if (m_State == CutOff) return AskAgain(ticket);
      if (m_State != Cancelling) return Rest;
      return Enter(Exists(ticket) ? Searching : None);  // it goes on if a match is being prepared
    case SearchEvent::Refused:
      if (isAsking) return Exists(ticket) ? Follow(ticket) : Cancel(ticket);  // it may have been made all the same
      if (m_State == CutOff) return AskAgain(ticket);
      return m_State == Cancelling ? CancelLater : Rest;
    case SearchEvent::LoggedIn:  // what was asked before is never answered
      if (m_State == Asked || m_State == CutOff) return Enter(CutOff, FindTicket);
      return m_State == TakenBack || m_State == Cancelling ? Cancel(ticket) : Rest;
    case SearchEvent::PauseOver:
      return m_State == Cancelling ? Cancel(ticket) : Rest;
    case SearchEvent::BotsCalled:
      return Enter(CallingBots);
    case SearchEvent::BotsRefused:
      return Enter(Exists(ticket) ? Searching : None);
  }
  return Rest;
}

SearchStep SearchCourse::Begin() {
  m_Starts = m_State == TakenBack || m_State == Cancelling ? m_Starts + 1 : 1;
  m_StartedAt = Clock::Real();
  return Enter(Asked, AskForTicket);
}

// Whoever has slept since he asked may want something else.
SearchStep SearchCourse::AskAgain(HeldTicket ticket) {
  constexpr double kLongestWish = 60;  // s
  return Clock::Real() - m_StartedAt < kLongestWish ? Begin() : Cancel(ticket);
}

// Whoever has cancelled must be in no match, so it is repeated until the backend has heard it.
SearchStep SearchCourse::Cancel(HeldTicket ticket) {
  return Enter(Cancelling, Exists(ticket) ? CancelTicket : FindTicket);
}

SearchStep SearchCourse::Follow(HeldTicket ticket) {
  const bool isCancelled = m_State == TakenBack || m_State == Cancelling;
  switch (ticket) {
    case HeldTicket::None:
      return m_State == Cancelling || m_State == CallingBots ? Rest : Enter(None);
    case HeldTicket::Unknown:
      return m_State == Cancelling ? Rest : Enter(None);
    case HeldTicket::Open:
      return isCancelled ? Cancel(ticket) : Enter(Searching);
    case HeldTicket::Unwanted:
      return Cancel(ticket);
    case HeldTicket::Led:
      return Enter(Searching);
    case HeldTicket::Matched:
      return Enter(Found);
  }
  return Rest;
}

SearchStep SearchCourse::Enter(SearchState state, SearchStep step) {
  m_State = state;
  return step;
}

}  // namespace game
