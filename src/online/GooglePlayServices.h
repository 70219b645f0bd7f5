#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

// The platform's account for games, which the player can leave for as long as the program runs.
struct GooglePlayServices {
  static inline PerWorld<bool> HasLoggedOut;

  static bool IsAuthenticated();
  static Text PlayGamesId();
  static Text DisplayName();
  static void Authenticate(const Callback<bool>& callback);
  static void LogOut() { *HasLoggedOut = true; }
  static void TellOfNoAccount();  // to who has asked for it
};

}  // namespace game
