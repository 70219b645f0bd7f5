#include "match/rules/modes/football/Goalpost.h"

#include "engine/world/Object.h"

namespace game {

REGISTER(Goalpost);

Ref<Goalpost> Goalpost::Find(uint8_t teamId) {
  for (Goalpost& goal : *Spawned)
    if (goal.teamId == teamId) return &goal;
  return {};
}

Ref<Goalpost> Goalpost::FindOpposer(uint8_t teamId) {
  for (Goalpost& goal : *Spawned)
    if (goal.teamId != teamId) return &goal;
  return {};
}

}  // namespace game
