#pragma once

#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"

namespace engine {

// What the program runs on, as found at the first look. Tests may change it.
struct DeviceFacts {
  DeviceFacts();

  Text id;     // DeviceIdentity's
  Text place;  // tells that folder on this machine from its copies, which have the same id
  Text model, system, processor;
  Text type = "Desktop";
  Text platform = "Android";  // as everyone outside knows it
  Text language;              // "en"
  int processorCount = 0, processorMhz = 0, memoryMb = 0;
  bool hasAccelerometer = false, hasGyroscope = false, hasLocation = false;

  struct {  // filled by whoever opens the window
    bool isPresent = false, isMultiThreaded = false;
    Text name, type;
    int id = 0, memoryMb = 0, shaderLevel = 0, samples = 0;  // the latter at most, for each pixel
  } graphics;

  Text version, identifier;  // the application's, from content/application.json
  Text launchAddress;        // of the link that started it: -link ADDRESS
};

class Device {
 public:
  static inline PerWorld<DeviceFacts> Facts;
  static Text Application(const char* fact);  // for who is no device with an id of its own, such as a backend
  static bool HasGraphics() { return Facts->graphics.isPresent; }
};

}  // namespace engine
