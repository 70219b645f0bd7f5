#include "backend/local/accounts/RemoteFiles.h"

#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "foundation/time/Logger.h"

namespace game::tessel {
namespace {

constexpr int kLargestFile = 64 * 1'024;

template <class T>
T Read(const char* file) {
  try {
    if (std::filesystem::exists(Files::DataFolder() / file)) return FromJson<T>(Files::ReadText(file, kLargestFile));
  } catch (const std::exception& fault) { Logger::WarningFormat("{0} is passed over: {1}", file, fault.what()); }
  return {};
}

}  // namespace

Shared<RemoteSettings> ReadRemoteSettings() {
  auto remote = Shared<RemoteSettings>::Make();
  for (auto& [key, value] : Read<Value::Object>("backend/remote_settings.json"))
    remote->settings.Set(key, ToJson(value));
  for (const Value& action : Read<Value::Array>("backend/remote_actions.json")) remote->actions.Add(ToJson(action));
  return remote;
}

}  // namespace game::tessel
