/*
 * Carries players' posts and presence to their friends over one topic per feed owner. Following
 * puts the owner's topic into the session, posting publishes under it, and the newest post also
 * stays in the owner's record for those who fetch it later. Arrivals and departures go out on the
 * same topic as a feed without posts. Following and fetching both pass the asked ids through
 * WhomHeMaySee, so they reach no further than the player himself and his friends.
 */
#include "backend/protocol/Feeds.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/social/Friends.h"
#include "backend/local/social/Payloads.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

// Absent `posts` leave `messages` unset, as in news of presence alone, while an empty list gives
// an empty `messages`, as when a fetched feed has no post.
UserFeed FeedOf(const LocalBackend& backend, const Text& ownerId, const List<Bytes>& posts = {}) {
  UserFeed feed{.userId = ownerId,
                .session = backend.sessions.IsLoggedIn(ownerId) ? SessionState::LoggedIn : SessionState::LoggedOut};
  if (!posts.IsAbsent()) feed.messages = Fresh;
  for (const Bytes& post : posts)
    feed.messages.Add(Shared<PublisherMessage>::Make(PublisherMessage{.publisherId = ownerId, .message = post}));
  return feed;
}

Answer<SubsribeToUserFeedsRequest> Follow(LocalBackend& backend, LocalSession& session,
                                          const SubsribeToUserFeedsRequest& request) {
  if (request.publisherIds.Count() > limits::kPlayersAtOnce) return TooLarge();
  std::vector<const LocalUser*> owners = WhomHeMaySee(backend.users, session.userId, request.publisherIds);
  // Refused only when nobody at all is left. Of three ids with one friend among them, that one is
  // followed, the other two are passed over, and the answer is OK.
  if (owners.empty() && !request.publisherIds.IsEmpty())
    return ToResponse(ErrorCode::ReadAccessForbidden, "Only friends follow a feed.");
  for (const LocalUser* owner : owners) session.topics.insert(FeedTopic(owner->Id()));
  return OkResponse();
}

Answer<UnsubsribeFromUserFeedsRequest> Unfollow(LocalBackend&, LocalSession& session,
                                                const UnsubsribeFromUserFeedsRequest& request) {
  for (const Text& id : request.publisherIds) session.topics.erase(FeedTopic(id));
  return OkResponse();
}

Answer<PushToUserFeedRequest> Post(LocalBackend& backend, LocalUser& user, const PushToUserFeedRequest& request) {
  if (!request.targetUserId.IsEmpty() && request.targetUserId != user.Id())
    return ToResponse(ErrorCode::WriteAccessForbidden, "It is somebody else's feed.");
  if (!AreSmall(request.messages)) return TooLarge();
  if (request.messages.IsEmpty()) return OkResponse();
  if (!backend.sessions.MayForward(user.Id(), FeedTopic(user.Id()), request.messages.Count())) return TooFast();
  // Followers get the whole batch, but a later Fetch finds only its last post: of three posts the
  // third is kept.
  user.lastPost = request.messages.Last();
  backend.sessions.Publish(FeedTopic(user.Id()), FeedOf(backend, user.Id(), request.messages));
  return OkResponse();
}

Answer<FetchUserFeedRequest> Fetch(LocalBackend& backend, LocalSession& session, const FetchUserFeedRequest& request) {
  if (request.publisherIds.Count() > limits::kPlayersAtOnce) return TooLarge();
  FetchUserFeedResponse response{.result = Fresh};
  for (const LocalUser* owner : WhomHeMaySee(backend.users, session.userId, request.publisherIds)) {
    auto posts = List<Bytes>::Empty();
    // The kept post counts as index 0 of a list of one, so a request whose range leaves out 0 gets
    // the feed with no posts.
    if (!owner->lastPost.IsEmpty() && IsInRange(request, 0, 1)) posts.Add(owner->lastPost);
    response.result.Add(Shared<UserFeed>::Make(FeedOf(backend, owner->Id(), posts)));
  }
  return response;
}

}  // namespace

void AnswerFeeds(LocalBackend& backend) {
  backend.On(&Follow);
  backend.On(&Unfollow);
  backend.On(&Post);
  backend.On(&Fetch);
  // FeedOf reads the session state when the event is raised, so one function serves both arrival
  // and departure.
  auto tell = [&backend](const Text& userId) { backend.sessions.Publish(FeedTopic(userId), FeedOf(backend, userId)); };
  backend.sessions.OnArrived.Add(&backend, tell);
  backend.sessions.OnGone.Add(&backend, tell);
}

}  // namespace game::tessel
