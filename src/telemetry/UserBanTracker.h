#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

struct UserDataModel;

// Takes the menu away from a player who is banned, and tells him why and for how long.
class UserBanTracker : public Component {
  DESCRIBED(UserBanTracker, Component)

 public:
  void OnFirstFrame() override;

 private:
  void OnDataUpdated(Shared<UserDataModel> data);
};

}  // namespace game
