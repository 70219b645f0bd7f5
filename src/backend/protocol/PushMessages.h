#pragma once

#include "backend/protocol/Message.h"
#include "backend/protocol/SessionState.h"

// Messages that nobody answers. Most come from the backend when something happens.
namespace game {

struct CatalogItem;
struct PlayerProfileModel;
struct RemoteSettings;
struct ShopStorefront;
struct UserAccountInfo;
struct UserDataModel;
struct UserInventoryModel;

namespace tessel {

struct Ticket;

// ---- The player's data: what is absent has not changed

struct CombinedDataMessage : Message {
  DESCRIBED(CombinedDataMessage, Message)
  KEY(0, serverUtc, int64_t) = 0;  // milliseconds
  KEY(1, catalog, List<Shared<CatalogItem>>);
  KEY(2, titleData, Map<Text, Text>);
  KEY(3, userAccount, Shared<UserAccountInfo>);
  KEY(4, userData, Shared<UserDataModel>);
  KEY(5, userInventory, Shared<UserInventoryModel>);
  KEY(6, friendProfiles, List<Shared<PlayerProfileModel>>);
  KEY(7, remoteSettings, Shared<RemoteSettings>);
  KEY(8, shopStorefront, Shared<ShopStorefront>);
};

struct TitleCombinedDataMessage : Message {  // for match servers, inside answers
  DESCRIBED(TitleCombinedDataMessage, Message)
  KEY(0, serverUtc, int64_t) = 0;
  KEY(1, catalog, List<Shared<CatalogItem>>);
  KEY(2, titleData, Map<Text, Text>);
};

// ---- Sessions

struct LogOutMessage : Message {
  DESCRIBED(LogOutMessage, Message)
};
struct MultipleSessionsDetectedMessage : Message {  // the same account is logged in elsewhere
  DESCRIBED(MultipleSessionsDetectedMessage, Message)
};
struct DeviceInHandMessage : Message {  // from a game whose screen the player touches, and to his others
  DESCRIBED(DeviceInHandMessage, Message)
};

// ---- From match servers

struct GameServerLogOutMessage : Message {
  DESCRIBED(GameServerLogOutMessage, Message)
};
struct UserConnectedMessage : Message {
  DESCRIBED(UserConnectedMessage, Message)
  KEY(0, userID, Text);
  KEY(1, ticket, Text);
};
struct UserDisconnectedMessage : Message {
  DESCRIBED(UserDisconnectedMessage, Message)
  KEY(0, userID, Text);
};

// ---- Tickets

struct TicketAssignedMessage : Message {
  DESCRIBED(TicketAssignedMessage, Message)
  KEY(0, ticket, Shared<Ticket>);
};
struct TicketUnassignedMessage : Message {
  DESCRIBED(TicketUnassignedMessage, Message)
  KEY(0, ticket, Shared<Ticket>);
};
struct MatchCreatedMessage : Message {
  DESCRIBED(MatchCreatedMessage, Message)
  KEY(0, ticket, Shared<Ticket>);
};

// ---- Groups

struct MemberStatus {
  DESCRIBED(MemberStatus)
  KEY(0, member, Text);
  KEY(1, value, Bytes);  // a payload; absent when the member has none
};

struct GroupSettings {
  DESCRIBED(GroupSettings)
  KEY(0, kickMembersOnDisconnect, bool) = false;
  KEY(1, destroyGroupWhenEmpty, bool) = false;
  KEY(2, maxMembers, int) = 0;
  KEY(3, trimInboxCount, int) = 0;

  bool operator==(const GroupSettings&) const = default;
};

struct GroupMessageBase : Message {
  DESCRIBED(GroupMessageBase, Message)
  KEY(0, groupId, Text);  // "R:..." is a room's, "T:..." a team's
};

struct GroupMessage : GroupMessageBase {
  DESCRIBED(GroupMessage, GroupMessageBase)
  KEY(1, memberId, Text);
  KEY(2, message, Bytes);  // entries for the group's own handler
};
struct UserJoinedGroupMessage : GroupMessageBase {
  DESCRIBED(UserJoinedGroupMessage, GroupMessageBase)
  KEY(1, userId, Text);
};
struct UserLeftGroupMessage : GroupMessageBase {
  DESCRIBED(UserLeftGroupMessage, GroupMessageBase)
  KEY(1, userId, Text);
};
struct GroupLeaderChangedMessage : GroupMessageBase {
  DESCRIBED(GroupLeaderChangedMessage, GroupMessageBase)
  KEY(1, leaderId, Text);
  KEY(2, prevLeaderId, Text);
};
struct GroupMemberKickedOutMessage : GroupMessageBase {
  DESCRIBED(GroupMemberKickedOutMessage, GroupMessageBase)
  KEY(1, leaderId, Text);
  KEY(2, kickedUserId, Text);
};
struct GroupMemberStatusChangedMessage : GroupMessageBase {
  DESCRIBED(GroupMemberStatusChangedMessage, GroupMessageBase)
  KEY(1, status, Shared<MemberStatus>);
};

// ---- Direct messages and feeds

struct DirectMessage : Message {
  DESCRIBED(DirectMessage, Message)
  KEY(0, senderId, Text);
  KEY(1, messages, List<Bytes>);  // each with its id (8 bytes) before the entry
};
struct DirectMessageCollection : Message {  // inside answers
  DESCRIBED(DirectMessageCollection, Message)
  KEY(0, partnerId, Text);
  KEY(1, messages, List<Bytes>);
};

struct PublisherMessage : Message {  // inside other messages
  DESCRIBED(PublisherMessage, Message)
  KEY(0, publisherId, Text);
  KEY(1, message, Bytes);  // entries
};
struct UserFeed : Message {
  DESCRIBED(UserFeed, Message)
  KEY(0, userId, Text);  // whose feed it is
  KEY(1, session, SessionState) = SessionState::LoggedOut;
  KEY(2, messages, List<Shared<PublisherMessage>>);  // absent when only the session has changed
};

}  // namespace tessel
}  // namespace game
