#pragma once

#include <span>

#include "engine/base/List.h"
#include "engine/base/Text.h"

namespace engine {

// By which a backend knows the device again, and with it the player's account.
class DeviceIdentity {
 public:
  static Text Id();                    // made once and kept in the data folder, as is the key
  static bool IsId(const Text& text);  // what an id and a key look like: 32 hexadecimal digits

  // Proves that it is the device with that id. Its key is in `device_key` beside the id, and never leaves the device.
  static Bytes PublicKey();
  static Bytes Sign(std::span<const uint8_t> message);
};

}  // namespace engine
