/*
 * Turns long texts into short codes and back by asking the backend; neither form is kept here.
 * Each call moves its arguments into a request and, once the answer is there, hands just the text
 * in it to the callback. Errors go to errorCallback.
 */
#include "backend/client/modules/ShortenString.h"

namespace game::tessel {

void ShortenString::Shorten(Text longString, int targetLength, Text databaseName, Callback<Text> callback,
                            Callback<ErrorResponse> errorCallback) {
  Manager.Request(
      ShortenStringRequest{
          .longString = std::move(longString), .targetLength = targetLength, .databaseName = std::move(databaseName)},
      [callback](const ShortenStringResponse& response) { callback(response.shortString); }, errorCallback);
}

void ShortenString::Unshorten(Text shortString, Text databaseName, Callback<Text> callback,
                              Callback<ErrorResponse> errorCallback) {
  Manager.Request(
      UnshortenStringRequest{.shortString = std::move(shortString), .databaseName = std::move(databaseName)},
      [callback](const UnshortenStringResponse& response) { callback(response.longString); }, errorCallback);
}

}  // namespace game::tessel
