#pragma once

#include "backend/protocol/Message.h"

namespace game::tessel {

struct PlayerStatusMessage : Message {
  DESCRIBED(PlayerStatusMessage, Message)
  KEY(0, doNotDisturb, bool) = false;
  KEY(1, gameState, GameState) = GameState::Unset;
  KEY(2, groupState, GroupState) = GroupState::Idle;
  KEY(3, groupMemberCount, uint8_t) = 0;
  KEY(4, maxGroupMemberCount, uint8_t) = 0;
};

struct RoomMemberStatusMessage : Message {
  DESCRIBED(RoomMemberStatusMessage, Message)
  KEY(0, playerName, Text);
  KEY(1, characterLevel, int) = 0;
  KEY(2, characterTrophies, int) = 0;
  KEY(3, characterId, Text);
  KEY(5, pingValues, Map<Text, int>);
};

struct TeamMemberStatusMessage : Message {
  DESCRIBED(TeamMemberStatusMessage, Message)
  KEY(0, playerName, Text);
  KEY(1, characterLevel, int) = 0;
  KEY(2, characterTrophies, int) = 0;
  KEY(3, characterId, Text);
  KEY(4, ImReady, bool) = false;
  KEY(5, matchmakerIntArgs, Map<Text, int>);
  KEY(6, skinIds, List<Text>);
  KEY(7, selectedModeIds, Set<Text>);
};

}  // namespace game::tessel
