/*
 * Answers the messages that match servers send. A connection first logs in, which ties it to the
 * match whose secret it used; the requests registered through OnServer then look that match up by
 * connection and are refused without one. UpdateState moves the match on to its begin or its end,
 * and a log-out or a lost connection ends it as well. Requests that name a player, ticket or room
 * are held against what the match itself lists.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/matches/LocalMatches.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/GameServer.h"

namespace game::tessel {
namespace {

ErrorResponse NoServer() { return ToResponse(ErrorCode::Unauthorized, "It is no match server of this backend."); }
ErrorResponse NotItsOwn() { return ToResponse(ErrorCode::Forbidden, "That is not of this server's match."); }

Shared<TitleCombinedDataMessage> DataOf(const Rules& rules, bool titleData, bool catalog) {
  auto data = Shared<TitleCombinedDataMessage>::Make();
  // The server's time goes along in any case; the title data and the catalog are filled in just
  // when asked for.
  data->serverUtc = Time::UtcNow();
  if (titleData) data->titleData = rules.titleData;
  if (catalog) data->catalog = rules.catalog;
  return data;
}

Answer<GameServerLogInRequest> LogIn(LocalBackend& backend, int connection, const GameServerLogInRequest& request) {
  // Charged before the request is checked, so that a refused attempt costs as much as a good one.
  backend.doorman.Charge(connection, limits::kLogInCost);
  if (!backend.matches->LogIn(connection, request)) return NoServer();
  return GameServerLogInResponse{.combinedData = DataOf(backend.rules, request.getTitleData, request.getCatalog)};
}

void LogOut(LocalBackend& backend, int connection) {
  LocalMatch* match = backend.matches->FindAt(connection);
  // Both the log-out message and the disconnection lead here, also for connections that have no
  // match.
  if (!match) return;
  // Cleared before End, so that the match doesn't count as logged in while it is being ended.
  match->connection.reset();
  backend.matches->End(*match);
}

// ---- Of a server that is logged in

Answer<GameServerGetTitleDataRequest> GetTitleData(LocalBackend& backend, LocalMatch&,
                                                   const GameServerGetTitleDataRequest& request) {
  return GameServerGetTitleDataResponse{.combinedData = DataOf(backend.rules, request.titleData, request.catalog)};
}

Answer<GameServerUpdateStateRequest> UpdateState(LocalBackend& backend, LocalMatch& match,
                                                 const GameServerUpdateStateRequest& request) {
  if (!request.state) return ToResponse(ErrorCode::BadRequest, "It names no state.");
  // Allocated means that players may be sent there, Shutdown that the match is over. Any other
  // state is acknowledged and changes nothing here.
  if (request.state->allocationState == AllocationState::Allocated) backend.matches->Begin(match);
  if (request.state->allocationState == AllocationState::Shutdown) backend.matches->End(match);
  return OkResponse();
}

Answer<GameServerGetPlayerGameplayDataRequest> GetPlayer(LocalBackend& backend, LocalMatch& match,
                                                         const GameServerGetPlayerGameplayDataRequest& request) {
  // This check also carries the next line, which dereferences the found user without a test:
  // whoever is listed in a match must be among the backend's users.
  if (!match.userIds.Contains(request.userId)) return NotItsOwn();
  LocalUser& user = *backend.users.Find(request.userId);
  // This and the numbering work on the stored user, so they must come before the answer is built
  // from him.
  LetTimePass(backend.rules, user);
  Belongings::Number(*user.inventory, user.lastInstanceId);
  return GameServerGetPlayerGameplayDataResponse{
      .userId = user.Id(), .userData = user.data, .inventory = user.inventory};
}

Answer<GameServerUnassignTicketRequest> UnassignTicket(LocalBackend& backend, LocalMatch& match,
                                                       const GameServerUnassignTicketRequest& request) {
  if (!match.ticketIds.Contains(request.ticketId)) return NotItsOwn();
  // The ticket may have ended since the match took it; that still counts as done. An empty list of
  // players releases nobody, unlike in a player's own request to leave.
  if (LocalTicket* held = backend.tickets->Find(request.ticketId)) backend.tickets->Release(*held, request.userIds);
  return OkResponse();
}

// What it doesn't hold, or not any more, is passed over by these two.

Answer<GameServerDestroyTicketsRequest> DestroyTickets(LocalBackend& backend, LocalMatch& match,
                                                       const GameServerDestroyTicketsRequest& request) {
  for (const Text& id : request.ticketIds) backend.matches->ReleaseTicket(match, id);
  return OkResponse();
}

Answer<GameServerUnassignRoomMatchRequest> UnassignRoom(LocalBackend& backend, LocalMatch& match,
                                                        const GameServerUnassignRoomMatchRequest& request) {
  // A room other than the match's own isn't even looked up, and the answer then comes without a
  // room.
  const LocalGroup* group = request.roomId == match.roomId ? backend.groups->FindRoom(request.roomId) : nullptr;
  if (!group) return GameServerUnassignRoomMatchResponse();
  // The group is read once more after this, so the release must leave it in existence.
  backend.matches->ReleaseRoom(match);
  return GameServerUnassignRoomMatchResponse{.room = group->room};
}

template <class TRequest>
void OnServer(LocalBackend& backend, Answer<TRequest> (*answer)(LocalBackend&, LocalMatch&, const TRequest&)) {
  // The match is looked up anew for each message, since it can end between two of them. The
  // function pointer is copied into the handler, but the backend is held by reference and must
  // outlive it.
  backend.OnAnybody(ClassOf<TRequest>(), [=, &backend](int connection, const AnyMessage& request) -> AnyAnswer {
    LocalMatch* match = backend.matches->FindAt(connection);
    return match ? answer(backend, *match, request.As<TRequest>()) : Answer<TRequest>(NoServer());
  });
}

}  // namespace

void AnswerMatchServers(LocalBackend& backend) {
  // Registered without OnServer, because a server has no match on its connection until this has
  // succeeded.
  backend.OnAnybody(&LogIn);
  backend.Listen(ClassOf<GameServerLogOutMessage>(),
                 [&](int connection, const AnyMessage&) { LogOut(backend, connection); });
  // A server that crashes or loses its connection sends no log-out, so its match is ended from
  // here.
  backend.server.OnDisconnected.Add(&backend,
                                    [&](NetworkConnection* connection) { LogOut(backend, connection->ConnectionId); });
  OnServer(backend, &GetTitleData);
  OnServer(backend, &UpdateState);
  OnServer(backend, &GetPlayer);
  OnServer(backend, &UnassignTicket);
  OnServer(backend, &DestroyTickets);
  OnServer(backend, &UnassignRoom);
  // Bots come and go, too. Whoever has gone keeps his ticket: he may come back.
  backend.Listen(ClassOf<UserConnectedMessage>(), [&](int connection, const AnyMessage& message) {
    backend.matches->OnJoined(connection, message.As<UserConnectedMessage>().userID);
  });
  backend.Listen(ClassOf<UserDisconnectedMessage>(), [](int, const AnyMessage&) {});
}

}  // namespace game::tessel
