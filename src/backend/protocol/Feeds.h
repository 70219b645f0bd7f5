/*
 * Lets a user subscribe to the feeds of others, publish entries and read them back by a range of
 * indexes. Each request names its answer type as Reply: those that change something get a plain
 * OkResponse, and the fetch gets a list of feeds.
 */
#pragma once

#include "backend/protocol/OkResponse.h"

// Users publish on their own feed, and hear those that they subscribe to.
namespace game::tessel {

struct UserFeed;

struct SubsribeToUserFeedsRequest : Request {
  DESCRIBED(SubsribeToUserFeedsRequest, Request)
  using Reply = OkResponse;
  KEY(1, publisherIds, List<Text>);
};
struct UnsubsribeFromUserFeedsRequest : Request {
  DESCRIBED(UnsubsribeFromUserFeedsRequest, Request)
  using Reply = OkResponse;
  KEY(1, publisherIds, List<Text>);
};
struct PushToUserFeedRequest : Request {
  DESCRIBED(PushToUserFeedRequest, Request)
  using Reply = OkResponse;
  // Key 0 is taken by QueryId in the base, so a request's own keys start at 1.
  KEY(1, targetUserId, Text);     // absent: the sender
  KEY(2, messages, List<Bytes>);  // entries
};
struct FetchUserFeedRequest : Request {
  DESCRIBED(FetchUserFeedRequest, Request)
  using Reply = struct FetchUserFeedResponse;
  KEY(1, startIndex, int) = 0;
  KEY(2, stopIndex, int) = 0;
  KEY(3, publisherIds, List<Text>);
};
struct FetchUserFeedResponse : Response {
  DESCRIBED(FetchUserFeedResponse, Response)
  KEY(1, result, List<Shared<UserFeed>>);
};

}  // namespace game::tessel
