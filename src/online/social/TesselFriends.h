#pragma once

#include "backend/client/modules/DirectMessageInfo.h"
#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "foundation/core/ModuleBase.h"
#include "online/social/FriendState.h"

namespace game {

class TesselManager;
struct PlayerProfileModel;

namespace tessel {
class TesselClient;
enum class GameState;
struct AddFriendResponse;
struct ErrorResponse;
struct FeedPublication;
struct FriendRemovedMessage;
struct FriendRequestMessage;
struct FriendResponseMessage;
}  // namespace tessel

// The player's friends, what they are doing, and what they learn of him. All of it outlasts a lost connection.
// The messages are in backend/protocol/Payloads.h, the status in Statuses.h.
class TesselFriends : public ModuleBase<TesselManager> {
  using Info = tessel::DirectMessageInfo;
  using ProfileList = List<Shared<PlayerProfileModel>>;

 public:
  TesselFriends();
  ~TesselFriends() override;

  const Shared<tessel::PlayerStatusMessage> MyStatus;
  Map<Text, Shared<PlayerProfileModel>> Profiles;  // by user id
  Map<Text, Shared<FriendState>> States;
  Map<Info, Shared<tessel::FriendRequestMessage>> Requests;  // not yet answered; one for each sender
  Map<Info, Shared<tessel::FriendResponseMessage>> Responses;

  Event<ProfileList> OnAdded, OnUpdated, OnRemoved;  // the list may be empty
  Event<Shared<FriendState>> OnFriendSessionStateChanged, OnFriendLastSessionUtcChanged, OnFriendStatusChanged;
  Event<Info, tessel::FriendRequestMessage> OnFriendRequestMessage;

  Text GetDisplayName(const Text& userId) const;  // absent for who is no friend
  void Update(const ProfileList& friends);        // all of them, as the backend knows them
  void FetchProfiles();                           // their names and trophies may have changed since the log-in

  // The first of two who asks is told that it requires confirmation.
  void AddFriend(const Text& friendId, const Callback<tessel::AddFriendResponse>& resultCallback = {},
                 const Callback<tessel::ErrorResponse>& errorCallback = {});
  void RemoveFriend(const Text& friendId, const Callback<>& resultCallback = {});

  // They only tell the other one.
  void SendFriendRequestMessage(const Text& targetUser, const tessel::FriendRequestMessage& msg,
                                const Callback<>& callback = {});
  void SendFriendResponseMessage(const Text& targetUser, const tessel::FriendResponseMessage& msg,
                                 const Callback<>& callback = {});
  void SendFriendRemovedMessage(const Text& targetUser, const tessel::FriendRemovedMessage& msg);
  void ForgetRequestsOf(const Text& userId);

  void PublishMyStatus();        // if it has changed
  void UpdateStatusGameState();  // and publishes
  void UpdateMyGroupStatus();    // doesn't

  void Destroy() override;

 protected:
  void OnInitialize() override;

 private:
  tessel::TesselClient& Client() const;
  Callback<tessel::ErrorResponse> ErrorPopup();
  void OnLoggedIn();
  void FetchInbox();
  void OnLoggedOut();
  void OnActiveSceneChanged(const Text&, const Text&) { UpdateStatusGameState(); }
  tessel::GameState PresentGameState() const;

  Set<Text> Learn(const ProfileList& friends);  // their ids
  void AddLocal(const ProfileList& profiles);
  void UpdateLocal(const ProfileList& profiles);
  void RemoveLocal(const List<Text>& userIds);

  void Sub(const List<Text>& userIds);
  void Unsub(const List<Text>& userIds);
  void SubscribeTo(const List<Text>& userIds);
  void MarkSubscribed(const List<Text>& userIds, bool isSubscribed);
  void FetchStates(const List<Text>& userIds);
  void UpdateLocalSession(const Text& userId, tessel::SessionState session);
  void UpdateLocalLastSession(const Text& userId, int64_t utc);
  void OnSessionMessageReceived(const tessel::FeedPublication& publication);
  void OnPlayerStatusMessageReceived(const tessel::FeedPublication& publication,
                                     const tessel::PlayerStatusMessage& msg);

  void OnFriendRequestMessageReceived(const Info& info, const tessel::FriendRequestMessage& msg);
  void OnFriendResponseMessageReceived(const Info& info, const tessel::FriendResponseMessage& msg);
  void OnFriendRemovedMessageReceived(const Info& info, const tessel::FriendRemovedMessage&);
  void WelcomeIfConfirmed(const Text& userId);
  void Welcome(const Shared<PlayerProfileModel>& profile);

  Set<Text> m_Asked;  // to be friends, in this run, and still to answer
};

}  // namespace game
