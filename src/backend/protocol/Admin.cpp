/*
 * Puts the messages of Admin.h under the protocol name "Tessel.Admin" and makes and checks the
 * signature of the log-in. Create and Verify are two halves of one scheme: both turn the time into
 * text and sign it with the secret and alphabet they are given, so a change to one has to be made
 * in the other.
 */
#include "backend/protocol/Admin.h"

#include "backend/protocol/Hashing.h"
#include "foundation/time/Time.h"
#include "models/InventoryItem.h"
#include "models/UserDataModel.h"

namespace game::tessel {

// A type added to Admin.h belongs in this list too, as do records that only travel inside other
// messages, like UserExport.
REGISTER_PROTOCOL("Tessel.Admin", UserAccountExport, UserExport, AdminEvent, AdminLogInRequest, AdminLogInResponse,
                  AdminLogOutMessage, AdminCancelProcessRequest, AdminGetTitleDataRequest, AdminGetTitleDataResponse,
                  AdminSetTitleDataRequest, AdminSetTitleDataResponse, AdminGetUserSegmentsRequest,
                  AdminGetUserSegmentsResponse, AdminSetUserSegmentsRequest, AdminSetUserSegmentsResponse,
                  AdminUpdateOfflineUserSegmentsProgressMessage, AdminUpdateOfflineUserSegmentsRequest,
                  AdminUpdateOfflineUserSegmentsResponse, AdminGetCatalogRequest, AdminGetCatalogResponse,
                  AdminSetCatalogRequest, AdminSetCatalogResponse, AdminGetAccountsRequest, AdminGetAccountsResponse,
                  AdminSetAccountsRequest, AdminSetAccountsResponse, AdminExportUsersRequest, AdminExportUsersResponse,
                  AdminCountUsersRequest, AdminCountUsersResponse, AdminGetUserDataRequest, AdminGetUserDataResponse,
                  AdminSaveUserDataRequest, AdminSaveUserDataResponse, AdminGetUserInventoryRequest,
                  AdminGetUserInventoryResponse, AdminSaveUserInventoryRequest, AdminSaveUserInventoryResponse,
                  AdminGetUserEventsRequest, AdminGetUserEventsResponse, AdminDeleteUserEventsRequest,
                  AdminDeleteUserEventsResponse, AdminCountUserEventsRequest, AdminCountUserEventsResponse)

AdminLogInRequest AdminLogInRequest::Create(const Text& secret, const Text& alphabet) {
  // Read once, since the number sent must be the one signed: for utc 1000 the hash is made from
  // the text "1000".
  int64_t utc = Time::UtcNow();
  return {.utc = utc, .hash = Hashing::Sign(ToText(utc), secret, alphabet)};
}

// Signs the time found in the request and not the present one, which would give another text and
// so another hash.
bool AdminLogInRequest::Verify(const AdminLogInRequest& request, const Text& secret, const Text& alphabet) {
  return request.hash == Hashing::Sign(ToText(request.utc), secret, alphabet);
}

}  // namespace game::tessel
