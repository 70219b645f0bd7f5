#pragma once

#include "models/UserDataModel.h"

namespace game::tessel {

// From backend/remote_settings.json (an object) and backend/remote_actions.json (a list) in the data folder, as they
// are just now. A file that is missing or wrong gives nothing. "record_gameplay" lists those whose games are filmed:
// each player hears only whether he is one of them.
Shared<RemoteSettings> ReadRemoteSettings(const Text& userId);

// Whether the host lets a device into that account which has another key than before: an object of codes by player ids.
inline constexpr const char* kNewDevices = "backend/new_devices.json";
bool IsNewDeviceOf(const Text& userId, const Text& code);

}  // namespace game::tessel
