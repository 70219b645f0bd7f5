/*
 * Sends messages to a user and lets both sides look after what is kept of them. Inbox and outbox
 * have separate requests of the same form, and each such pair shares one answer type. A message is
 * told apart by the id at its start, which is also how it is removed.
 */
#pragma once

#include "backend/protocol/OkResponse.h"

// Each user has an inbox and an outbox, where the backend keeps messages by partner.
namespace game::tessel {

struct DirectMessageCollection;

// Steps and not flags: the values are 0, 1 and 2, and combining the last two gives 3, which has no
// name.
enum class DirectMessageOptions : uint8_t { None, DoNotStoreIfOnline, DoNotStore };
ENUM_NAMES(DirectMessageOptions, None, DoNotStoreIfOnline, DoNotStore)

struct SendDirectMessageRequest : Request {
  DESCRIBED(SendDirectMessageRequest, Request)
  using Reply = OkResponse;
  KEY(1, targetUser, Text);
  KEY(2, options, DirectMessageOptions) = DirectMessageOptions::None;
  // An entry of 20 bytes thus takes 28 here.
  KEY(3, messages, List<Bytes>);  // each with its id (8 bytes) before the entry
};

struct PartnerListResponse : Response {
  // Defined before the two requests that name it as their Reply, because they use it without the
  // word struct.
  DESCRIBED(PartnerListResponse, Response)
  KEY(1, partnerIds, List<Text>);
};
struct FetchInboxPartnersRequest : Request {
  DESCRIBED(FetchInboxPartnersRequest, Request)
  using Reply = PartnerListResponse;
};
struct FetchOutboxPartnersRequest : Request {
  DESCRIBED(FetchOutboxPartnersRequest, Request)
  using Reply = PartnerListResponse;
};

struct FetchMessagesResponse : Response {
  DESCRIBED(FetchMessagesResponse, Response)
  KEY(1, result, List<Shared<DirectMessageCollection>>);
};
struct FetchInboxRequest : Request {
  DESCRIBED(FetchInboxRequest, Request)
  using Reply = FetchMessagesResponse;
  KEY(1, startIndex, int) = 0;
  // From 0 to -1 is a whole box. The defaults, 0 and 0, do not ask for that.
  KEY(2, stopIndex, int) = 0;      // -1: the last
  KEY(3, partnerIds, List<Text>);  // absent: all
};
struct FetchOutboxRequest : Request {
  DESCRIBED(FetchOutboxRequest, Request)
  using Reply = FetchMessagesResponse;
  KEY(1, startIndex, int) = 0;
  KEY(2, stopIndex, int) = 0;
  KEY(3, partnerIds, List<Text>);
};
struct TrimInboxRequest : Request {
  DESCRIBED(TrimInboxRequest, Request)
  using Reply = OkResponse;
  // The answer is a mere OkResponse: to see what a trim has left, fetch the box again.
  KEY(1, startIndex, int) = 0;
  KEY(2, stopIndex, int) = 0;
  KEY(3, partnerIds, List<Text>);
};
struct TrimOutboxRequest : Request {
  DESCRIBED(TrimOutboxRequest, Request)
  using Reply = OkResponse;
  KEY(1, startIndex, int) = 0;
  KEY(2, stopIndex, int) = 0;
  KEY(3, partnerIds, List<Text>);
};

struct RemoveDirectMessageResponse : Response {
  DESCRIBED(RemoveDirectMessageResponse, Response)
  KEY(1, removedCount, int64_t) = 0;
};
struct RemoveInboxMessageRequest : Request {
  DESCRIBED(RemoveInboxMessageRequest, Request)
  using Reply = RemoveDirectMessageResponse;
  // For a message sent as above these are its first 8 bytes. A shorter prefix could fit several
  // messages, hence a count in the answer.
  KEY(1, prefix, Bytes);  // that the message begins with: its id
  KEY(2, partnerId, Text);
};
struct RemoveOutboxMessageRequest : Request {
  DESCRIBED(RemoveOutboxMessageRequest, Request)
  using Reply = RemoveDirectMessageResponse;
  KEY(1, prefix, Bytes);
  KEY(2, partnerId, Text);
};

}  // namespace game::tessel
