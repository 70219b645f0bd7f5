/*
 * Picks a hero's power for a level and logs settings that their type doesn't know.
 */
#include "models/SuperpowerConfig.h"

#include "models/SharedCatalog.h"

namespace game {

REGISTER(EnergyConfig);
REGISTER(SuperpowerUIConfig);
REGISTER(SuperpowerConfig);
REGISTER(ProgressiveSuperpower);

Shared<SuperpowerConfig> SuperpowerConfig::Get(const Text& heroId, int level) {
  if (SharedCatalog::Heroes->IsEmpty()) return {};
  // The hero must be listed and have customData, as only an empty list is handled above.
  const List<ProgressiveSuperpower>& powers = (*SharedCatalog::Heroes)[heroId]->customData->superpower;
  // Expects rising levels: with 1, 5 and 10, level 7 takes the power from 5.
  for (int i = powers.Count(); i-- > 0;)
    if (powers[i].requiredLvl <= level) return powers[i].config;
  return {};
}

// A misspelt setting would keep its usual value without a word.
void SuperpowerConfig::WarnOfUnknown(const ClassInfo& settings, const Text& json) const {
  const Value tree = ParseJson(json);
  if (!tree.AsObject()) return;
  for (const auto& [name, value] : *tree.AsObject())
    if (!settings.FindMember(name)) Log::Warning(Format("{0}: {1} has no member \"{2}\".", id, settings.name, name));
}

}  // namespace game
