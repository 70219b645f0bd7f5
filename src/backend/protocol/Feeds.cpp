/*
 * Registers the feed messages under the names the backend derives its type numbers from, misspelt
 * ones included.
 */
#include "backend/protocol/Feeds.h"

#include "backend/protocol/PushMessages.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", SubsribeToUserFeedsRequest, UnsubsribeFromUserFeedsRequest,
                  PushToUserFeedRequest, FetchUserFeedRequest, FetchUserFeedResponse)

}  // namespace game::tessel
