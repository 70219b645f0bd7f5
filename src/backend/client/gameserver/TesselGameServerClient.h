/*
 * Declares a match server's client and its three parts, which send all their traffic through it.
 * The client owns the connection and holds the parts by value; each part keeps a reference back to
 * it. `Start` connects, `Auth.LogIn` is a separate step, and `Update` must keep being called for
 * the connection to work. Failed requests aren't repeated here, unlike those a `TesselClient`
 * queues: the error callback is the last word.
 */
#pragma once

#include "backend/client/LogInState.h"
#include "backend/client/Module.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/messaging/NetworkQueries.h"
#include "backend/protocol/GameServer.h"

namespace game::tessel {

// Declared only; the source file includes the definition, which it needs to raise the event.
struct CombinedDataMessage;

// A match server's session with the backend: what a TesselClient is for players.
namespace gameserver {

class TesselGameServerClient;

// Both as the backend has them.
struct TesselGameServerClientSettings {
  Text AuthSecret;
  Text AuthAlphabet;
};

// Only this class can change the flag, because the setter in `LogInState` is protected; the others
// can just read it or listen.
class Authentication : public Module<TesselGameServerClient>, public LogInState {
 public:
  explicit Authentication(TesselGameServerClient& manager);

  // Raised for each successful log-in, after `OnLoggedIn` and after the caller's own `onLogin`.
  // Use it for what the response brought, and `OnLoggedIn` for the mere fact.
  Event<GameServerLogInResponse> OnLogInResponse;

  void LogIn(Callback<ErrorResponse> onError = {});  // asks for the title's data and the catalogue, too
  // `onLogin` hears of this attempt only, while `OnLogInResponse` hears of all that succeed.
  void LogIn(GameServerLogInRequest request, Callback<GameServerLogInResponse> onLogin = {},
             Callback<ErrorResponse> onError = {});
  void LogOut();
};

class Data : public Module<TesselGameServerClient> {
 public:
  explicit Data(TesselGameServerClient& manager);

  Event<CombinedDataMessage> OnCombinedDataMessage;

  void UpdateState(GameServerState state, Callback<OkResponse> callback = {},
                   Callback<ErrorResponse> errorCallback = {});
  void SendUserConnectedMessage(Text userID, Text ticket);
  void SendUserDisconnectedMessage(Text userID);
};

class Methods : public Module<TesselGameServerClient> {
 public:
  using Module::Module;

  void UnassignTicket(Text ticketId, List<Text> userIds, Callback<OkResponse> callback = {},
                      Callback<ErrorResponse> errorCallback = {});
  void DestroyTickets(List<Text> ticketIds, Callback<OkResponse> callback = {},
                      Callback<ErrorResponse> errorCallback = {});
  void GetPlayerGameplayData(Text userId, Callback<GameServerGetPlayerGameplayDataResponse> callback,
                             Callback<ErrorResponse> errorCallback = {});
  void GetTitleData(Callback<GameServerGetTitleDataResponse> callback, Callback<ErrorResponse> errorCallback = {});
  void UnassignRoomMatch(Text roomId, Callback<GameServerUnassignRoomMatchResponse> callback = {},
                         Callback<ErrorResponse> errorCallback = {});
};

class TesselGameServerClient : public Tracked {
 public:
  TesselGameServerClient(TesselGameServerClientSettings settings, std::unique_ptr<NetworkClient> client)
      : Settings(std::move(settings)), Client(std::move(client)) {}
  // A copy's parts would still refer to the first client, so there are no copies.
  TesselGameServerClient(const TesselGameServerClient&) = delete;

  double RequestTimeout = 10;  // seconds
  const TesselGameServerClientSettings Settings;
  // Must stay above the parts: `Auth` and `Data` subscribe to it in their constructors, which run
  // in the order of declaration. It also outlives them, as members are destroyed in reverse.
  const std::unique_ptr<NetworkClient> Client;
  gameserver::Authentication Auth{*this};
  gameserver::Data Data{*this};
  gameserver::Methods Methods{*this};

  void Start(const Text& endpoint) { Client->Connect(endpoint); }
  void Start(const Text& ip, uint16_t port) { Client->Connect(ip, port); }
  void Update() { Client->Update(); }

  // `RequestTimeout` is read for each request, so a changed value counts from the next one on.
  // Unlike the players' client, it returns nothing: the outcome is known only through the
  // callbacks.
  template <class TRequest>
  void Request(TRequest request, Callback<typename TRequest::Reply> callback, Callback<ErrorResponse> errorCallback) {
    Client->Queries->Request(std::move(request), std::move(callback), std::move(errorCallback), RequestTimeout);
  }
};

}  // namespace gameserver
}  // namespace game::tessel
