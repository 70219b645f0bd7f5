#pragma once

#include "engine/base/Names.h"

namespace game::tessel {

// Of a user, with the backend.
enum class SessionState { LoggedOut, LoggedIn };
ENUM_NAMES(SessionState, LoggedOut, LoggedIn)

}  // namespace game::tessel
