/*
 * Asks the backend about the sessions of the given users, moving the ids into the request and
 * handing both callbacks straight to Manager.Request, with nothing stored or checked on the way.
 */
#include "backend/client/modules/UserSessions.h"

namespace game::tessel {

void UserSessions::GetUserSessions(List<Text> userIds, Callback<GetUserSessionsResponse> callback,
                                   Callback<ErrorResponse> errorCallback) {
  Manager.Request(GetUserSessionsRequest{.userIds = std::move(userIds)}, callback, errorCallback);
}

void UserSessions::GetLastUserSessions(List<Text> userIds, Callback<GetLastUserSessionsResponse> callback,
                                       Callback<ErrorResponse> errorCallback) {
  Manager.Request(GetLastUserSessionsRequest{.userIds = std::move(userIds)}, callback, errorCallback);
}

}  // namespace game::tessel
