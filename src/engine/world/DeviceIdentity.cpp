#include "engine/world/DeviceIdentity.h"

#include <random>

#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/Signature.h"
#include "engine/world/Breakdown.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

constexpr int kIdLength = 32;

Text NewId() {
  std::random_device random;  // not the world's numbers: worlds of one seed are still different devices
  std::string id;
  for (int i = 0; i < 4; ++i) {
    char part[9];
    std::snprintf(part, sizeof(part), "%08x", random());
    id += part;
  }
  return id;
}

Text ReadId(const char* file) {
  Text text;
  Guard("the device's id", [&] {
    try {
      if (std::filesystem::exists(Files::DataFolder() / file)) text = Files::ReadText(file, 2 * kIdLength).Trim();
    } catch (const DeviceFault& fault) {
      Breakdown::End(fault);
      throw;
    }
  });
  return text;
}

Text FirstId(std::initializer_list<Text> known) {
  auto id = std::ranges::find_if(known, &DeviceIdentity::IsId);
  return id == known.end() ? NewId() : *id;
}

// One that the device doesn't let the game read is no reason for another account.
void WriteId(const char* file, const Text& id, const Text& former) {
  if (id != former && Breakdown::Current->trouble == DeviceTrouble::None)
    Guard("the device's id", [&] { Files::WriteText(file, id); });
}

// The player's account hangs on it, so it is kept twice: in a file of its own and in the preferences.
Text KeptId() {
  constexpr const char* kName = "device_id";
  Text inFile = ReadId(kName), id = FirstId({inFile, Preferences::GetText(kName)});
  WriteId(kName, id, inFile);
  Preferences::SetText(kName, id);
  return id;
}

// So does it hang on this one. Two files have it and nothing else: preferences are wiped, and others may read them.
struct DeviceKey {
  DeviceKey() {
    constexpr const char *kName = "device_key", *kCopy = "device_key_copy";
    if (WorldSettings::Current->data.empty()) return;  // nothing outlives this world
    Text first = ReadId(kName), second = ReadId(kCopy);
    text = FirstId({first, second});
    WriteId(kName, text, first);
    WriteId(kCopy, text, second);
  }
  Text text = NewId();
};
PerWorld<DeviceKey> s_Key;

}  // namespace

Text DeviceIdentity::Id() {
  Text id = KeptId();
  *s_Key;  // they are made together, and may be copied to another folder together
  return id;
}

bool DeviceIdentity::IsId(const Text& text) {
  return text.Size() == kIdLength && text.View().find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos;
}

Bytes DeviceIdentity::PublicKey() { return Signature::PublicHalf(s_Key->text); }

Bytes DeviceIdentity::Sign(std::span<const uint8_t> message) { return Signature::Make(s_Key->text, message); }

}  // namespace engine
