/*
 * Keeps friendships in the records of both players and answers who of them is there. A friendship
 * needs an Add from either side: the first leaves a wish in the asker's own record, the second
 * finds that wish and enters both players in each other's lists. Removing works on both records as
 * well and takes away the feed topics once the change is committed. Questions about sessions go
 * through WhomHeMaySee, which the feeds use too.
 */
#include "backend/local/social/Friends.h"

#include "backend/local/LocalBackend.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Friends.h"

namespace game::tessel {
namespace {

constexpr int kMostWishes = 100;  // the oldest is forgotten

// As the game counts: with just as many as are allowed it still asks for one more.
bool IsFull(const Rules& rules, const LocalUser& user) {
  // With maxFriends at 50, a player with 50 friends still has room and one with 51 has none. A
  // maxFriends of 0 or less sets no limit of its own, so that only kPlayersAtOnce counts.
  int friends = user.data->friends.Count();
  return friends >= limits::kPlayersAtOnce || (rules.other.maxFriends > 0 && friends > rules.other.maxFriends);
}

// `friendRequests` holds whom a player has asked, so that no stranger can fill it.
void NoteWish(LocalUser& user, const Text& friendId) {
  // Removing before adding moves a repeated wish to the end, so the list has no duplicates and
  // index 0 is the oldest.
  List<Text>& wishes = user.data->friendRequests;
  wishes.Remove(friendId);
  wishes.Add(friendId);
  if (wishes.Count() > kMostWishes) wishes.RemoveAt(0);
}

Answer<AddFriendRequest> Add(LocalBackend& backend, LocalUser& user, const AddFriendRequest& request) {
  LocalUser* other = backend.users.Find(request.friendId);
  if (!other || other == &user) return NoSuchPlayer();
  if (user.data->friends.Contains(other->Id())) return AddFriendResponse{.friendsProfile = other->Profile()};
  // Both sides are checked before a wish is taken or noted, so a refusal leaves both records as
  // they were.
  if (IsFull(backend.rules, user) || IsFull(backend.rules, *other))
    return ToResponse(ErrorCode::Forbidden, "There is no room for another friend.");
  // Remove both asks for the other's wish and uses it up. If A adds B first, A's record notes B
  // and A is told to wait. When B then adds A, B is found in A's wishes, and both become friends.
  if (!other->data->friendRequests.Remove(user.Id())) {
    NoteWish(user, other->Id());
    return AddFriendResponse{.requiresConfirmation = true};
  }
  user.data->friends.Add(other->Id());
  other->data->friends.Add(user.Id());
  return AddFriendResponse{.friendsProfile = other->Profile()};
}

// Takes the pending wish away too. As Remove calls this for both players, it also withdraws a
// request or turns one down, and works where they were no friends yet.
void Forget(LocalBackend& backend, LocalUser& user, const Text& otherId) {
  user.data->friends.Remove(otherId);
  user.data->friendRequests.Remove(otherId);
  // Held back until the commit, so a transaction that fails leaves the topic in place. The ids are
  // copied because the lambda runs after this call has returned.
  backend.AfterCommit([&backend, id = user.Id(), otherId] { backend.sessions.DropTopic(id, FeedTopic(otherId)); });
}

Answer<RemoveFriendRequest> Remove(LocalBackend& backend, LocalUser& user, const RemoveFriendRequest& request) {
  LocalUser* other = backend.users.Find(request.friendId);
  if (!other) return NoSuchPlayer();
  Forget(backend, user, other->Id());
  Forget(backend, *other, user.Id());
  return OkResponse();
}

Answer<GetFriendsRequest> GetFriends(LocalBackend& backend, LocalUser& user, const GetFriendsRequest&) {
  return GetFriendsResponse{.friends = FriendsOf(backend.users, user)};
}

// ---- Who is there: strangers are passed over

Answer<GetUserSessionsRequest> GetSessions(LocalBackend& backend, LocalSession& session,
                                           const GetUserSessionsRequest& request) {
  if (request.userIds.Count() > limits::kPlayersAtOnce) return TooLarge();
  // The two lists run in parallel: entry i of one belongs to entry i of the other. They can be
  // shorter than the question, so a reader must go by the returned ids.
  GetUserSessionsResponse response{.userIds = Fresh, .userSessions = Fresh};
  for (const LocalUser* other : WhomHeMaySee(backend.users, session.userId, request.userIds)) {
    response.userIds.Add(other->Id());
    response.userSessions.Add(backend.sessions.IsLoggedIn(other->Id()) ? SessionState::LoggedIn
                                                                       : SessionState::LoggedOut);
  }
  return response;
}

Answer<GetLastUserSessionsRequest> GetLastSessions(LocalBackend& backend, LocalSession& session,
                                                   const GetLastUserSessionsRequest& request) {
  if (request.userIds.Count() > limits::kPlayersAtOnce) return TooLarge();
  GetLastUserSessionsResponse response{.userIds = Fresh, .lastActiveTimestamps = Fresh};
  for (const LocalUser* other : WhomHeMaySee(backend.users, session.userId, request.userIds)) {
    response.userIds.Add(other->Id());
    response.lastActiveTimestamps.Add(other->lastActiveUtc);
  }
  return response;
}

}  // namespace

// Keeps the order of the friends list, but an id without a user is skipped, so the result can be
// shorter than that list.
List<Shared<PlayerProfileModel>> FriendsOf(LocalUsers& users, const LocalUser& user) {
  auto profiles = List<Shared<PlayerProfileModel>>::Empty();
  for (const Text& id : user.data->friends)
    if (const LocalUser* other = users.Look(id)) profiles.Add(other->Profile());
  return profiles;
}

// `userId` must name an existing user, as his record is read without a check. He may always ask
// about himself. The result follows the order of `ids`, and an id given twice comes back twice.
std::vector<const LocalUser*> WhomHeMaySee(LocalUsers& users, const Text& userId, const List<Text>& ids) {
  const LocalUser& user = *users.Look(userId);
  std::vector<const LocalUser*> seen;
  for (const Text& id : ids) {
    if (id != userId && !user.data->friends.Contains(id)) continue;  // nobody's record is read for a stranger
    if (const LocalUser* other = users.Look(id)) seen.push_back(other);
  }
  return seen;
}

void AnswerFriends(LocalBackend& backend) {
  backend.On(&Add);
  backend.On(&Remove);
  backend.On(&GetFriends);
  backend.On(&GetSessions);
  backend.On(&GetLastSessions);
}

}  // namespace game::tessel
