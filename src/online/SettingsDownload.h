#pragma once

#include "engine/world/Routine.h"
#include "online/TesselConnectionSettings.h"

namespace game {

// From the first of `TesselConnectionSettings::URIs()` that answers, valid or not. It is awaited by the routine that
// holds `settings`.
Routine DownloadConnectionSettings(Shared<TesselConnectionSettings>* settings, void (*logFailure)(std::string_view));

}  // namespace game
