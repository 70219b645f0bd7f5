#pragma once

#include "backend/client/TesselClient.h"

namespace game::tessel {

class UserAccounts : public Module<TesselClient> {
 public:
  using Module::Module;
};

}  // namespace game::tessel
