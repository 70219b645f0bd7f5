/*
 * Lets the game create, fetch, cancel and leave a matchmaking ticket and hear when it changes. The
 * module holds one ticket at most, updated by answers and by pushed messages, and raises its
 * events after the update.
 */
#pragma once

#include "backend/client/TesselClient.h"
#include "backend/protocol/Matchmaking.h"

namespace game::tessel {

// Declared only, as the handlers take them by reference; the source file includes their
// definitions.
struct MatchCreatedMessage;
struct TicketAssignedMessage;
struct TicketUnassignedMessage;

// The player's place in the search for a match, as the backend knows it.
class Matchmaker : public Module<TesselClient> {
 public:
  explicit Matchmaker(TesselClient& manager);

  // Read at the log-in, so a later change counts from the next one on.
  bool AutoFetchTicket = true;  // after each log-in

  // The ticket has changed already.
  Event<Shared<tessel::Ticket>> OnTicketAssigned;
  // Carries the ticket that was lost, since Ticket() no longer has it.
  Event<Shared<tessel::Ticket>> OnTicketUnassigned;
  Event<Shared<tessel::Ticket>> OnMatchCreated;

  // Absent while he has none. This method hides the type of the same name within the class, hence
  // the tessel:: before it.
  const Shared<tessel::Ticket>& Ticket() const { return m_Ticket; }

  void CreateTicket(List<Shared<UserProfile>> users, Shared<SearchFields> searchFields,
                    Callback<Shared<tessel::Ticket>> callback = {}, Callback<ErrorResponse> errorCallback = {});
  void FetchTicket(Callback<Shared<tessel::Ticket>> callback = {}, Callback<ErrorResponse> errorCallback = {});
  void CancelTicket(Text ticketId, Callback<CancelTicketResponse> callback = {},
                    Callback<ErrorResponse> errorCallback = {});
  void UnassignTicket(Text ticketId, List<Text> userIds = {},  // absent: the player alone
                      Callback<UnassignTicketResponse> callback = {}, Callback<ErrorResponse> errorCallback = {});

 private:
  // False without a ticket, whatever the id.
  bool IsCurrent(const Text& ticketId) const { return m_Ticket && m_Ticket->id == ticketId; }
  void SetTicket(Shared<tessel::Ticket> ticket);
  void OnLoggedIn();
  void OnLoggedOut() { SetTicket({}); }
  void OnAssigned(int, const TicketAssignedMessage& message);
  void OnUnassigned(int, const TicketUnassignedMessage& message);
  void OnCreated(int, const MatchCreatedMessage& message);

  Shared<tessel::Ticket> m_Ticket;
};

}  // namespace game::tessel
