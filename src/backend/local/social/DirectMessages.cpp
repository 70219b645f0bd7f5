/*
 * Answers the requests to send direct messages and to list, fetch, trim and remove stored ones.
 * Send checks a request as a whole, stores each message twice, in the receiver's inbox and in the
 * sender's outbox, and pushes it if the receiver may hear it now. The other handlers work on one
 * box of the asking player, which they load through Read. Both boxes share the mail table, and the
 * limits are applied whenever a letter is added.
 */
#include "backend/protocol/DirectMessages.h"

#include "backend/client/utility/FastReader.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/local/social/Payloads.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

constexpr int kMostInBox = 100, kMostOfPartner = 3;

// Stored as 0 and 1 in the box column, so another order would swap the boxes of all rows that
// exist.
enum Box { Inbox, Outbox };

// ---- What the backend itself must know of what players tell each other

// None for a message of another kind, or a broken one.
template <class T>
std::optional<T> ReadAs(const Bytes& message) try {
  FastReader reader({message.begin(), message.end()});
  reader.ReadInt64();  // its number
  if (MessageSerializer::ReadIdPrefix(reader) != TypeIdProvider::GetId<T>()) return {};
  return MessageSerializer::Deserialize<T>(reader);
} catch (const Fault&) { return {}; }

// Whoever asks for a place and hears yes is invited, too.
void Overhear(LocalGroups& groups, const Text& from, const Text& to, const Bytes& message) {
  if (ReadAs<RoomAskSwapSpotsMessage>(message)) groups.OnSwapAsked(from, to);
  if (auto invite = ReadAs<TeamInviteMessage>(message)) groups.OnInvited(invite->teamCode, from, to);
  if (auto invite = ReadAs<RoomInviteMessage>(message)) groups.OnInvited(invite->roomId, from, to);
  if (auto answer = ReadAs<TeamJoinResponse>(message)) groups.OnInvited(answer->teamCode, from, to);
  if (auto answer = ReadAs<RoomJoinResponse>(message)) groups.OnInvited(answer->roomCode, from, to);
}

// A game would read them all, and the backend only the first.
bool HoldsSeveral(const Bytes& message) try {
  FastReader reader({message.begin(), message.end()});
  reader.ReadInt64();
  MessageSerializer::ReadIdPrefix(reader);
  MessageSerializer::ReadBody(reader);
  // After one number, type and body the stream must be at its end; anything left is a further
  // message.
  return !reader.EndOfStream();
} catch (const Fault&) { return false; }

// Friend requests and their answers carry a picture's address, which has to be one that the sender
// may show.
bool IsHonest(const LocalUser& sender, const Bytes& message) {
  auto request = ReadAs<FriendRequestMessage>(message);
  auto answer = ReadAs<FriendResponseMessage>(message);
  return !HoldsSeveral(message) && (!request || sender.MayShow(request->avatarUrl)) &&
         (!answer || sender.MayShow(answer->avatarUrl));
}

// ---- Boxes

struct Letter {
  // The number of the row in mail, which gives the order and serves to delete it. It isn't the
  // number that the message's own bytes begin with.
  int64_t number;
  Bytes message;
};

// Whoever waits for the owner's friendship keeps his place the longest, and above all who has played here: or one with
// many accounts could push him out.
void MakeRoom(LocalBackend& backend, const Text& ownerId, int box) {
  // Usually 1, as Keep calls this after each insert: 101 letters less 100.
  int64_t tooMany =
      backend.store.Number("SELECT count(*) FROM mail WHERE owner = ? AND box = ?", {ownerId, box}) - kMostInBox;
  std::deque<int64_t> leaving, waiting, players;  // numbers, the oldest first; players wait, too
  if (tooMany <= 0) return;
  // Stops as soon as enough letters are found that nobody's friendship hangs on. Those of a
  // partner who no longer exists are among them.
  for (auto rows = backend.store.Query("SELECT number, partner FROM mail WHERE owner = ? AND box = ? ORDER BY number",
                                       {ownerId, box});
       std::ssize(leaving) < tooMany && rows.Next();) {
    const LocalUser* partner = backend.users.Look(rows.TextAt(1));
    // The partner has asked the owner for friendship, and the request is still open.
    const bool isWaiting = partner && partner->data->friendRequests.Contains(ownerId);
    (!isWaiting ? leaving : partner->HasPlayed() ? players : waiting).push_back(rows.IntAt(0));
  }
  // Players go to the end, so they leave last. If 2 must go and only 1 letter was free to leave,
  // the oldest from somebody who waits but hasn't played follows. The queue can't run dry: by then
  // every row of the box is in one of the lists, and there are more rows than must go.
  waiting.insert(waiting.end(), players.begin(), players.end());
  for (; std::ssize(leaving) < tooMany; waiting.pop_front()) leaving.push_back(waiting.front());
  for (int64_t number : leaving) backend.store.Run("DELETE FROM mail WHERE number = ?", {number});
}

