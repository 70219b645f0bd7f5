#pragma once

#include <span>

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"

namespace engine {

// What the program runs on, as found at the first look. Tests may change it.
struct DeviceFacts {
  DeviceFacts();

  Text id;     // made once and kept in the data folder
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
  static bool IsId(const Text& text);         // what an id and a key look like: 32 hexadecimal digits
  static bool HasGraphics() { return Facts->graphics.isPresent; }

  // Proves that it is the device with that id. Its key is in `device_key` beside the id, and never leaves the device.
  static Bytes PublicKey();
  static Bytes Sign(std::span<const uint8_t> message);

  static Text Environment(const char* name);  // absent when it isn't set

  // A request returns at once; the player answers later. Here nobody has to be asked, but in a driven world the test
  // answers.
  static bool HasPermission(const Text& name);
  static void RequestPermission(const Text& name);
  static void SetPermission(const Text& name, bool granted);
  static inline PerWorld<Event<Text>> OnPermissionRequested;

  static Text Clipboard();  // asked for anew each time, since other programs fill it, too
  static void SetClipboard(const Text& text);
  static inline PerWorld<std::function<Text()>> ReadClipboard;  // the window's; else it has what the game has set
  static inline PerWorld<Event<Text>> OnClipboardSet;           // the window passes it on

  // In the system's browser; http and https only. A driven world only remembers it.
  static void OpenUrl(const Text& url, const Callback<>& onFailure = {});
  static inline PerWorld<List<Text>> OpenedUrls;
};

}  // namespace engine
