#pragma once

#include "backend/client/TesselClient.h"
#include "backend/protocol/Accounts.h"

namespace game::tessel {

// Short codes for long texts, such as players' ids.
class ShortenString : public Module<TesselClient> {
 public:
  using Module::Module;

  void Shorten(Text longString, int targetLength, Text databaseName = {}, Callback<Text> callback = {},
               Callback<ErrorResponse> errorCallback = {}) {
    Manager.Request(
        ShortenStringRequest{
            .longString = std::move(longString), .targetLength = targetLength, .databaseName = std::move(databaseName)},
        [callback](const ShortenStringResponse& response) { callback(response.shortString); }, errorCallback);
  }
  void Unshorten(Text shortString, Text databaseName = {}, Callback<Text> callback = {},
                 Callback<ErrorResponse> errorCallback = {}) {
    Manager.Request(
        UnshortenStringRequest{.shortString = std::move(shortString), .databaseName = std::move(databaseName)},
        [callback](const UnshortenStringResponse& response) { callback(response.longString); }, errorCallback);
  }
};

}  // namespace game::tessel
