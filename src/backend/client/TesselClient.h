#pragma once

#include "backend/client/Module.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/messaging/NetworkQueries.h"

namespace game::tessel {

class Authentication;
class CloudSave;
class Leaderboards;
class Matchmaker;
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
  const std::unique_ptr<NetworkClient> Client;

  // In the order in which they hear of what happens.
  const std::unique_ptr<Authentication> Auth;
  const std::unique_ptr<UserSessions> Sessions;
  const std::unique_ptr<UserAccounts> Accounts;
  const std::unique_ptr<UserData> Data;
  const std::unique_ptr<UserInventory> Inventory;
  const std::unique_ptr<UserEvents> Events;
  const std::unique_ptr<UserFriends> Friends;
  const std::unique_ptr<UserFeeds> Feed;
  const std::unique_ptr<tessel::CloudSave> CloudSave;
  const std::unique_ptr<UserDirectMessages> DirectMessages;
  const std::unique_ptr<UserGroups> Groups;
  const std::unique_ptr<UserRooms> Rooms;
  const std::unique_ptr<tessel::Matchmaker> Matchmaker;
  const std::unique_ptr<tessel::ShortenString> ShortenString;
  const std::unique_ptr<tessel::Leaderboards> Leaderboards;

  void Start(const Text& endpoint) { Client->Connect(endpoint); }
  void Start(const Text& ip, uint16_t port) { Client->Connect(ip, port); }
  void Update() { Client->Update(); }

  template <class TRequest>
  bool Request(TRequest request, Callback<typename TRequest::Reply> callback, Callback<ErrorResponse> errorCallback) {
    return Client->Queries->Request(std::move(request), std::move(callback), std::move(errorCallback), RequestTimeout);
  }
};

}  // namespace game::tessel
