/*
 * Gives the rest of the game typed calls to list, delete, write and read a player's cloud saves,
 * each answered through callbacks. Both callbacks may be left out, and the module holds no copy of
 * the saves.
 */
#pragma once

#include "backend/client/TesselClient.h"
#include "backend/protocol/CloudSaves.h"

namespace game::tessel {

class CloudSave : public Module<TesselClient> {
 public:
  using Module::Module;

  void RetrieveKeys(RetrieveCloudSaveKeysRequest request, Callback<RetrieveCloudSaveKeysResponse> callback = {},
                    Callback<ErrorResponse> errorCallback = {});
  void DeleteKeys(DeleteCloudSaveKeysRequest request, Callback<OkResponse> callback = {},
                  Callback<ErrorResponse> errorCallback = {});
  void Save(CloudSaveRequest request, Callback<OkResponse> callback = {}, Callback<ErrorResponse> errorCallback = {});
  void Load(LoadCloudSaveRequest request, Callback<LoadCloudSaveResponse> callback = {},
            Callback<ErrorResponse> errorCallback = {});
};

}  // namespace game::tessel
