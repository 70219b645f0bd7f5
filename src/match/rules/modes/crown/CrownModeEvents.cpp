/*
 * Finds the crown event hub in the scenes, and raises owner changes with the ids turned into
 * player records.
 */
#include "match/rules/modes/crown/CrownModeEvents.h"

#include "engine/world/Scenes.h"
#include "match/players/PlayerData.h"

namespace game {

REGISTER(CrownModeEvents);

bool CrownModeEvents::HasInstance() { return bool(Scenes::Find<CrownModeEvents>()); }

Ref<CrownModeEvents> CrownModeEvents::Instance() {
  Ref<CrownModeEvents> hub = Scenes::Find<CrownModeEvents>();
  // Only logs: the empty reference is still returned, so callers must check it.
  if (!hub) Log::Error("KingModeEvents instance is not found");
  return hub;
}

void CrownModeEvents::RaiseOnCrownOwnerChanged(uint32_t newOwnerId, uint32_t oldOwnerId, CrownObject* crown) {
  OnCrownOwnerChanged->RaiseGuarded(PlayerData::Find(newOwnerId), PlayerData::Find(oldOwnerId), crown);
}

}  // namespace game
