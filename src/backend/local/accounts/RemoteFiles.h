#pragma once

#include "models/UserDataModel.h"

namespace game::tessel {

// From backend/remote_settings.json (an object) and backend/remote_actions.json (a list) in the data folder, as they
// are just now. A file that is missing or wrong gives nothing.
Shared<RemoteSettings> ReadRemoteSettings();

}  // namespace game::tessel
