#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "online/records/MatchTypes.h"

namespace game {

class PlayerData;

// The pen of a team, or of one player, for the chickens that they bring.
class ChickenArenaBase : public MonoSpawnable<ChickenArenaBase> {
  DESCRIBED(ChickenArenaBase, MonoSpawnable<ChickenArenaBase>)

 public:
  FIELD(ownerType, GameplayType) = GameplayType::Team;
  FIELD(ownerId, uint32_t) = 0;  // a team's id, or the network id of a player's record

  bool IsOwnedBy(const PlayerData* player) const;
};

}  // namespace game
