/*
 * Collects what a Linux system and the world's settings tell about the machine, all of it while
 * DeviceFacts is being made. SystemFact reads the system's descriptive files, uname and sysconf
 * add to them, and Device::Application looks up the application's own facts in its content. A
 * system file that can't be opened just yields an empty text.
 */
#include "engine/world/Device.h"

#include <sys/utsname.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "engine/base/Environment.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/storage/Sha1.h"
#include "engine/world/DeviceIdentity.h"
#include "engine/world/Resources.h"
#include "engine/world/WorldSettings.h"

namespace engine {
namespace {

// What follows `name` in a file of the system that describes the machine line by line.
Text SystemFact(const char* file, std::string_view name = "") {
  std::ifstream lines(file);
  // An empty name fits the first line, and without a colon npos + 1 is 0, so that line is kept
  // whole.
  for (std::string line; std::getline(lines, line);)
    if (line.starts_with(name)) return Text(line.substr(std::min(line.find(':') + 1, line.size()))).Trim();
  return "";
}

// Machines may share a name, or, where one was made from the other, the number.
Text PlaceOf(const std::filesystem::path& folder, const char* machine) {
  constexpr int kLength = 12;
  std::error_code ignored;
  // The canonical path makes one folder give one place, whether it is reached by a link or not.
  const Text place = SystemFact("/etc/machine-id") + "/" + machine + "/" +
                     Text(std::filesystem::weakly_canonical(folder, ignored).string());
  return Sha1(place.View()).Cut(kLength);
}

Text SystemLanguage() {
  // The first that is set wins, in the order that POSIX gives them.
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (Text locale = Environment(name); !locale.IsEmpty())  // "de_DE.UTF-8"
      return locale.StartsWith("C") || locale == "POSIX" ? "en" : locale.Split('.')[0].Split('_')[0];
  return "en";
}

}  // namespace

DeviceFacts::DeviceFacts() {
  const WorldSettings& settings = *WorldSettings::Current;
  id = DeviceIdentity::Id();
  utsname names{};
  uname(&names);
  place = PlaceOf(settings.data, names.nodename);
  system = Format("{0} {1}", names.sysname, names.release);
  model = SystemFact("/sys/class/dmi/id/product_name");
  processor = SystemFact("/proc/cpuinfo", "model name");
  if (processor.IsEmpty()) processor = names.machine;  // ARM's have no name there
  // atoi drops the fraction, and a missing line gives 0.
  processorMhz = std::atoi(SystemFact("/proc/cpuinfo", "cpu MHz").c_str());
  processorCount = int(std::thread::hardware_concurrency());
  // Multiplied in 64 bits: 4194304 pages of 4096 bytes are 16384 MB, too many bytes for an int.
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

}  // namespace engine
