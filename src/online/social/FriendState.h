#pragma once

#include "backend/protocol/SessionState.h"
#include "engine/base/Shared.h"
#include "engine/base/Text.h"
#include "foundation/core/Engine.h"

namespace game {

namespace tessel {
struct PlayerStatusMessage;
}

// Whether a friend is there, and what he is doing.
struct FriendState {
  explicit FriendState(Text userId) : userId(std::move(userId)) {}

  bool subscribed = false;  // to his feed, since the last log-in
  Text userId;
  tessel::SessionState session = tessel::SessionState::LoggedOut;
  int64_t lastSessionUtc = 0;                        // milliseconds
  Shared<tessel::PlayerStatusMessage> playerStatus;  // absent until he has published one
};

}  // namespace game
