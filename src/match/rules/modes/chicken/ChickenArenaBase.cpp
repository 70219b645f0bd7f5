#include "match/rules/modes/chicken/ChickenArenaBase.h"

#include "match/rules/PlayerData.h"

namespace game {

REGISTER(ChickenArenaBase);

bool ChickenArenaBase::IsOwnedBy(const PlayerData* player) const {
  return player && ownerId == (ownerType == GameplayType::Team ? player->TeamID() : player->NetId());
}

}  // namespace game
