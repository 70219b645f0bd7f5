/*
 * Refuses the admin requests listed here. Each gets a handler of its own in the backend, so
 * IsAnswered is true for it and the sender is told Forbidden. The handler looks at neither the
 * session nor the request, so nothing is read or changed.
 */
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Admin.h"

namespace game::tessel {

// The admin tool's requests: this backend's data is looked after in its folder.
void AnswerTheRest(LocalBackend& backend) {
  // The classes differ in type, so the loop goes over their ClassInfo and uses the OnSession that
  // takes one at run time. The template On would need a function for each request. A further
  // request is refused by adding its class to this list.
  for (const ClassInfo* type : {&ClassOf<AdminLogInRequest>(),
                                &ClassOf<AdminCancelProcessRequest>(),
                                &ClassOf<AdminGetTitleDataRequest>(),
                                &ClassOf<AdminSetTitleDataRequest>(),
                                &ClassOf<AdminGetUserSegmentsRequest>(),
                                &ClassOf<AdminSetUserSegmentsRequest>(),
                                &ClassOf<AdminUpdateOfflineUserSegmentsRequest>(),
                                &ClassOf<AdminGetCatalogRequest>(),
                                &ClassOf<AdminSetCatalogRequest>(),
                                &ClassOf<AdminGetAccountsRequest>(),
                                &ClassOf<AdminSetAccountsRequest>(),
                                &ClassOf<AdminExportUsersRequest>(),
                                &ClassOf<AdminCountUsersRequest>(),
                                &ClassOf<AdminGetUserDataRequest>(),
                                &ClassOf<AdminSaveUserDataRequest>(),
                                &ClassOf<AdminGetUserInventoryRequest>(),
                                &ClassOf<AdminSaveUserInventoryRequest>(),
                                &ClassOf<AdminGetUserEventsRequest>(),
                                &ClassOf<AdminDeleteUserEventsRequest>(),
                                &ClassOf<AdminCountUserEventsRequest>()})
    backend.OnSession(*type, [](LocalSession&, const AnyMessage&) {
      return AnyAnswer(ToResponse(ErrorCode::Forbidden, "This backend has no administration."));
    });
}

}  // namespace game::tessel
