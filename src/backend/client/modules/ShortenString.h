#pragma once

#include "backend/client/TesselClient.h"
#include "backend/protocol/Accounts.h"

namespace game::tessel {

// Short codes for long texts, such as players' ids.
class ShortenString : public Module<TesselClient> {
 public:
  using Module::Module;

  void Shorten(Text longString, int targetLength, Text databaseName = {}, Callback<Text> callback = {},
               Callback<ErrorResponse> errorCallback = {});
  void Unshorten(Text shortString, Text databaseName = {}, Callback<Text> callback = {},
                 Callback<ErrorResponse> errorCallback = {});
};

}  // namespace game::tessel
