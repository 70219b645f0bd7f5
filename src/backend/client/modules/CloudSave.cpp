/*
 * Forwards the four cloud save operations to the client's Request, one request type for each.
 * Nothing is remembered here between calls, so what was loaded reaches the caller only through his
 * callback.
 */
#include "backend/client/modules/CloudSave.h"

namespace game::tessel {

void CloudSave::RetrieveKeys(RetrieveCloudSaveKeysRequest request, Callback<RetrieveCloudSaveKeysResponse> callback,
                             Callback<ErrorResponse> errorCallback) {
  // The callbacks go on as the caller made them, not bound to this module.
  Manager.Request(std::move(request), callback, errorCallback);
}

void CloudSave::DeleteKeys(DeleteCloudSaveKeysRequest request, Callback<OkResponse> callback,
                           Callback<ErrorResponse> errorCallback) {
  Manager.Request(std::move(request), callback, errorCallback);
}

void CloudSave::Save(CloudSaveRequest request, Callback<OkResponse> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Request(std::move(request), callback, errorCallback);
}

void CloudSave::Load(LoadCloudSaveRequest request, Callback<LoadCloudSaveResponse> callback,
                     Callback<ErrorResponse> errorCallback) {
  Manager.Request(std::move(request), callback, errorCallback);
}

}  // namespace game::tessel
