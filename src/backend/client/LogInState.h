#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// Whether somebody is logged in, for whoever wants to hear of it.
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
