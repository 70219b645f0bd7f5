/*
 * Keeps one search for a match in step with the backend. What the matchmaker, the log-in, the
 * rooms and the callers report goes to On, which gives m_Course the event and Look's view of the
 * ticket and gets back a step. Do carries out that step, and the answer to its request returns to
 * On as the next event. CallBots and GiveBack send their requests themselves, outside this circle.
 */
#include "online/MatchSearch.h"

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Matchmaker.h"
#include "online/Errands.h"
#include "online/TesselManager.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"

namespace game {

using enum SearchState;
using tessel::ErrorResponse;

void MatchSearch::OnInitialize() {
  tessel::Matchmaker& matchmaker = Matchmaker();
  auto follow = [this](Event<Shared<tessel::Ticket>>& event, SearchEvent meaning) {
    event.Add(this, [=, this](const auto&) {
      if (TesselManager::HasInstanceCheck()) On(meaning);  // else the session ends
    });
  };
  follow(matchmaker.OnTicketAssigned, SearchEvent::TicketChanged);
  follow(matchmaker.OnTicketUnassigned, SearchEvent::TicketChanged);
  follow(matchmaker.OnMatchCreated, SearchEvent::MatchMade);
  m_Manager->Client->Auth->OnLoggedIn.Add(this, [this] { On(SearchEvent::LoggedIn); });
  // Joining a room ends a search that is his to cancel; a member leaves his leader's alone.
  m_Manager->Rooms->OnJoined.Add(this, [this](const auto&) {
    if (MayCancel()) Cancel();
  });
}

tessel::Matchmaker& MatchSearch::Matchmaker() const { return *m_Manager->Client->Matchmaker; }
const Shared<tessel::Ticket>& MatchSearch::Ticket() const { return Matchmaker().Ticket(); }

bool MatchSearch::MayCancel() const {
  return m_Manager->Teams->MayStart() || (Ticket() && Ticket()->users.Count() == 1);
}

bool MatchSearch::IsWanted() const { return IsOn() || State() == Asked || State() == CutOff; }

bool MatchSearch::IsAwaitingMatch() const {
  return IsOn() || (Ticket() && Ticket()->assignedMatch && Ticket()->assignedMatch->endpoint.IsEmpty());
}

bool MatchSearch::IsUndecided() const { return State() == CallingBots || (State() == Cancelling && Ticket()); }

HeldTicket MatchSearch::Look() const {
  // A missing ticket proves something only while he is logged in; otherwise the backend may still
  // hold one.
  if (!Ticket()) return m_Manager->Client->Auth->IsLoggedIn() ? HeldTicket::None : HeldTicket::Unknown;
  // Asked before the others, so a ticket with a match is Matched even for a member of a team or of
  // a room.
  if (Ticket()->assignedMatch) return HeldTicket::Matched;
  if (!MayCancel()) return HeldTicket::Led;
  return m_Manager->Rooms->Current ? HeldTicket::Unwanted : HeldTicket::Open;
}

void MatchSearch::On(SearchEvent event, const Callback<>& then) {
  const SearchState before = State();
  const SearchStep step = m_Course.On(event, Look());
  // A changed ticket is announced even if the state stays, because IsAwaitingMatch and MayCancel
  // depend on the ticket too.
  if (State() != before || event == SearchEvent::TicketChanged || event == SearchEvent::MatchMade) {
    m_Manager->Friends->UpdateStatusGameState();
    OnChanged.RaiseGuarded();
  }
  Do(step, then);
}

void MatchSearch::Do(SearchStep step, const Callback<>& then) {
  constexpr double kPause = 1;  // s; a match may be found meanwhile
  // Nothing is sent, so no answer will come to call this later.
  if (step == SearchStep::Rest) return then();
  if (step == SearchStep::CancelLater)
    return Errands::WhenSignedIn({this, [this] { On(SearchEvent::PauseOver); }}, kPause);
  // Each request takes a new number, and an answer with an older one doesn't reach the course. If
  // a cancel goes out as 5 while 4 is open, the answer to 4 is ignored there, but its callback
  // still runs.
  const int question = ++m_Question;
  auto hear = [=, this](SearchEvent answer) {
    if (question == m_Question) On(answer);
    then();
  };
  auto onAnswer = [=](const auto&) { hear(SearchEvent::Answered); };
  auto onError = [=, this](const ErrorResponse& error) {
    // Worked out before hear, whose event can change the state and the number. The caller's error
    // handler runs only when the latest request fails while a ticket is still being asked for and
    // none is there.
    const bool isMissed = question == m_Question && State() == Asked && !Ticket();
    hear(SearchEvent::Refused);
    if (isMissed) m_OnError(error);
  };
  if (step == SearchStep::AskForTicket)
    Matchmaker().CreateTicket(m_Users, m_Fields, {this, onAnswer}, {this, onError});
  else if (step == SearchStep::CancelTicket)
    Matchmaker().CancelTicket(Ticket()->id, {this, onAnswer}, {this, onError});
  else
    Matchmaker().FetchTicket({this, onAnswer}, {this, onError});
}

void MatchSearch::Begin(const List<Shared<tessel::UserProfile>>& users, const Shared<tessel::SearchFields>& fields,
                        const Callback<ErrorResponse>& onError) {
  // Stored before the event, since Do reads them when the course asks for a ticket, be it now or
  // later.
  m_Users = users;
  m_Fields = fields;
  m_OnError = onError;
  On(SearchEvent::Begun);
}

void MatchSearch::Cancel(const Callback<>& then) { On(SearchEvent::Cancelled, then); }

void MatchSearch::CancelAlone(const Callback<>& then) {
  // For a team's ticket the callback comes at once, with nothing cancelled.
  Ticket() && Ticket()->users.Count() > 1 ? then() : Cancel(then);
}

// Needs a ticket, as its id is read without a check.
void MatchSearch::CallBots(const Callback<>& then, const Callback<>& onRefusal) {
  auto goOn = [=, this] {
    On(SearchEvent::BotsRefused);
    onRefusal();
  };
  auto onAnswer = [=, this](const tessel::CancelTicketResponse& response) {
    // The state is checked again because another event may have ended the call for bots meanwhile;
    // then neither callback runs. An answer that nothing was cancelled counts as a refusal.
    if (State() == CallingBots) response.canceled ? then() : goOn();
  };
  auto onFailure = [=, this](const ErrorResponse&) {
    if (State() == CallingBots) goOn();
  };
  // Comes before the request, so that the answer finds the state it checks for.
  On(SearchEvent::BotsCalled);
  Matchmaker().CancelTicket(Ticket()->id, {this, onAnswer}, {this, onFailure});
}

void MatchSearch::GiveBack(const Text& ticketId) {
  // This also ends the retries: once the ticket is gone or another has taken its place, there is
  // nothing left to give back.
  if (!Ticket() || Ticket()->id != ticketId) return;
  auto onError = [=, this](const ErrorResponse&) {
    Errands::WhenSignedIn({this, [=, this] { GiveBack(ticketId); }}, Errands::kPause);
  };
  Matchmaker().UnassignTicket(ticketId, {}, {}, {this, onError});
}

void MatchSearch::Abandon() { State() == Found ? GiveBack(Ticket()->id) : CancelAlone({}); }

}  // namespace game
