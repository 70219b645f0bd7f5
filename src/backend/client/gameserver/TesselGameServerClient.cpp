/*
 * Carries a match server's log-in, state reports and ticket and room requests to the backend.
 * Requests go through the manager's `Request` and end in one of two callbacks, while notices go
 * straight to the network client and bring no answer. `Authentication` keeps the logged-in flag in
 * step with answers and disconnections, and `Data` passes pushed data on as an event.
 */
#include "backend/client/gameserver/TesselGameServerClient.h"

#include "backend/protocol/PushMessages.h"

namespace game::tessel::gameserver {

Authentication::Authentication(TesselGameServerClient& manager) : Module(manager) {
  // A lost connection takes the same way as a deliberate log-out, so listeners of `OnLoggedOut`
  // hear of both.
  manager.Client->OnDisconnected.Add(this, &Authentication::LogOut);
}

// Gives no `onLogin`, so the answer with the title's data and the catalogue reaches only those who
// listen to `OnLogInResponse`.
void Authentication::LogIn(Callback<ErrorResponse> onError) {
  auto request = GameServerLogInRequest::Create(Manager.Settings.AuthSecret, Manager.Settings.AuthAlphabet);
  request.getTitleData = request.getCatalog = true;
  LogIn(std::move(request), {}, std::move(onError));
}

void Authentication::LogIn(GameServerLogInRequest request, Callback<GameServerLogInResponse> onLogin,
                           Callback<ErrorResponse> onError) {
  Manager.Request(std::move(request),
                  {this,
                   [=, this](const GameServerLogInResponse& response) {
                     // The flag comes first, so `onLogin` and the listeners of `OnLogInResponse`
                     // already find `IsLoggedIn` true. `OnLoggedIn` is therefore raised before
                     // anybody has been handed the response.
                     SetIsLoggedIn(true);
                     onLogin(response);
                     OnLogInResponse.Raise(response);
                   }},
                  {this, [=, this](const ErrorResponse& error) {
                     // Raises `OnLoggedOut` only if an earlier log-in still held; after a first
                     // attempt that fails, the flag was false already and nobody is told.
                     SetIsLoggedIn(false);
                     Logger::ErrorFormat("Authentication error : {0}", error);
                     onError(error);
                   }});
}

// May be called repeatedly: the event comes only when the flag changes. The message is sent only
// while connected, so the call that a disconnection brings just resets the flag.
void Authentication::LogOut() {
  if (Manager.Client->Connected()) Manager.Client->Send(GameServerLogOutMessage());
  SetIsLoggedIn(false);
}

Data::Data(TesselGameServerClient& manager) : Module(manager) {
  // The number of the connection is dropped, since listeners of this event need only the data.
  manager.Client->Messages.AddListener<CombinedDataMessage>(
      this, [this](int, const CombinedDataMessage& message) { OnCombinedDataMessage.Raise(message); });
}

void Data::UpdateState(GameServerState state, Callback<OkResponse> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Request(GameServerUpdateStateRequest{.state = Shared<GameServerState>::Make(state)}, callback, errorCallback);
}

// No callbacks here: neither an answer nor a failure to send is reported to the caller.
void Data::SendUserConnectedMessage(Text userID, Text ticket) {
  Manager.Client->Send(UserConnectedMessage{.userID = std::move(userID), .ticket = std::move(ticket)});
}

void Data::SendUserDisconnectedMessage(Text userID) {
  Manager.Client->Send(UserDisconnectedMessage{.userID = std::move(userID)});
}

// Like the other methods of this class, it only wraps its arguments in a request. It doesn't check
// whether the server is logged in, so an answer or a refusal comes through the callbacks.
void Methods::UnassignTicket(Text ticketId, List<Text> userIds, Callback<OkResponse> callback,
                             Callback<ErrorResponse> errorCallback) {
  Manager.Request(GameServerUnassignTicketRequest{.ticketId = std::move(ticketId), .userIds = std::move(userIds)},
                  callback, errorCallback);
}

void Methods::DestroyTickets(List<Text> ticketIds, Callback<OkResponse> callback,
                             Callback<ErrorResponse> errorCallback) {
  Manager.Request(GameServerDestroyTicketsRequest{.ticketIds = std::move(ticketIds)}, callback, errorCallback);
}

void Methods::GetPlayerGameplayData(Text userId, Callback<GameServerGetPlayerGameplayDataResponse> callback,
                                    Callback<ErrorResponse> errorCallback) {
  Manager.Request(GameServerGetPlayerGameplayDataRequest{.userId = std::move(userId)}, callback, errorCallback);
}

void Methods::GetTitleData(Callback<GameServerGetTitleDataResponse> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Request(GameServerGetTitleDataRequest(), callback, errorCallback);
}

void Methods::UnassignRoomMatch(Text roomId, Callback<GameServerUnassignRoomMatchResponse> callback,
                                Callback<ErrorResponse> errorCallback) {
  Manager.Request(GameServerUnassignRoomMatchRequest{.roomId = std::move(roomId)}, callback, errorCallback);
}

}  // namespace game::tessel::gameserver
