/*
 * Warns in the log when a game that wants to log in has another version than this backend. Compare
 * turns both versions into lists of numbers, while m_Told and m_Lines keep the warnings few,
 * whatever strangers send.
 */
#include "backend/local/accounts/GameVersions.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/world/Device.h"
#include "foundation/core/Tools.h"

namespace game::tessel {
namespace {

constexpr int kMostLines = 2;
constexpr size_t kMostTold = 100;

// "1.10.2" as numbers; empty when it is no version.
std::vector<uint16_t> PartsOf(const Text& version) {
  std::vector<uint16_t> parts;
  if (version.Size() > 20 || version.View().find_first_not_of("0123456789.") != std::string_view::npos) return parts;
  for (const Text& part : version.Split('.')) {
    auto number = Tools::ParseNumber<uint16_t>(part);
    if (!number) return {};
    parts.push_back(*number);
  }
  return parts;
}

}  // namespace

void GameVersions::Compare(const Text& version, const Text& address) {
  const Text ours = Device::Application("version");
  const auto parts = PartsOf(version), own = PartsOf(ours);
  if (parts.empty() || parts == own) return;
  // Take is asked last, so that an address which has been told of already uses up nothing of the
  // pace.
  if (m_Told.contains(address) || m_Told.size() >= kMostTold || !m_Lines.Take(1, kMostLines)) return;
  m_Told.insert(address);
  // Vectors compare number by number: 1.9.5 is older than 1.10.2, since 9 < 10, where texts would
  // say the opposite.
  const bool isOlder = parts < own;
  Log::Warning(Format("Somebody from {0} has version {1} of the game, which is {2} than this backend's {3}. {4}",
                      address, version, isOlder ? "older" : "newer", ours,
                      isOlder ? "He must update his." : "Update this one."));
}

}  // namespace game::tessel
