#include "engine/world/Device.h"

#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <random>
#include <thread>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Post.h"
#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/Sha1.h"
#include "engine/storage/Signature.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Resources.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

PerWorld<Set<Text>> s_Permissions;
PerWorld<Text> s_Clipboard;

// What follows `name` in a file of the system that describes the machine line by line.
Text SystemFact(const char* file, std::string_view name = "") {
  std::ifstream lines(file);
  for (std::string line; std::getline(lines, line);)
    if (line.starts_with(name)) return Text(line.substr(std::min(line.find(':') + 1, line.size()))).Trim();
  return "";
}

// Machines may share a name, or, where one was made from the other, the number.
Text PlaceOf(const std::filesystem::path& folder, const char* machine) {
  constexpr int kLength = 12;
  std::error_code ignored;
  const Text place = SystemFact("/etc/machine-id") + "/" + machine + "/" +
                     Text(std::filesystem::weakly_canonical(folder, ignored).string());
  return Sha1(place.View()).Cut(kLength);
}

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
  auto id = std::ranges::find_if(known, &Device::IsId);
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

Text SystemLanguage() {
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (Text locale = Device::Environment(name); !locale.IsEmpty())  // "de_DE.UTF-8"
      return locale.StartsWith("C") || locale == "POSIX" ? "en" : locale.Split('.')[0].Split('_')[0];
  return "en";
}

}  // namespace

DeviceFacts::DeviceFacts() {
  const WorldSettings& settings = *WorldSettings::Current;
  id = KeptId();
  *s_Key;  // they are made together, and may be copied to another folder together
  utsname names{};
  uname(&names);
  place = PlaceOf(settings.data, names.nodename);
  system = Format("{0} {1}", names.sysname, names.release);
  model = SystemFact("/sys/class/dmi/id/product_name");
  processor = SystemFact("/proc/cpuinfo", "model name");
  if (processor.IsEmpty()) processor = names.machine;  // ARM's have no name there
  processorMhz = std::atoi(SystemFact("/proc/cpuinfo", "cpu MHz").c_str());
  processorCount = int(std::thread::hardware_concurrency());
  memoryMb = int(int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGE_SIZE) >> 20);
  language = settings.driven ? "en" : SystemLanguage();
  launchAddress = settings.ArgumentAfter("-link");
  version = Device::Application("version");
  identifier = Device::Application("identifier");
}

Text Device::Application(const char* fact) {
  Text value;
  if (auto file = Resources::Load<TextAsset>("application"))
    Guard("application.json", [&] { value = ParseJson(file->text)[fact].ToText(); });
  return value;
}

bool Device::IsId(const Text& text) {
  return text.Size() == kIdLength && text.View().find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos;
}

Bytes Device::PublicKey() { return Signature::PublicHalf(s_Key->text); }

Bytes Device::Sign(std::span<const uint8_t> message) { return Signature::Make(s_Key->text, message); }

Text Device::Environment(const char* name) { return std::getenv(name); }

bool Device::HasPermission(const Text& name) {
  return !WorldSettings::Current->driven || s_Permissions->Contains(name);
}

void Device::RequestPermission(const Text& name) { OnPermissionRequested->RaiseGuarded(name); }

void Device::SetPermission(const Text& name, bool granted) {
  if (granted)
    s_Permissions->Add(name);
  else
    s_Permissions->Remove(name);
}

Text Device::Clipboard() { return *ReadClipboard ? (*ReadClipboard)() : *s_Clipboard; }

void Device::SetClipboard(const Text& text) {
  *s_Clipboard = text;
  OnClipboardSet->RaiseGuarded(text);
}

void Device::OpenUrl(const Text& url, const Callback<>& onFailure) {
  Text lower = url.ToLower();
  if (!lower.StartsWith("https://") && !lower.StartsWith("http://")) {
    Log::Warning("Not opened, as it is no web address: " + url);
    return onFailure();
  }
  OpenedUrls->Add(url);
  if (WorldSettings::Current->driven) return;

  const char* arguments[] = {"xdg-open", url.c_str(), nullptr};
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_addclosefrom_np(&actions, 3);  // a browser keeps no connection of the game open
  pid_t opener;
  int error = posix_spawnp(&opener, arguments[0], &actions, nullptr, const_cast<char**>(arguments), environ);
  posix_spawn_file_actions_destroy(&actions);
  if (error) {
    Log::Error(Format("{0} can't be opened: {1}", url, std::strerror(error)));
    return onFailure();
  }
  auto hasFailed = [opener, start = std::chrono::steady_clock::now()] {
    constexpr std::chrono::seconds kLongestSearch(10);  // for a browser; later its own end is told
    int status = 0;
    waitpid(opener, &status, 0);
    return status != 0 && std::chrono::steady_clock::now() - start < kLongestSearch;
  };
  Workers::RunBlocking(nullptr, hasFailed, [=](const std::optional<bool>& failed) {
    if (failed.value_or(false)) onFailure();
  });
}

}  // namespace engine
