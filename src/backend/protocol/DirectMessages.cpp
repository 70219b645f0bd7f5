/*
 * Registers the direct messages under "Tessel.Shared.Queries". PushMessages.h is included here and
 * not in the header, which merely declares DirectMessageCollection.
 */
#include "backend/protocol/DirectMessages.h"

#include "backend/protocol/PushMessages.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", SendDirectMessageRequest, PartnerListResponse, FetchInboxPartnersRequest,
                  FetchOutboxPartnersRequest, FetchMessagesResponse, FetchInboxRequest, FetchOutboxRequest,
                  TrimInboxRequest, TrimOutboxRequest, RemoveDirectMessageResponse, RemoveInboxMessageRequest,
                  RemoveOutboxMessageRequest)

}  // namespace game::tessel
