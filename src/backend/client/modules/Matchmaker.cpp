/*
 * Keeps the player's matchmaking ticket in step with the backend. News comes from two sides, the
 * answers to his own requests and the messages pushed by the server, and both end in m_Ticket.
 * Most changes go through SetTicket, which compares ids, so a ticket that is reported by an answer
 * and by a message is announced once. A log-out drops the ticket, and a log-in may fetch it again.
 */
#include "backend/client/modules/Matchmaker.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {

// Auth and Client of the manager must exist before this module is made, as it subscribes to both
// here.
Matchmaker::Matchmaker(TesselClient& manager) : Module(manager) {
  manager.Auth->OnLoggedIn.Add(this, &Matchmaker::OnLoggedIn);
  manager.Auth->OnLoggedOut.Add(this, &Matchmaker::OnLoggedOut);
  manager.Client->Messages.AddListener<TicketAssignedMessage>(this, &Matchmaker::OnAssigned);
  manager.Client->Messages.AddListener<TicketUnassignedMessage>(this, &Matchmaker::OnUnassigned);
  manager.Client->Messages.AddListener<MatchCreatedMessage>(this, &Matchmaker::OnCreated);
}

void Matchmaker::SetTicket(Shared<tessel::Ticket> ticket) {
  // The new ticket is stored before any event, so listeners already find it in Ticket().
  Shared<tessel::Ticket> old = std::exchange(m_Ticket, ticket);
  // The same id only refreshes the stored data. Going from ticket A to B raises unassigned with A,
  // then assigned with B; from A to none, only the former.
  if (old == ticket || (old && ticket && old->id == ticket->id)) return;
  if (old) OnTicketUnassigned.Raise(old);
  if (ticket) OnTicketAssigned.Raise(ticket);
}

void Matchmaker::CreateTicket(List<Shared<UserProfile>> users, Shared<SearchFields> searchFields,
                              Callback<Shared<tessel::Ticket>> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Request(CreateTicketRequest{.users = std::move(users), .searchFields = std::move(searchFields)},
                  {this,
                   [=, this](const CreateTicketResponse& response) {
                     // The ticket is set first, so the callback sees it as the current one.
                     SetTicket(response.result);
                     callback(response.result);
                   }},
                  errorCallback);
}

void Matchmaker::FetchTicket(Callback<Shared<tessel::Ticket>> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Request(FetchTicketRequest(),
                  {this,
                   [=, this](const FetchTicketResponse& response) {
                     SetTicket(response.ticket);
                     callback(response.ticket);
                   }},
                  errorCallback);
}

void Matchmaker::CancelTicket(Text ticketId, Callback<CancelTicketResponse> callback,
                              Callback<ErrorResponse> errorCallback) {
  Manager.Request(CancelTicketRequest{.ticketId = std::move(ticketId)},
                  {this,
                   [=, this](const CancelTicketResponse& response) {
                     // A ticket that no longer exists is as good as cancelled. An answer about A
                     // leaves the ticket alone if B has taken its place meanwhile.
                     if (IsCurrent(response.ticketId) && (response.canceled || !response.exists)) SetTicket({});
                     callback(response);
                   }},
                  errorCallback);
}

void Matchmaker::UnassignTicket(Text ticketId, List<Text> userIds, Callback<UnassignTicketResponse> callback,
                                Callback<ErrorResponse> errorCallback) {
  if (userIds.IsAbsent()) userIds = {Manager.Auth->UserId()};
  Manager.Request(UnassignTicketRequest{.ticketId = std::move(ticketId), .userIds = std::move(userIds)},
                  {this,
                   [=, this](const UnassignTicketResponse& response) {
                     if (IsCurrent(response.ticketId) && response.unassigned) SetTicket({});
                     callback(response);
                   }},
                  errorCallback);
}

void Matchmaker::OnLoggedIn() {
  // It hands itself on as what to call again, so each further try looks at AutoFetchTicket anew.
  if (AutoFetchTicket) FetchTicket({}, Manager.AgainIfInVain({this, &Matchmaker::OnLoggedIn}));
}

void Matchmaker::OnAssigned(int, const TicketAssignedMessage& message) { SetTicket(message.ticket); }

void Matchmaker::OnUnassigned(int, const TicketUnassignedMessage& message) {
  // Late news of a ticket that was already replaced or dropped is ignored.
  if (!message.ticket || !IsCurrent(message.ticket->id)) return;
  // Not through SetTicket, as listeners get the ticket from the message here, not the stored one.
  m_Ticket = {};
  OnTicketUnassigned.Raise(message.ticket);
}

void Matchmaker::OnCreated(int, const MatchCreatedMessage& message) {
  // Replaces the ticket without assigned or unassigned events, even if its id is new; listeners
  // hear only of the match.
  m_Ticket = message.ticket;
  OnMatchCreated.Raise(message.ticket);
}

}  // namespace game::tessel
