#pragma once

#include "backend/client/TesselClient.h"
#include "backend/protocol/Accounts.h"

namespace game::tessel {

// Who is online, and since when the others aren't.
class UserSessions : public Module<TesselClient> {
 public:
  using Module::Module;

  void GetUserSessions(List<Text> userIds, Callback<GetUserSessionsResponse> callback = {},
                       Callback<ErrorResponse> errorCallback = {});
  void GetLastUserSessions(List<Text> userIds, Callback<GetLastUserSessionsResponse> callback = {},
                           Callback<ErrorResponse> errorCallback = {});
};

}  // namespace game::tessel
