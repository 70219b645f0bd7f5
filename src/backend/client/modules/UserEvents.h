/*
 * Sends the game's user events to the backend through one request object.
 */
#pragma once

#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Accounts.h"

namespace game::tessel {

class UserEvents : public Module<TesselClient> {
 public:
  using Module::Module;

  CloudRequest<LogUserEventRequest> Log{Manager};
};

}  // namespace game::tessel
