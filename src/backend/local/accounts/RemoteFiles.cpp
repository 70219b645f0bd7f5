/*
 * Reads what the host has written into JSON files of the data folder, anew at each call, so that a
 * change needs no restart. All of it goes through Read, which turns a fault into a warning and an
 * empty value.
 */
#include "backend/local/accounts/RemoteFiles.h"

#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "foundation/time/Logger.h"

namespace game::tessel {
namespace {

constexpr int kLargestFile = 64 * 1'024;

const Text kFilmed = "record_gameplay";

bool Lists(const Value& ids, const Text& userId) {
  const Value::Array* list = ids.AsArray();
  if (!list) Logger::WarningFormat("{0} takes a list of player ids. Nobody is filmed.", kFilmed);
  return list && list->Find([&](const Value& id) { return id.AsText() && *id.AsText() == userId; });
}

template <class T>
T Read(const char* file) {
  try {
    if (std::filesystem::exists(Files::DataFolder() / file)) return FromJson<T>(Files::ReadText(file, kLargestFile));
  } catch (const std::exception& fault) { Logger::WarningFormat("{0} is passed over: {1}", file, fault.what()); }
  return {};
}

}  // namespace

Shared<RemoteSettings> ReadRemoteSettings(const Text& userId) {
  auto remote = Shared<RemoteSettings>::Make();
  // The list of ids becomes true or false for this player; the other settings pass as they are.
  for (auto& [key, value] : Read<Value::Object>("backend/remote_settings.json"))
    remote->settings.Set(key, ToJson(key == kFilmed ? Value(Lists(value, userId)) : value));
  for (const Value& action : Read<Value::Array>("backend/remote_actions.json")) remote->actions.Add(ToJson(action));
  return remote;
}

bool IsNewDeviceOf(const Text& userId, const Text& code) {
  // Only the file's text is put in capitals: the host may type small letters, the caller must pass
  // capitals.
  return Read<Map<Text, Text>>(kNewDevices).Get(userId).ToUpper() == code;
}

}  // namespace game::tessel
