/*
 * Asks one address after another for the settings, waiting for each answer; if all requests fail,
 * `settings` keeps what the caller had in it.
 */
#include "online/SettingsDownload.h"

#include "engine/base/Json.h"
#include "engine/web/WebRequest.h"

namespace game {

Routine DownloadConnectionSettings(Shared<TesselConnectionSettings>* settings, void (*logFailure)(std::string_view)) {
  constexpr double kTimeout = 10;  // seconds
  for (const Text& uri : TesselConnectionSettings::URIs()) {
    WebRequest request = co_await WebRequest::Get(uri, kTimeout);
    if (!request.IsSuccess()) {
      // Logged per address: if two fail and the third answers, that makes two calls.
      logFailure(request.Error());
      continue;
    }
    const Bytes& body = request.Body();
    Guard("the connection settings", [&] {
      *settings = FromJson<Shared<TesselConnectionSettings>>(
          {reinterpret_cast<const char*>(body.begin()), size_t(body.Count())});
    });
    break;
  }
}

}  // namespace game
