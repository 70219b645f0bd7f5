/*
 * Registers the records for weighted drops, wheel presets and precalculated chest rewards.
 */
#include "models/DropBucket.h"

namespace game {

REGISTER(DropItem);
REGISTER(DropBucket);
REGISTER(DropBucketCollection);
REGISTER(WheelspinSlot);
REGISTER(WheelspinPreset);
REGISTER(PrecalculatedChestReward);

}  // namespace game
