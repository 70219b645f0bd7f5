/*
 * Registers the payload classes of three headers under the one name "Tessel.Custom": what players
 * write to each other, what they publish about themselves, and the missions. The templates in
 * Statuses.h appear only through the concrete classes built on them.
 */
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Missions.h"
#include "backend/protocol/Statuses.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Custom", FriendRequestMessage, FriendResponseMessage, FriendRemovedMessage, RoomInviteMessage,
                  RoomInviteResponse, RoomJoinRequest, RoomJoinResponse, RoomAskSwapSpotsMessage, TeamInviteMessage,
                  TeamInviteResponse, TeamJoinRequest, TeamJoinResponse, RoomChatTextMessage, RoomChatEmojiMessage,
                  RoomChatVideoMessage, RoomChatTypingMessage, TeamChatTextMessage, TeamChatEmojiMessage,
                  TeamChatVideoMessage, TeamChatTypingMessage, PlayerStatusMessage, RoomMemberStatusMessage,
                  TeamMemberStatusMessage, MissionReward, Mission, MissionCollection)

}  // namespace game::tessel
