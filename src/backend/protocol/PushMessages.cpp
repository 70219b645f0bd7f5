/*
 * Registers the push messages under "Tessel.Shared.Messages", together with MemberStatus and
 * GroupSettings, which are plain data and no messages. The header only forward-declares the models
 * and the ticket that some messages hold, so their full definitions are included here.
 */
#include "backend/protocol/PushMessages.h"

#include "backend/protocol/Matchmaking.h"
#include "models/InventoryItem.h"
#include "models/UserDataModel.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Messages", CombinedDataMessage, TitleCombinedDataMessage, LogOutMessage,
                  MultipleSessionsDetectedMessage, DeviceInHandMessage, GameServerLogOutMessage, UserConnectedMessage,
                  UserDisconnectedMessage, TicketAssignedMessage, TicketUnassignedMessage, MatchCreatedMessage,
                  MemberStatus, GroupSettings, GroupMessageBase, GroupMessage, UserJoinedGroupMessage,
                  UserLeftGroupMessage, GroupLeaderChangedMessage, GroupMemberKickedOutMessage,
                  GroupMemberStatusChangedMessage, DirectMessage, DirectMessageCollection, PublisherMessage, UserFeed)

}  // namespace game::tessel
