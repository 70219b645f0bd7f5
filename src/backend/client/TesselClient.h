#pragma once

#include "backend/client/Module.h"
#include "backend/client/messaging/ReplyCallback.h"
#include "backend/protocol/InternalMessages.h"
#include "foundation/core/Owned.h"

namespace game::tessel {

class Authentication;
class CloudSave;
class Leaderboards;
class Matchmaker;
class NetworkClient;
class Payments;
class ShortenString;
class UserAccounts;
class UserData;
class UserDirectMessages;
class UserEvents;
class UserFeeds;
class UserFriends;
class UserGroups;
class UserInventory;
class UserRooms;
class UserSessions;

// The game's session with the backend. Each part has a header of its own.
//   TesselClient client(std::make_unique<TcpTransportClient>(1'048'000));
//   client.Start("backend.example.org:7000");   and `Update` in each frame
class TesselClient : public Tracked {
 public:
  explicit TesselClient(std::unique_ptr<NetworkClient> client);
  TesselClient(const TesselClient&) = delete;
  ~TesselClient() override;

  double RequestTimeout = 15;  // seconds
  Owned<NetworkClient> Client;

  // In the order in which they hear of what happens.
  Owned<Authentication> Auth;
  Owned<tessel::Payments> Payments;
  Owned<UserSessions> Sessions;
  Owned<UserAccounts> Accounts;
  Owned<UserData> Data;
  Owned<UserInventory> Inventory;
  Owned<UserEvents> Events;
  Owned<UserFriends> Friends;
  Owned<UserFeeds> Feed;
  Owned<tessel::CloudSave> CloudSave;
  Owned<UserDirectMessages> DirectMessages;
  Owned<UserGroups> Groups;
  Owned<UserRooms> Rooms;
  Owned<tessel::Matchmaker> Matchmaker;
  Owned<tessel::ShortenString> ShortenString;
  Owned<tessel::Leaderboards> Leaderboards;

  void Start(const Text& endpoint);
  void Start(const Text& ip, uint16_t port);
  void Update();

  template <class TRequest>
  bool Request(TRequest request, const ReplyCallback<typename TRequest::Reply>& callback,
               const Callback<ErrorResponse>& errorCallback) {
    return Ask(QueryClasses::Of<TRequest>(), request, callback, errorCallback);
  }
  // For what the game must know and nobody else asks for: while the answer is lost or "not now", it asks again.
  Callback<ErrorResponse> AgainIfInVain(const Callback<>& request);

 private:
  struct Retry {
    double time = 0;
    Callback<> request;
  };

  bool Ask(QueryClasses classes, tessel::Request& request, const AnyReplyCallback& callback,
           const Callback<ErrorResponse>& errorCallback);

  std::vector<Retry> m_Retries;  // until the log-out: the next log-in asks for all
};

}  // namespace game::tessel
