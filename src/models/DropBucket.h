#pragma once

#include "models/Fresh.h"
#include "models/MinMax.h"

namespace game {

enum class DropBucketType { Default, LockedItemsOnly };  // the latter: what the player doesn't have yet
ENUM_NAMES(DropBucketType, Default, LockedItemsOnly)

struct DropItem {
  DESCRIBED(DropItem)
  FIELD(id, Text);
  FIELD(weight, int) = 1;
  FIELD(amount, MinMaxInt) = {1, 1};
  FIELD(expireDuration, int) = 0;  // 0: never

  DropItem Clone() const { return *this; }
};

// Items to draw from, by weight.
struct DropBucket {
  DESCRIBED(DropBucket)
  FIELD(type, DropBucketType) = DropBucketType::Default;
  FIELD(source, Text);  // a list of items that the backend keeps
  FIELD(chance, float) = 1;
  FIELD(quantity, MinMaxInt) = {1, 1};
  FIELD(drops, List<DropItem>) = Fresh;
};

struct DropBucketCollection {
  DESCRIBED(DropBucketCollection)
  FIELD(buckets, List<DropBucket>) = Fresh;
};

struct WheelspinSlot {
  DESCRIBED(WheelspinSlot)
  FIELD(spinWeight, float) = 100;
  FIELD(slot, Shared<DropBucket>);
};

struct WheelspinPreset {
  DESCRIBED(WheelspinPreset)
  FIELD(slots, List<Shared<WheelspinSlot>>) = {{}, {}, {}, {}, {}, {}, {}, {}};
  FIELD(fallback, Shared<WheelspinSlot>);                    // for a slot that gives nothing
  FIELD(requiredAds, List<int>) = {1, 2, 3, 4, 5, 6, 7, 8};  // for each turn, or:
  FIELD(requiredGems, List<int>) = {10, 20, 30, 40, 50, 60, 70, 80};
};

struct PrecalculatedChestReward {
  DESCRIBED(PrecalculatedChestReward)
  FIELD(requiredChestPoints, List<int>);
  FIELD(buckets, List<DropBucket>) = Fresh;
};

}  // namespace game
