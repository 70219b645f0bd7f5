#include "models/SuperpowerConfig.h"

#include "models/SharedCatalog.h"

namespace game {

REGISTER(EnergyConfig);
REGISTER(SuperpowerUIConfig);
REGISTER(SuperpowerConfig);
REGISTER(ProgressiveSuperpower);

Shared<SuperpowerConfig> SuperpowerConfig::Get(const Text& heroId, int level) {
  if (SharedCatalog::Heroes->IsEmpty()) return {};
  const List<ProgressiveSuperpower>& powers = (*SharedCatalog::Heroes)[heroId]->customData->superpower;
  for (int i = powers.Count(); i-- > 0;)
    if (powers[i].requiredLvl <= level) return powers[i].config;
  return {};
}

}  // namespace game
