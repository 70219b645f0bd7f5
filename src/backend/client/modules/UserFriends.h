#pragma once

#include "backend/client/TesselClient.h"

namespace game::tessel {

class UserFriends : public Module<TesselClient> {
 public:
  using Module::Module;
};

}  // namespace game::tessel
