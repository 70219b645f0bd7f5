/*
 * Answers players who start, look up, cancel or leave a search. Create checks the request and then
 * hands a new ticket to LocalTickets, unless the player is already on a taken one that fits; the
 * others begin with the ticket that he is on. Cancel ends a whole ticket while it still waits,
 * whereas Leave takes players off even when it is taken.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/local/store/Packed.h"

namespace game::tessel {
namespace {

constexpr size_t kLargestSearch = 4 * 1'024;

// He has cancelled and started again while a match was already being prepared: there the others count on him.
const LocalTicket* FindTaken(LocalBackend& backend, const LocalSession& session, const List<Text>& userIds) {
  const LocalTicket* held = backend.tickets->FindOf(session.userId);
  const bool isComing = held && held->isTaken && !held->ticket->assignedMatch && held->makerId == session.userId &&
                        held->devices.Get(session.userId) == session.place;
  auto isOnIt = [&](const Text& id) { return held->Holds(id); };
  // Equal counts and every id on the ticket mean the same players, because Create has refused
  // duplicates. If A and B are on it and A now asks alone, it isn't the same, and he gets a new
  // ticket.
  const bool isSame =
      isComing && held->ticket->users.Count() == userIds.Count() && std::ranges::all_of(userIds, isOnIt);
  return isSame ? held : nullptr;
}

// The team that he leads and that holds all these players.
const LocalGroup* TeamOf(LocalBackend& backend, const Text& leaderId, const List<Text>& userIds) {
  for (const LocalGroup* group : backend.groups->Of(leaderId))
    if (group->IsTeam() && group->leaderId == leaderId &&
        std::ranges::all_of(userIds, [&](const Text& id) { return group->members.Contains(id); }))
      return group;
  return nullptr;
}

Answer<CreateTicketRequest> Create(LocalBackend& backend, LocalSession& session, const CreateTicketRequest& request) {
  // The search fields are measured as packed; a size of exactly 4,096 still passes.
  if (request.users.Count() > LocalGroups::kTeamSize || Packed(request.searchFields).size() > kLargestSearch)
    return TooLarge();
  auto ticket = Shared<Ticket>::Make(Ticket{.users = request.users, .searchFields = request.searchFields});
  // A request that names nobody is a search by the player alone.
  if (ticket->users.IsEmpty()) ticket->users.Add(Shared<UserProfile>::Make(UserProfile{.userId = session.userId}));
  List<Text> ids;
  for (const Shared<UserProfile>& user : ticket->users) {
    if (!user || ids.Contains(user->userId)) return ToResponse(ErrorCode::BadRequest, "Each player stands once.");
    ids.Add(user->userId);
  }
  // Stays null for a single player, so his ticket has no team whose leaving could end it.
  const LocalGroup* team = ids.Count() > 1 ? TeamOf(backend, session.userId, ids) : nullptr;
  // Even a leader can't send his team to search without himself.
  if (!ids.Contains(session.userId) || (ids.Count() > 1 && !team))
    return ToResponse(ErrorCode::Forbidden, "A player searches alone, or with the team that he leads.");
  if (team && !backend.groups->MayChange(*team, session.userId)) return TooFast();
  // Must come before FindTaken, which compares this session's place with the noted device, and
  // before Add, which notes the device that each player has in his hand.
  backend.sessions.TakeInHand(session);
  // The ticket goes on as it is: search fields in the new request are not taken over.
  if (const LocalTicket* held = FindTaken(backend, session, ids))
    return CreateTicketResponse{.result = held->SeenBy(session.userId)};
  // Add fills in the id and the timestamp through the shared pointer, so the answer below carries
  // them too.
  backend.tickets->Add({.ticket = ticket, .makerId = session.userId, .teamId = team ? team->id : Text()});
  return CreateTicketResponse{.result = ticket};
}

Answer<FetchTicketRequest> Fetch(LocalBackend& backend, LocalSession& session, const FetchTicketRequest&) {
  LocalTicket* held = backend.tickets->FindOf(session.userId);
  // This can move the ticket to the asking device. If the search belongs to another one, he is
  // told of no ticket, just as if he had none.
  const bool isHere = held && backend.tickets->TryFollow(*held, session);
  return FetchTicketResponse{.ticket = isHere ? held->SeenBy(session.userId) : nullptr};
}

LocalTicket* FindOwn(LocalBackend& backend, const LocalSession& session, const Text& ticketId) {
  LocalTicket* held = backend.tickets->FindOf(session.userId);
  // Once there is a match he knows the ticket by his pass, but he may still send the id from
  // before, so both are accepted.
  return held && (held->ticket->id == ticketId || held->SeenBy(session.userId)->id == ticketId) ? held : nullptr;
}

Answer<CancelTicketRequest> Cancel(LocalBackend& backend, LocalSession& session, const CancelTicketRequest& request) {
  LocalTicket* held = FindOwn(backend, session, request.ticketId);
  // For a taken ticket the answer is not canceled but existing; for one that isn't his, neither.
  CancelTicketResponse response{.ticketId = request.ticketId, .canceled = held && !held->isTaken, .exists = !!held};
  if (response.canceled) backend.tickets->End(*held);
  return response;
}

Answer<UnassignTicketRequest> Leave(LocalBackend& backend, LocalSession& session,
                                    const UnassignTicketRequest& request) {
  LocalTicket* held = FindOwn(backend, session, request.ticketId);
  if (!held) return UnassignTicketResponse{.ticketId = request.ticketId};
  const List<Text> himself{session.userId};
  const List<Text>& leaving = request.userIds.IsEmpty() ? himself : request.userIds;
  // Whoever didn't make the ticket may leave the list empty or name exactly himself.
  if (leaving != himself && held->makerId != session.userId)
    return ToResponse(ErrorCode::Forbidden, "Only who made a ticket takes others off it.");
  // This may end the ticket, so `held` must not be used afterwards.
  backend.tickets->Release(*held, leaving);
  return UnassignTicketResponse{.ticketId = request.ticketId, .unassigned = true, .exists = true};
}

}  // namespace

void AnswerTickets(LocalBackend& backend) {
  backend.On(&Create);
  backend.On(&Fetch);
  backend.On(&Cancel);
  backend.On(&Leave);
}

}  // namespace game::tessel
