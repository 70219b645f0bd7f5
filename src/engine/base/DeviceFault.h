#pragma once

#include "engine/base/Fault.h"

namespace engine {

// What only the player can mend, on his device.
enum class DeviceTrouble { None, NoRoom, NoFolder, NoAccess, InUse, DamagedSave, LaterSave, DamagedGame };

struct DeviceFault : FileFault {
  DeviceFault(DeviceTrouble trouble, std::string message) : FileFault(std::move(message)), trouble(trouble) {}
  DeviceTrouble trouble;
};

}  // namespace engine