void Keep(LocalBackend& backend, const Text& ownerId, int box, const Text& partnerId, const Bytes& message) {
  Database& store = backend.store;
  store.Run("INSERT INTO mail (owner, box, partner, message) VALUES (?, ?, ?, ?)", {ownerId, box, partnerId, message});
  // Skips the newest three of this partner and deletes the rest; a limit of -1 means none. With 4,
  // 7 and 9 stored, a new 12 pushes out 4. Of five messages in one request the last three stay.
  store.Run(
      "DELETE FROM mail WHERE number IN (SELECT number FROM mail WHERE owner = ? AND box = ? AND partner = ? "
      "ORDER BY number DESC LIMIT -1 OFFSET ?)",
      {ownerId, box, partnerId, kMostOfPartner});
  // Comes last, as the step above may already have made the room.
  MakeRoom(backend, ownerId, box);
}

// By partner, the oldest first. Without a list of partners: of all.
Map<Text, List<Letter>> Read(Database& store, const Text& ownerId, int box, const List<Text>& partnerIds = {}) {
  // All is copied out before the query closes, so Trim and Remove can delete rows while they walk
  // through the result.
  Map<Text, List<Letter>> letters;
  auto rows = store.Query("SELECT partner, number, message FROM mail WHERE owner = ? AND box = ? ORDER BY number",
                          {ownerId, box});
  while (rows.Next())
    if (Text partnerId = rows.TextAt(0); partnerIds.IsAbsent() || partnerIds.Contains(partnerId))
      letters.GetOrAdd(partnerId).Add({rows.IntAt(1), rows.BytesAt(2)});
  return letters;
}

int Discard(Database& store, const Letter& letter) {
  return store.Run("DELETE FROM mail WHERE number = ?", {letter.number});
}

// The first player must exist, as his record is read without a check. His own list of friends
// decides, not the other's.
bool AreClose(LocalBackend& backend, const Text& one, const Text& other) {
  return backend.users.Look(one)->data->friends.Contains(other) || backend.groups->AreTogether(one, other);
}

// Whether he hears it now. Strangers share a small part of what he is pushed, or they would keep his friends away.
bool IsHeard(LocalBackend& backend, const Text& from, const Text& to, int count) {
  if (backend.sessions.IsFlooded(to)) return false;
  // The fixed word stands in for the sender, so all strangers together share one pace for each
  // receiver: after 15 messages from one, 10 from another within five seconds aren't heard. Asking
  // already counts them, so ask once for a request.
  return AreClose(backend, to, from) || backend.sessions.MayForward("strangers", to, count);
}

