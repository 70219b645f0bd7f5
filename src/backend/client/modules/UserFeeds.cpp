/*
 * Subscribes to users' feeds, fetches them, publishes on them and passes on what arrives. Pushed
 * and fetched feeds both go through Deliver, which calls the handler once for each message; pushed
 * ones reach Handlers, fetched ones Handlers or the caller's own. The calls for a single user wrap
 * the id in a list and use those for several.
 */
#include "backend/client/modules/UserFeeds.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

void Deliver(const UserFeed& feed, UserFeeds::Handler& handler) {
  FeedPublication publication{.targetId = feed.userId, .targetSession = feed.session};
  // No list at all is news of the user's session, not of a message: the handler hears it once,
  // with empty bytes and no publisher. A list that is present but empty calls nobody.
  if (feed.messages.IsAbsent()) return handler.TransportReceive(publication, Bytes());
  for (const Shared<PublisherMessage>& message : feed.messages) {
    // One publication serves all messages of the feed; just the publisher changes from one to the
    // next.
    publication.publisherId = message->publisherId;
    handler.TransportReceive(publication, message->message);
  }
}

}  // namespace

UserFeeds::UserFeeds(TesselClient& manager) : Module(manager) {
  manager.Client->Messages.AddListener<UserFeed>(this, &UserFeeds::OnUserFeedMessage);
}

void UserFeeds::OnUserFeedMessage(int, const UserFeed& feed) { Deliver(feed, Handlers); }

void UserFeeds::SubscribeToUserFeeds(List<Text> publisherIds, OkCallback callback, ErrorCallback errorCallback) {
  Manager.Request(SubsribeToUserFeedsRequest{.publisherIds = std::move(publisherIds)}, callback, errorCallback);
}

void UserFeeds::SubscribeToUserFeed(Text publisherId, OkCallback callback, ErrorCallback errorCallback) {
  SubscribeToUserFeeds({publisherId}, callback, errorCallback);
}

void UserFeeds::UnsubscribeFromUserFeeds(List<Text> publisherIds, OkCallback callback, ErrorCallback errorCallback) {
  Manager.Request(UnsubsribeFromUserFeedsRequest{.publisherIds = std::move(publisherIds)}, callback, errorCallback);
}

void UserFeeds::UnsubscribeFromUserFeed(Text publisherId, OkCallback callback, ErrorCallback errorCallback) {
  UnsubscribeFromUserFeeds({publisherId}, callback, errorCallback);
}

void UserFeeds::FetchUserFeeds(List<Text> publisherIds, int startIndex, int stopIndex, Ref<Handler> handler,
                               ErrorCallback errorCallback) {
  if (!handler.WasSet()) handler = &Handlers;
  Manager.Request(
      FetchUserFeedRequest{.startIndex = startIndex, .stopIndex = stopIndex, .publisherIds = std::move(publisherIds)},
      {this,
       [=](const FetchUserFeedResponse& response) {
         // The handler is tested anew before each feed, since listeners have run in between.
         for (const Shared<UserFeed>& feed : response.result)
           if (handler) Deliver(*feed, *handler);
       }},
      errorCallback);
}

void UserFeeds::Push(Text targetUserId, List<Bytes> messages, OkCallback callback, ErrorCallback errorCallback) {
  Manager.Request(PushToUserFeedRequest{.targetUserId = std::move(targetUserId), .messages = std::move(messages)},
                  callback, errorCallback);
}

}  // namespace game::tessel
