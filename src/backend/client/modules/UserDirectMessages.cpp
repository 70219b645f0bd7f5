/*
 * Receives, fetches, trims and removes the direct messages between users. Pushed and fetched
 * messages take the same way through Deliver, which splits the number from the stored bytes and
 * hands the rest to a handler: Inbox, Outbox or one the caller gave. NextMessageId makes the
 * number that Send writes ahead of each message, and that number's bytes later name the message to
 * the removal requests.
 */
#include "backend/client/modules/UserDirectMessages.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

// The removal requests name a message by how its stored bytes begin, and Send begins them with the
// number. ToBytes must therefore lay it out just as WriteInt64 does.
Bytes ToPrefix(int64_t msgId) {
  auto bytes = ToBytes(msgId);
  return Bytes(bytes.begin(), bytes.end());
}

void Deliver(const Text& userId, const List<Bytes>& messages, UserDirectMessages::Handler& handler) {
  for (const Bytes& stored : messages) {
    // Other players wrote them: a broken one must not hide the rest.
    if (stored.Count() < int(sizeof(int64_t))) {
      Logger::ErrorFormat("A direct message of {0} has no number", userId);
      continue;
    }
    // Reading the number moves the reader past it, so the handler gets the message alone. Exactly
    // eight bytes pass the check above and leave it nothing to read.
    FastReader reader({stored.begin(), stored.end()});
    int64_t id = reader.ReadInt64();
    handler.TransportReceive({userId, id}, reader);
  }
}

}  // namespace

UserDirectMessages::UserDirectMessages(TesselClient& manager) : Module(manager) {
  manager.Client->Messages.AddListener<DirectMessage>(this, &UserDirectMessages::OnUserDirectMessage);
}

void UserDirectMessages::OnUserDirectMessage(int, const DirectMessage& message) {
  Deliver(message.senderId, message.messages, Inbox);
}

int64_t UserDirectMessages::NextMessageId() {
  // Runs from 1 to 999 and then starts at 1 again (999 % 999 + 1), so it fits below the factor of
  // 1000.
  m_LastMsgId = m_LastMsgId % 999 + 1;
  // The elapsed time is in seconds: 5 seconds after START_UTC a counter of 7 gives 5007, from
  // which GetMessageUTCTime gets back START_UTC plus 5000 ms. Numbers within one second differ for
  // up to 999 calls in a row.
  return int64_t(Time::ElapsedSinceUTC(START_UTC)) * 1000 + m_LastMsgId;
}

// Shared by inbox and outbox, which differ in the request type and in the handler they fall back
// on. It is private and used just in this file, so the template's body can stay here.
template <class TRequest>
void UserDirectMessages::Fetch(TRequest request, Ref<Handler> handler, ErrorCallback errorCallback) {
  Manager.Request(std::move(request),
                  {this,
                   [=](const FetchMessagesResponse& response) {
                     for (const Shared<DirectMessageCollection>& partner : response.result) {
                       if (!partner || !handler) return;
                       Deliver(partner->partnerId, partner->messages, *handler);
                     }
                   }},
                  std::move(errorCallback));
}

void UserDirectMessages::FetchInbox(List<Text> partnerIds, int startIndex, int stopIndex, Ref<Handler> handler,
                                    ErrorCallback errorCallback) {
  Fetch(FetchInboxRequest{.startIndex = startIndex, .stopIndex = stopIndex, .partnerIds = std::move(partnerIds)},
        handler.WasSet() ? handler : &Inbox, std::move(errorCallback));
}

void UserDirectMessages::FetchOutbox(List<Text> partnerIds, int startIndex, int stopIndex, Ref<Handler> handler,
                                     ErrorCallback errorCallback) {
  Fetch(FetchOutboxRequest{.startIndex = startIndex, .stopIndex = stopIndex, .partnerIds = std::move(partnerIds)},
        handler.WasSet() ? handler : &Outbox, std::move(errorCallback));
}

template <class TRequest>
void UserDirectMessages::FetchPartners(Callback<PartnerListResponse> callback, ErrorCallback errorCallback) {
  // Without a callback nobody would get the list, so nothing is sent; errorCallback is not called
  // either.
  if (!callback) return Logger::Error("You should provide a callback.");
  Manager.Request(TRequest(), std::move(callback), std::move(errorCallback));
}

void UserDirectMessages::FetchInboxPartners(Callback<PartnerListResponse> callback, ErrorCallback errorCallback) {
  FetchPartners<FetchInboxPartnersRequest>(std::move(callback), std::move(errorCallback));
}

void UserDirectMessages::FetchOutboxPartners(Callback<PartnerListResponse> callback, ErrorCallback errorCallback) {
  FetchPartners<FetchOutboxPartnersRequest>(std::move(callback), std::move(errorCallback));
}

void UserDirectMessages::TrimInbox(List<Text> partnerIds, int startIndex, int stopIndex, Callback<OkResponse> callback,
                                   ErrorCallback errorCallback) {
  Manager.Request(
      TrimInboxRequest{.startIndex = startIndex, .stopIndex = stopIndex, .partnerIds = std::move(partnerIds)},
      std::move(callback), std::move(errorCallback));
}

void UserDirectMessages::TrimOutbox(List<Text> partnerIds, int startIndex, int stopIndex, Callback<OkResponse> callback,
                                    ErrorCallback errorCallback) {
  Manager.Request(
      TrimOutboxRequest{.startIndex = startIndex, .stopIndex = stopIndex, .partnerIds = std::move(partnerIds)},
      std::move(callback), std::move(errorCallback));
}

void UserDirectMessages::RemoveInboxMessage(Text partnerId, int64_t msgId,
                                            Callback<RemoveDirectMessageResponse> callback,
                                            ErrorCallback errorCallback) {
  Manager.Request(RemoveInboxMessageRequest{.prefix = ToPrefix(msgId), .partnerId = std::move(partnerId)},
                  std::move(callback), std::move(errorCallback));
}

void UserDirectMessages::RemoveOutboxMessage(Text partnerId, int64_t msgId,
                                             Callback<RemoveDirectMessageResponse> callback,
                                             ErrorCallback errorCallback) {
  Manager.Request(RemoveOutboxMessageRequest{.prefix = ToPrefix(msgId), .partnerId = std::move(partnerId)},
                  std::move(callback), std::move(errorCallback));
}

}  // namespace game::tessel
