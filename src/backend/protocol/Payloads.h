/*
 * Declares the payloads as plain data: each derives from Message and lists its fields with a
 * number and, where it has one, a default. Invitations and wishes to join come in pairs, a
 * question and a separate answer, first for rooms and then for teams. The chat messages are
 * doubled in the same way, one set for a room and one for a team, so that the class alone tells
 * which chat is meant.
 */
#pragma once

#include "backend/protocol/Message.h"

// What players tell each other inside direct messages and groups. The backend passes it on, and heeds only invitations
// and the wish to swap seats.
namespace game::tessel {

// ---- Friends, in direct messages

enum class InviteType { Default, DeepLink };  // DeepLink: the sender followed the receiver's link
ENUM_NAMES(InviteType, Default, DeepLink)

struct FriendRequestMessage : Message {
  DESCRIBED(FriendRequestMessage, Message)
  KEY(0, displayName, Text);
  KEY(1, avatarUrl, Text);
  KEY(2, inviteType, InviteType) = InviteType::Default;
  KEY(3, silentNotification, bool) = false;
};
struct FriendResponseMessage : Message {
  DESCRIBED(FriendResponseMessage, Message)
  KEY(0, facebookId, Text);
  KEY(1, displayName, Text);
  KEY(2, avatarUrl, Text);
  // An answer is a refusal until somebody sets this, so a forgotten assignment can't make a
  // friend.
  KEY(3, accepted, bool) = false;
  KEY(4, totalTrophies, int) = 0;
};
struct FriendRemovedMessage : Message {
  DESCRIBED(FriendRemovedMessage, Message)
  KEY(0, displayName, Text);
  KEY(1, avatarUrl, Text);
};

// ---- Invitations, in direct messages

struct RoomInviteMessage : Message {
  DESCRIBED(RoomInviteMessage, Message)
  KEY(0, roomId, Text);
  // Optional because 0 is an index like others: no group named and group 0 are different things.
  KEY(1, groupIdx, std::optional<uint8_t>);
  KEY(2, force, bool) = false;  // the receiver isn't asked
};
struct RoomInviteResponse : Message {
  DESCRIBED(RoomInviteResponse, Message)
  KEY(0, accepted, bool) = false;
};
struct RoomJoinRequest : Message {
  DESCRIBED(RoomJoinRequest, Message)
};
struct RoomJoinResponse : Message {
  // Unlike the answer to an invitation it has no flag: the code itself is the yes, and the asker
  // needs it to get in.
  DESCRIBED(RoomJoinResponse, Message)
  KEY(0, roomCode, Text);  // absent: no
};
struct RoomAskSwapSpotsMessage : Message {
  DESCRIBED(RoomAskSwapSpotsMessage, Message)
};

struct TeamInviteMessage : Message {
  DESCRIBED(TeamInviteMessage, Message)
  KEY(0, teamCode, Text);
};
struct TeamInviteResponse : Message {
  DESCRIBED(TeamInviteResponse, Message)
  KEY(0, accepted, bool) = false;
};
struct TeamJoinRequest : Message {
  DESCRIBED(TeamJoinRequest, Message)
};
struct TeamJoinResponse : Message {
  DESCRIBED(TeamJoinResponse, Message)
  KEY(0, teamCode, Text);  // absent: no
};

// ---- Chats, in groups

enum class TypingEvent { Started, Canceled };
// Both chats use this one enum, so a value added to it concerns the room's typing message and the
// team's alike, and needs its name here too.
ENUM_NAMES(TypingEvent, Started, Canceled)

struct RoomChatTextMessage : Message {
  DESCRIBED(RoomChatTextMessage, Message)
  KEY(0, text, Text);
};
struct RoomChatEmojiMessage : Message {
  // The id has 16 bits, so it goes up to 65535. One that was never set reads as 0, which can't be
  // told from a chosen 0.
  DESCRIBED(RoomChatEmojiMessage, Message)
  KEY(0, emojiId, uint16_t) = 0;
};
struct RoomChatVideoMessage : Message {
  DESCRIBED(RoomChatVideoMessage, Message)
  KEY(0, videoId, uint16_t) = 0;
};
struct RoomChatTypingMessage : Message {
  DESCRIBED(RoomChatTypingMessage, Message)
  KEY(0, typingEvent, TypingEvent) = TypingEvent::Started;
};

struct TeamChatTextMessage : Message {
  DESCRIBED(TeamChatTextMessage, Message)
  KEY(0, text, Text);
};
struct TeamChatEmojiMessage : Message {
  DESCRIBED(TeamChatEmojiMessage, Message)
  KEY(0, emojiId, uint16_t) = 0;
};
struct TeamChatVideoMessage : Message {
  DESCRIBED(TeamChatVideoMessage, Message)
  KEY(0, videoId, uint16_t) = 0;
};
struct TeamChatTypingMessage : Message {
  DESCRIBED(TeamChatTypingMessage, Message)
  KEY(0, typingEvent, TypingEvent) = TypingEvent::Started;
};

}  // namespace game::tessel
