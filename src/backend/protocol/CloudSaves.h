/*
 * Lets a client store, load, list and delete values by name. Values are plain bytes, so their
 * format is up to whoever saves them. Saving and deleting are answered with the common OkResponse,
 * while loading and listing have answers that name the user as well.
 */
#pragma once

#include "backend/protocol/OkResponse.h"

// Named values that the backend keeps for each user. Without a user id they are the sender's.
namespace game::tessel {

struct CloudSaveRequest : Request {
  DESCRIBED(CloudSaveRequest, Request)
  using Reply = OkResponse;
  KEY(1, userId, Text);
  KEY(2, data, Map<Text, Bytes>);
};

struct LoadCloudSaveRequest : Request {
  DESCRIBED(LoadCloudSaveRequest, Request)
  using Reply = struct LoadCloudSaveResponse;
  KEY(1, userId, Text);
  KEY(2, keys, List<Text>);
};
struct LoadCloudSaveResponse : Response {
  DESCRIBED(LoadCloudSaveResponse, Response)
  KEY(1, userId, Text);
  // The same form as the data of CloudSaveRequest: bytes saved under a name come back under that
  // name.
  KEY(2, data, Map<Text, Bytes>);
};

struct RetrieveCloudSaveKeysRequest : Request {
  DESCRIBED(RetrieveCloudSaveKeysRequest, Request)
  using Reply = struct RetrieveCloudSaveKeysResponse;
  KEY(1, userId, Text);
};
struct RetrieveCloudSaveKeysResponse : Response {
  DESCRIBED(RetrieveCloudSaveKeysResponse, Response)
  KEY(1, userId, Text);
  KEY(2, keys, List<Text>);
};

struct DeleteCloudSaveKeysRequest : Request {
  DESCRIBED(DeleteCloudSaveKeysRequest, Request)
  using Reply = OkResponse;
  KEY(1, userId, Text);
  KEY(2, keys, List<Text>);
};

}  // namespace game::tessel
