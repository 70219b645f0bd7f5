#include "app/CommandLine.h"

#include <arpa/inet.h>
#include <unistd.h>

#include <charconv>
#include <filesystem>

#include "backend/local/accounts/Countries.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "engine/web/LocalNetwork.h"
#include "engine/world/Scenes.h"
#include "models/ShippedData.h"
#include "online/records/HostedModes.h"
#include "services/Fleet.h"

namespace game::CommandLine {
namespace {

using namespace engine;

// ---- Values. Each check says what it wants in place of this one, or nothing when it is content.

using Check = Text (*)(std::string_view value);

template <class Number>
bool IsWithin(std::string_view value, Number least, Number most = std::numeric_limits<Number>::max()) {
  Number number{};
  auto [end, fault] = std::from_chars(value.begin(), value.end(), number);
  return fault == std::errc() && end == value.end() && number >= least && number <= most;
}

Text OneOf(const List<Text>& names, std::string_view value) {
  if (names.Contains(value)) return {};
  Text all;
  for (const Text& name : names) all += (all.IsEmpty() ? "one of " : ", ") + name;
  return all;
}

Text Any(std::string_view) { return {}; }
Text Count(std::string_view value) { return IsWithin(value, 1) ? "" : "a whole number above 0"; }
Text Seed(std::string_view value) { return IsWithin<uint64_t>(value, 0) ? "" : "a whole number"; }
Text Duration(std::string_view value) { return IsWithin(value, 0.0) ? "" : "a number of seconds"; }
Text Quality(std::string_view value) { return OneOf({"0", "1", "2"}, value); }
Text Port(std::string_view value) { return IsWithin<uint16_t>(value, 1) ? "" : "a port from 1 to 65535"; }

Text FreePort(std::string_view value) {
  if (Text wanted = Port(value); !wanted.IsEmpty()) return wanted;
  return LocalNetwork::IsUdpPortFree(uint16_t(std::stoi(std::string(value)))) ? "" : "a port that is free";
}

// As players name it to reach the backend, which speaks IPv4 only.
Text Host(std::string_view value) {
  auto isOfName = [](char c) { return std::isalnum(uint8_t(c)) || c == '.' || c == '-' || c == '_'; };
  bool isInDigits = value.find_first_not_of("0123456789.") == value.npos;
  in_addr address{};
  bool isGood = isInDigits ? inet_pton(AF_INET, std::string(value).c_str(), &address) == 1 && address.s_addr != 0
                           : std::ranges::all_of(value, isOfName);
  return isGood ? "" : "a name or an IPv4 address without a port, such as 203.0.113.20";
}

Text HostAndPort(std::string_view value) {
  size_t colon = value.rfind(':');
  bool isGood =
      colon != value.npos && Host(value.substr(0, colon)).IsEmpty() && Port(value.substr(colon + 1)).IsEmpty();
  return isGood ? "" : "a name or an IPv4 address with its port, such as 192.168.1.20:7000";
}

Text Size(std::string_view value) {
  auto isSide = [](std::string_view side) { return IsWithin(side, 16, 8192); };
  size_t by = value.find('x');
  bool isGood = by != value.npos && isSide(value.substr(0, by)) && isSide(value.substr(by + 1));
  return isGood ? "" : "a size such as 1280x720";
}

Text Country(std::string_view value) {
  return tessel::CountryNamed(value) != tessel::CountryNamed("") ? "" : "a country's two letters, such as DE";
}

Text File(std::string_view value) {
  std::error_code none;
  return std::filesystem::is_regular_file(value, none) ? "" : "a file that exists";
}

Value::Object ReadSwitches(std::string_view file) {
  Value settings = ParseJson(Files::ReadText(std::filesystem::current_path() / file));
  if (!settings.AsObject()) throw FormatFault("it isn't written in braces");
  return *settings.AsObject();
}

Text Readable(const char* what, FunctionRef<void()> read) {
  try {
    read();
    return {};
  } catch (const std::exception& fault) { return Format("{0} in JSON ({1})", what, fault.what()); }
}

Text Switches(std::string_view value) {
  if (Text wanted = File(value); !wanted.IsEmpty()) return wanted;
  return Readable("a file with settings", [=] { ReadSwitches(value); });
}

Text Allocation(std::string_view value) {
  return Readable("a match", [=] { FromJson<services::FleetAllocation>(value); });
}

// One that isn't there yet is made.
Text Folder(std::string_view value) {
  std::error_code none;
  std::filesystem::create_directories(value, none);
  bool isGood = std::filesystem::is_directory(value, none) && access(std::string(value).c_str(), W_OK) == 0;
  return isGood ? "" : "a folder that can be written";
}

Text Scene(std::string_view value) { return OneOf(Scenes::Names(), value); }

Text Mode(std::string_view value) {
  List<Text> ids;
  for (const tessel::HostedMode& mode : HostedModes(ShippedData::TitleData())) ids.Add(mode.id);
  return OneOf(ids, value);
}

Text ArenaFor(std::string_view modeId, std::string_view value) {
  std::vector<tessel::HostedMode> modes = HostedModes(ShippedData::TitleData());
  auto mode = std::ranges::find(modes, Text(modeId), &tessel::HostedMode::id);
  return mode == modes.end() ? Text() : OneOf(mode->scenes, value);
}

// ---- Flags

struct Flag {
  std::string_view name, value;  // without a value it stands alone
  Check check;
  std::string_view needs;  // another flag, without which it would do nothing
  std::string_view help;
};

constexpr Flag kForPlayers[] = {
    {"-mode", "ID", Mode, {}, "match after match, without the menu: brawl, crown, chicken, football or race"},
    {"-scene", "NAME", Scene, {}, "the scene to start with; with -mode or -batchmode the arena"},
    {"-data", "FOLDER", Folder, {}, "where preferences and files are kept"},
    {"-size", "WIDTHxHEIGHT", Size, {}, "of the window"},
    {"-quality", "N", Quality, {}, "0 is the fastest picture, 2 the finest; it is kept"},
    {"-anyhero", {}, {}, {}, "gives a new player a hero, and the whole menu without a guide; kept for that account"},
    {"-help", {}, {}, {}, "this list; also --help"},
};

constexpr Flag kForFriends[] = {
    {"-backend", "PORT", Port, {}, "serves the backend there, and starts a server for each match at the ports above"},
    {"-address", "HOST", Host, "-backend",
     "how players outside reach this machine, where its own address isn't enough"},
    {"-country", "CODE", Country, "-backend", "where its new players live, such as DE"},
    {"-endpoint", "HOST:PORT", HostAndPort, {}, "uses that backend"},
    {"-batchmode", {}, {}, {}, "hosts matches for others, without display, sound or touch"},
    {"-port", "N", FreePort, {}, "the port on which a host listens; 7777 with -batchmode"},
    {"-join", "HOST:PORT", HostAndPort, {}, "plays on that host, without the menu"},
};

constexpr Flag kForStandIns[] = {
    {"-link", "ADDRESS", Any, {}, "the link that opened the game"},
    {"-games", "NAME", Any, {}, "the device's account with the platform's games services"},
    {"-social", "NAME", Any, {}, "who is logged in with the social network"},
    {"-allocate", "JSON", Allocation, "-batchmode", "the match for which the fleet's manager chooses this server"},
};

constexpr Flag kForDevelopers[] = {
    {"-dev", {}, {}, {}, "adds the developers' panels"},
    {"-switches", "FILE", Switches, "-scene", "hosts a match in that arena, with the test switches in the file"},
    {"-watchserver", {}, {}, {}, "shows the log and the figures of the match's server"},
    {"-admitdevs", {}, {}, {}, "as a host: gives those also to clients on other machines"},
    {"-sprites", "FILE", File, {}, "saves a PNG of each object that the file names, and ends; no display is needed"},
    {"-selfplay", {}, {}, {}, "the game plays itself, with an account of its own"},
    {"-rounds", "N", Count, "-selfplay", "ends after so many matches, or a standstill; the exit code tells of faults"},
    {"-nowindow", {}, {}, "-selfplay", "needs no display, and draws nothing"},
    {"-together", {}, {}, "-selfplay", "waits for another player of the backend, instead of playing alone"},
    {"-record", {}, {}, {}, "films the camera, a file for each menu and match"},
    {"-seed", "N", Seed, {}, "the same random numbers in every run"},
    {"-picture", "FILE", Any, {}, "saves how the game looks after a second, as a PNG, and ends; no display is needed"},
    {"-after", "SECONDS", Duration, "-picture", "lets the picture wait"},
};

constexpr std::pair<std::string_view, std::span<const Flag>> kGroups[] = {
    {"Playing", kForPlayers},
    {"With others", kForFriends},
    {"In place of outside services", kForStandIns},
    {"For developers", kForDevelopers},
};

// Of these the one would go unheard.
constexpr std::pair<std::string_view, std::string_view> kRivals[] = {
    {"-join", "-batchmode"},   {"-join", "-selfplay"},     {"-join", "-mode"},     {"-join", "-backend"},
    {"-endpoint", "-backend"}, {"-batchmode", "-backend"}, {"-switches", "-mode"},
};

const Flag* Find(std::string_view name) {
  for (const auto& [title, flags] : kGroups)
    if (auto flag = std::ranges::find(flags, name, &Flag::name); flag != flags.end()) return &*flag;
  return nullptr;
}

Text Wrong(std::string_view what, const Text& wanted, std::string_view value) {
  return wanted.IsEmpty() ? Text() : Format("{0} takes {1}, not \"{2}\".", what, wanted, value);
}

Text ComplaintOfEachFlag(const WorldSettings& settings) {
  for (auto word = settings.arguments.begin(), end = settings.arguments.end(); word != end; ++word) {
    const Flag* flag = Find(*word);
    if (!flag) return Format("There is no flag \"{0}\". --help lists them all.", *word);
    if (!flag->needs.empty() && !settings.HasArgument(flag->needs))
      return Format("{0} only works with {1}.", flag->name, flag->needs);
    if (flag->value.empty()) continue;
    if (++word == end || Find(*word)) return Format("{0} must be followed by {1}.", flag->name, flag->value);
    if (Text wrong = Wrong(flag->name, flag->check(*word), *word); !wrong.IsEmpty()) return wrong;
  }
  return {};
}

Text ComplaintOfRivals(const WorldSettings& settings) {
  for (auto [one, other] : kRivals)
    if (settings.HasArgument(one) && settings.HasArgument(other))
      return Format("{0} and {1} exclude each other.", one, other);
  return {};
}

Text ComplaintOfArena(std::string_view mode, std::string_view scene) {
  return scene.empty() ? Text() : Wrong(Format("For {0}, -scene", mode).View(), ArenaFor(mode, scene), scene);
}

// The mode that the test switches choose, as "Modes/Crown"; none when they leave it to the arena.
Text ModeOfSwitches(const std::string& file) {
  const Value tool = Value(ReadSwitches(file))["components"]["GameplayTestTool"]["selectedGameMode"];
  return tool.AsText() ? tool.AsText()->Replace("Modes/", "").ToLower() : Text();
}

}  // namespace

Text Help() {
  constexpr size_t kColumn = 23;
  Text help = "A brawl of simulated heroes.\n";
  for (const auto& [title, flags] : kGroups) {
    help += Format("\n{0}:\n", title);
    for (const Flag& flag : flags) {
      std::string usage = Format("  {0} {1}", flag.name, flag.value).Str();
      usage.resize(kColumn, ' ');
      help += flag.needs.empty() ? Format("{0}{1}\n", usage, flag.help)
                                 : Format("{0}with {1}: {2}\n", usage, flag.needs, flag.help);
    }
  }
  return help;
}

Text Complaint(const WorldSettings& settings) {
  if (Text complaint = ComplaintOfEachFlag(settings); !complaint.IsEmpty()) return complaint;
  if (Text complaint = ComplaintOfRivals(settings); !complaint.IsEmpty()) return complaint;
  if (std::string allocation = settings.ArgumentAfter("-allocate"); !allocation.empty()) {
    auto match = FromJson<services::FleetAllocation>(allocation);
    return ComplaintOfArena(match.mode.ToLower(), match.scene);
  }
  std::string mode = settings.ArgumentAfter("-mode"), scene = settings.ArgumentAfter("-scene");
  if (mode.empty() && settings.HasArgument("-batchmode")) mode = "brawl";
  if (std::string file = settings.ArgumentAfter("-switches"); !file.empty()) mode = ModeOfSwitches(file).Str();
  return ComplaintOfArena(mode, scene);
}

}  // namespace game::CommandLine
