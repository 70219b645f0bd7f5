#include "online/MatchSearch.h"

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Matchmaker.h"
#include "engine/world/Clock.h"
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
  for (auto* event : {&matchmaker.OnTicketAssigned, &matchmaker.OnTicketUnassigned, &matchmaker.OnMatchCreated})
    event->Add(this, [this](const auto&) { Follow(); });
  matchmaker.OnMatchCreated.Add(this, [this](const auto&) {
    if (m_IsAsking) Enter(Cancelling);  // he has one now, and wants no other
  });
  m_Manager->Client->Auth->OnLoggedIn.Add(this, &MatchSearch::AskAgain);
  m_Manager->Rooms->OnJoined.Add(this, [this](const auto&) {
    if (MayCancel()) Cancel();
  });
}

tessel::Matchmaker& MatchSearch::Matchmaker() const { return *m_Manager->Client->Matchmaker; }
const Shared<tessel::Ticket>& MatchSearch::Ticket() const { return Matchmaker().Ticket(); }

bool MatchSearch::MayCancel() const {
  return m_Manager->Teams->MayStart() || (Ticket() && Ticket()->users.Count() == 1);
}

bool MatchSearch::IsAwaitingMatch() const {
  return IsOn() || (Ticket() && Ticket()->assignedMatch && Ticket()->assignedMatch->endpoint.IsEmpty());
}

bool MatchSearch::IsUndecided() const {
  return m_State == CallingBots || (m_State == Cancelling && Ticket() && !m_IsAsking);
}

bool MatchSearch::IsInsistedOn() const {
  constexpr double kHaste = 1;  // s
  return m_State == Asked && m_Starts > 2 && Clock::Real() - m_StartedAt < kHaste;
}

void MatchSearch::Enter(SearchState state) {
  m_State = state;
  m_Manager->Friends->UpdateStatusGameState();
  OnChanged.RaiseGuarded();
}

void MatchSearch::Follow() {
  if (m_IsAsking || !TesselManager::HasInstanceCheck()) return;  // the answer says more; or the session ends
  const bool areBotsComing = m_State == CallingBots && m_Manager->Client->Auth->IsLoggedIn();
  if (!Ticket()) return Enter(m_State == Cancelling || areBotsComing ? m_State : None);
  if (Ticket()->assignedMatch) return Enter(Found);
  const bool isUnwanted = m_State == Cancelling || m_Manager->Rooms->Current;
  Enter(isUnwanted && MayCancel() ? Cancelling : Searching);
  CancelUntilHeard();
}

void MatchSearch::Begin(const List<Shared<tessel::UserProfile>>& users, const Shared<tessel::SearchFields>& fields,
                        const Callback<ErrorResponse>& onError) {
  m_Starts = m_State == Cancelling ? m_Starts + 1 : 1;
  m_StartedAt = Clock::Real();
  ++m_Attempt;  // what was answered to an earlier cancel says nothing of this search
  const int request = ++m_Request;
  auto onAnswer = [=, this](const auto&) {
    if (request != m_Request) return;
    m_IsAsking = false;
    Follow();
  };
  auto onFailure = [=, this](const ErrorResponse& error) {
    if (request != m_Request) return;
    m_IsAsking = false;
    if (Ticket()) return Follow();  // the next log-in has brought it
    const bool isCancelled = m_State == Cancelling;
    Enter(Cancelling);  // it may have been made all the same
    CancelUntilHeard();
    if (!isCancelled) onError(error);
  };
  m_LastWish = {this, [=, this] { Begin(users, fields, onError); }};
  m_IsAsking = true;
  Enter(Asked);
  Matchmaker().CreateTicket(users, fields, {this, onAnswer}, {this, onFailure});
}

// Whoever was cut off gets no answer, but hears of the ticket, if there is one.
void MatchSearch::AskAgain() {
  const bool wasAsking = std::exchange(m_IsAsking, false);
  if (wasAsking) ++m_Request;
  if (m_State == Cancelling) return CancelUntilHeard();
  if (!wasAsking || m_State != Asked) return;
  auto ask = [this](const auto&) {
    if (m_State == Asked && !m_IsAsking) m_LastWish();
  };
  Matchmaker().FetchTicket({this, ask}, {this, ask});
}

void MatchSearch::Cancel(const Callback<>& then) {
  if (m_State == None || m_State == Found) return then();
  const bool isGone = m_State == CallingBots && !Ticket();
  Enter(isGone ? None : Cancelling);
  CancelUntilHeard(then);
}

void MatchSearch::CancelAlone(const Callback<>& then) {
  Ticket() && Ticket()->users.Count() > 1 ? then() : Cancel(then);
}

// Whoever has cancelled must be in no match, so it is repeated until the backend has heard it.
void MatchSearch::CancelUntilHeard(const Callback<>& then) {
  constexpr double kPause = 1;  // s; a match may be found meanwhile
  if (m_State != Cancelling || m_IsAsking) return then();
  const int attempt = ++m_Attempt;
  auto onAnswer = [=, this](const auto&) {
    if (m_State == Cancelling && attempt == m_Attempt) Settle();  // it goes on if a match is being prepared
    then();
  };
  auto onError = [=, this](const ErrorResponse&) {
    if (attempt == m_Attempt) Errands::WhenSignedIn({this, [this] { CancelUntilHeard(); }}, kPause);
    then();
  };
  if (Ticket())
    Matchmaker().CancelTicket(Ticket()->id, {this, onAnswer}, {this, onError});
  else
    Matchmaker().FetchTicket({this, onAnswer}, {this, onError});
}

void MatchSearch::CallBots(const Callback<>& then, const Callback<>& onRefusal) {
  auto goOn = [=, this] {
    Settle();
    onRefusal();
  };
  auto onAnswer = [=, this](const tessel::CancelTicketResponse& response) {
    if (m_State == CallingBots) response.canceled ? then() : goOn();
  };
  auto onFailure = [=, this](const ErrorResponse&) {
    if (m_State == CallingBots) goOn();
  };
  Enter(CallingBots);
  Matchmaker().CancelTicket(Ticket()->id, {this, onAnswer}, {this, onFailure});
}

void MatchSearch::GiveBack(const Text& ticketId) {
  if (!Ticket() || Ticket()->id != ticketId) return;
  auto onError = [=, this](const ErrorResponse&) {
    Errands::WhenSignedIn({this, [=, this] { GiveBack(ticketId); }}, Errands::kPause);
  };
  Matchmaker().UnassignTicket(ticketId, {}, {}, {this, onError});
}

void MatchSearch::Abandon() { m_State == Found ? GiveBack(Ticket()->id) : CancelAlone({}); }

}  // namespace game
