#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "online/records/MatchTypes.h"
#include "online/records/Volumes.h"

namespace game {

class ChickenObject;
class PlayerData;

// The pen of a team, or of one player, for the chickens that they bring. Its walls lie on the layer Pen, so heroes of
// any size walk through them.
class ChickenArenaBase : public MonoSpawnable<ChickenArenaBase> {
  DESCRIBED(ChickenArenaBase, MonoSpawnable<ChickenArenaBase>)

 public:
  static Ref<ChickenArenaBase> FindByOwner(uint32_t ownerId);

  FIELD(ownerType, GameplayType) = GameplayType::Team;
  FIELD(ownerId, uint32_t) = 0;  // a team's id, or the network id of a player's record
  FIELD(boxVolume, BoxVolume);   // in the world
  FIELD(centerOffset, Vector3);
  FIELD(colliderThickness, float) = 0.05f;       // a chicken has left only so much farther out than it entered
  FIELD(collisionCheckInterval, float) = 0.05f;  // seconds
  FIELD(centerToTransformOnAwake, bool) = true;

  bool IsOwnedBy(const PlayerData* player) const;
  void CenterToTransform();
  void SetChickenOwner(ChickenObject* chicken, uint32_t ownerId);  // host; 0: it has left

  void OnEachFrame() override;

 private:
  void OnInitialized() override;
  void Check(ChickenObject& chicken);

  double nextCheckTimestamp = 0;  // game time
};

}  // namespace game
