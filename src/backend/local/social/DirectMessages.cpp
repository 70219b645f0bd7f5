#include "backend/protocol/DirectMessages.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/social/Payloads.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

constexpr int kMostInBox = 100, kMostOfPartner = 3;  // the oldest make room

enum Box { Inbox, Outbox };

struct Letter {
  int64_t number;
  Bytes message;
};

void Keep(Database& store, const Text& ownerId, int box, const Text& partnerId, const Bytes& message) {
  store.Run("INSERT INTO mail (owner, box, partner, message) VALUES (?, ?, ?, ?)", {ownerId, box, partnerId, message});
  store.Run(
      "DELETE FROM mail WHERE number IN (SELECT number FROM mail WHERE owner = ? AND box = ? AND partner = ? "
      "ORDER BY number DESC LIMIT -1 OFFSET ?)",
      {ownerId, box, partnerId, kMostOfPartner});
  store.Run(
      "DELETE FROM mail WHERE number IN (SELECT number FROM mail WHERE owner = ? AND box = ? "
      "ORDER BY number DESC LIMIT -1 OFFSET ?)",
      {ownerId, box, kMostInBox});
}

// By partner, the oldest first. Without a list of partners: of all.
Map<Text, List<Letter>> Read(Database& store, const Text& ownerId, int box, const List<Text>& partnerIds = {}) {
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

Answer<SendDirectMessageRequest> Send(LocalBackend& backend, LocalSession& session,
                                      const SendDirectMessageRequest& request) {
  const Text &from = session.userId, &to = request.targetUser;
  if (!backend.users.Look(to)) return NoSuchPlayer();
  if (!AreSmall(request.messages)) return TooLarge();
  if (request.messages.IsEmpty()) return OkResponse();
  if (backend.sessions.IsFlooded(to) || !backend.sessions.MayForward(from, to, request.messages.Count()))
    return TooFast();
  if (request.options == DirectMessageOptions::None ||
      (request.options == DirectMessageOptions::DoNotStoreIfOnline && !backend.sessions.IsLoggedIn(to)))
    for (const Bytes& message : request.messages) {
      Keep(backend.store, to, Inbox, from, message);
      Keep(backend.store, from, Outbox, to, message);
    }
  backend.sessions.Push(to, DirectMessage{.senderId = from, .messages = request.messages});
  return OkResponse();
}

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
    for (int i = 0; i < letters.Count(); ++i)
      if (IsInRange(request, i, letters.Count())) wanted.messages.Add(letters[i].message);
    response.result.Add(Shared<DirectMessageCollection>::Make(std::move(wanted)));
  }
  return response;
}

template <class TRequest, Box box>
Answer<TRequest> Trim(LocalBackend& backend, LocalSession& session, const TRequest& request) {
  for (auto& [partnerId, letters] : Read(backend.store, session.userId, box, request.partnerIds))
    for (int i = 0; i < letters.Count(); ++i)
      if (!IsInRange(request, i, letters.Count())) Discard(backend.store, letters[i]);
  return OkResponse();
}

template <class TRequest, Box box>
Answer<TRequest> Remove(LocalBackend& backend, LocalSession& session, const TRequest& request) {
  RemoveDirectMessageResponse response;
  for (auto& [partnerId, letters] : Read(backend.store, session.userId, box, {request.partnerId}))
    for (const Letter& letter : letters)
      if (std::ranges::mismatch(request.prefix, letter.message).in1 == request.prefix.end())
        response.removedCount += Discard(backend.store, letter);
  return response;
}

}  // namespace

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
