#pragma once

namespace game {

// The preferences that belong to the device, whoever plays on it: language, volumes, picture quality and the like.
class DeviceSettings {
 public:
  static void ForgetAllOthers();  // what was kept for a player
};

}  // namespace game