Answer<SendDirectMessageRequest> Send(LocalBackend& backend, LocalSession& session,
                                      const SendDirectMessageRequest& request) {
  const Text &from = session.userId, &to = request.targetUser;
  if (!backend.users.Look(to)) return NoSuchPlayer();
  if (!AreSmall(request.messages)) return TooLarge();
  if (request.messages.IsEmpty()) return OkResponse();
  const LocalUser& sender = *backend.users.Look(from);
  // Checked before anything is stored or counted, so one bad message turns away the whole request.
  if (!std::ranges::all_of(request.messages, [&](const Bytes& message) { return IsHonest(sender, message); }))
    return ToResponse(ErrorCode::BadRequest, "No game writes such a letter.");
  // With DoNotStoreIfOnline a letter is kept only for a receiver who is away. Any option besides
  // these two never stores.
  bool isKept = request.options == DirectMessageOptions::None ||
                (request.options == DirectMessageOptions::DoNotStoreIfOnline && !backend.sessions.IsLoggedIn(to));
  if (isKept && !backend.HasRoomFor(session.connection)) return NoRoom();
  // Counts the messages even if a later check refuses them. More than 20 in one request never
  // pass.
  if (!backend.sessions.MayForward(from, to, request.messages.Count())) return TooFast();
  bool isHeard = IsHeard(backend, from, to, request.messages.Count());
  if (!isHeard && !isKept) return TooFast();  // else his next log-in brings it
  if (isKept)
    for (const Bytes& message : request.messages) {
      Keep(backend, to, Inbox, from, message);
      Keep(backend, from, Outbox, to, message);
    }
  // Also for letters that are only stored, because the receiver can still act on an invitation
  // when he fetches it later.
  for (const Bytes& message : request.messages) Overhear(*backend.groups, from, to, message);
  // Does nothing for a receiver who isn't logged in; he has the stored letter.
  if (isHeard) backend.sessions.Push(to, DirectMessage{.senderId = from, .messages = request.messages});
  return OkResponse();
}

// The box is part of the type, so that one function can be registered for either box without the
// request naming it.
template <class TRequest, Box box>
Answer<TRequest> ListPartners(LocalBackend& backend, LocalSession& session, const TRequest&) {
  PartnerListResponse response{.partnerIds = Fresh};
  for (auto& [partnerId, letters] : Read(backend.store, session.userId, box)) response.partnerIds.Add(partnerId);
  return response;
}

template <class TRequest, Box box>
Answer<TRequest> Fetch(LocalBackend& backend, LocalSession& session, const TRequest& request) {
  FetchMessagesResponse response{.result = Fresh};
  for (auto& [partnerId, letters] : Read(backend.store, session.userId, box, request.partnerIds)) {
    DirectMessageCollection wanted{.partnerId = partnerId, .messages = Fresh};
    // The range applies to each partner by himself, and index 0 is his oldest letter.
    for (int i = 0; i < letters.Count(); ++i)
      if (IsInRange(request, i, letters.Count())) wanted.messages.Add(letters[i].message);
    response.result.Add(Shared<DirectMessageCollection>::Make(std::move(wanted)));
  }
  return response;
}

template <class TRequest, Box box>
Answer<TRequest> Trim(LocalBackend& backend, LocalSession& session, const TRequest& request) {
  // The reverse of Fetch: what the range covers stays, the rest goes. Only the asking player's
  // copy is deleted, and the partner keeps the one in his own box.
  for (auto& [partnerId, letters] : Read(backend.store, session.userId, box, request.partnerIds))
    for (int i = 0; i < letters.Count(); ++i)
      if (!IsInRange(request, i, letters.Count())) Discard(backend.store, letters[i]);
  return OkResponse();
}

template <class TRequest, Box box>
Answer<TRequest> Remove(LocalBackend& backend, LocalSession& session, const TRequest& request) {
  RemoveDirectMessageResponse response;
  // A letter goes if it begins with the whole prefix: 1 2 matches 1 2 9, but neither 1 3 nor a
  // lone 1. An empty prefix matches all letters of this partner.
  for (auto& [partnerId, letters] : Read(backend.store, session.userId, box, {request.partnerId}))
    for (const Letter& letter : letters)
      if (std::ranges::mismatch(request.prefix, letter.message).in1 == request.prefix.end())
        response.removedCount += Discard(backend.store, letter);
  return response;
}

}  // namespace

// The request type and the box must agree in each line: the compiler would accept a wrong pair,
// which would then work on the other box.
void AnswerDirectMessages(LocalBackend& backend) {
  backend.On(&Send);
  backend.On(&ListPartners<FetchInboxPartnersRequest, Inbox>);
  backend.On(&ListPartners<FetchOutboxPartnersRequest, Outbox>);
  backend.On(&Fetch<FetchInboxRequest, Inbox>);
  backend.On(&Fetch<FetchOutboxRequest, Outbox>);
  backend.On(&Trim<TrimInboxRequest, Inbox>);
  backend.On(&Trim<TrimOutboxRequest, Outbox>);
  backend.On(&Remove<RemoveInboxMessageRequest, Inbox>);
  backend.On(&Remove<RemoveOutboxMessageRequest, Outbox>);
}

}  // namespace game::tessel
