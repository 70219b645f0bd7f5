#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// Whether somebody is logged in on this line, for whoever wants to hear of it. The game may not have taken over yet
// what the log-in brought.
class LogInState {
 public:
  Event<> OnLoggedIn;
  Event<> OnLoggedOut;

  bool IsLoggedIn() const { return m_IsLoggedIn; }

 protected:
  void SetIsLoggedIn(bool value) {
    if (std::exchange(m_IsLoggedIn, value) != value) (value ? OnLoggedIn : OnLoggedOut).Raise();
  }

 private:
  bool m_IsLoggedIn = false;
};

}  // namespace game::tessel
