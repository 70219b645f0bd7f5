#include "missions/MissionExtensions.h"

#include "engine/base/Log.h"
#include "online/records/MissionBucket.h"

namespace game::MissionExtensions {

float ProgressNormalized(const tessel::Mission& mission) {
  return mission.target > 0 ? float(mission.progress) / float(mission.target) : 1;
}

bool TryGetNumberParameter(const tessel::Mission& mission, int& value, const Text& key, bool printErrors) {
  const Text* text = mission.parameters.Find(key);
  std::optional<int> number = text ? Tools::ParseNumber<int>(*text) : std::nullopt;
  value = number.value_or(0);
  if (!number && printErrors)
    Log::Error(text ? "Unable to parse: " + *text + " to integer"
                    : "Key: " + key + " does not exist in mission parameters");
  return number.has_value();
}

bool IsImpossible(const MissionGenerator& generator) {
  using enum MissionGenerator::SelectionFilter;
  auto wantsLocked = [](auto filter) { return filter == AllLocked || filter == RandomLocked || filter == FirstLocked; };
  return wantsLocked(generator.selectHero) || wantsLocked(generator.selectMode);
}

}  // namespace game::MissionExtensions
