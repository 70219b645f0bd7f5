/*
 * Fetches the combined user data and sets a referrer. Whichever way combined data comes in, it is
 * passed on through one event.
 */
#pragma once

#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Economy.h"

namespace game::tessel {

class UserData : public Module<TesselClient> {
 public:
  explicit UserData(TesselClient& manager);

  CloudRequest<GetCombinedDataRequest> GetCombined{Manager};
  CloudRequest<SetReferrerRequest> SetReferrer{Manager};

  Event<CombinedDataMessage> OnCombinedDataMessage;  // asked for or not
};

}  // namespace game::tessel
