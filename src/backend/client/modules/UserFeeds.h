#pragma once

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/MessageHandler.h"
#include "backend/client/messaging/MessageSerializer.h"
#include "backend/protocol/Feeds.h"
#include "backend/protocol/SessionState.h"

namespace game::tessel {

struct FeedPublication {
  Text targetId;  // whose feed it is on
  SessionState targetSession = SessionState::LoggedOut;
  Text publisherId;
};

// What users publish to all who subscribed to them.
//   client.Feed->Handlers.AddListener<PlayerStatusMessage>(this, &Friends::OnStatus);
//   client.Feed->PushToUserFeed({}, status);    on the player's own
class UserFeeds : public Module<TesselClient> {
  using ErrorCallback = Callback<ErrorResponse>;
  using OkCallback = Callback<OkResponse>;

 public:
  using Handler = MessageHandler<FeedPublication>;

  explicit UserFeeds(TesselClient& manager);

  Handler Handlers;  // an empty message tells that a user came or went

  void SubscribeToUserFeeds(List<Text> publisherIds, OkCallback callback = {}, ErrorCallback errorCallback = {});
  void SubscribeToUserFeed(Text publisherId, OkCallback callback = {}, ErrorCallback errorCallback = {});
  void UnsubscribeFromUserFeeds(List<Text> publisherIds, OkCallback callback = {}, ErrorCallback errorCallback = {});
  void UnsubscribeFromUserFeed(Text publisherId, OkCallback callback = {}, ErrorCallback errorCallback = {});

  // The stored ones come as if they were published now.
  void FetchUserFeeds(List<Text> publisherIds, int startIndex = 0, int stopIndex = -1, Ref<Handler> handler = {},
                      ErrorCallback errorCallback = {});
  template <std::derived_from<Message> T>
  void PushToUserFeed(Text targetUserId, const T& message, OkCallback callback = {}, ErrorCallback errorCallback = {}) {
    Push(std::move(targetUserId), {MessageSerializer::SerializeWithIdPrefix(message)}, callback, errorCallback);
  }
  template <std::derived_from<Message> T>
  void PushToUserFeed(Text targetUserId, const List<T>& messages, OkCallback callback = {},
                      ErrorCallback errorCallback = {}) {
    Push(std::move(targetUserId), MessageSerializer::SerializeAllWithIdPrefix(messages), callback, errorCallback);
  }

 private:
  void Push(Text targetUserId, List<Bytes> messages, OkCallback callback, ErrorCallback errorCallback);
  void OnUserFeedMessage(int, const UserFeed& feed);
};

}  // namespace game::tessel
