#pragma once

#include "models/DropBucket.h"
#include "models/TheoreticalItem.h"

namespace game {

struct BattlePassDateRange {
  DESCRIBED(BattlePassDateRange)
  FIELD(fromUtc, int64_t) = 0;  // milliseconds
  FIELD(toUtc, int64_t) = 0;

  bool IsIn(int64_t utcTime) const { return fromUtc < utcTime && utcTime < toUtc; }
};

struct BattlePassRewardItem {
  DESCRIBED(BattlePassRewardItem)
  FIELD(id, Text);
  FIELD(amount, int) = 1;
  FIELD(scale, float) = 0;  // of its picture

  TheoreticalItem ToTheoreticalItem() const { return {id, amount}; }
};

struct BattlePassTire {
  DESCRIBED(BattlePassTire)
  FIELD(keys, int) = 0;  // in all, to reach it
  FIELD(free, BattlePassRewardItem);
  FIELD(premium, BattlePassRewardItem);
};

// A season.
struct BattlePass {
  DESCRIBED(BattlePass)
  FIELD(id, Text);
  FIELD(price, float) = 0;  // of the premium track
  FIELD(storeCurrency, StoreCurrency) = StoreCurrency::GE;
  FIELD(bannerUrl, Text);
  FIELD(freeBackgroundColor, Text);
  FIELD(premiumBackgroundColor, Text);
  FIELD(keysPerExtraTire, int) = 0;
  FIELD(timeRanges, List<BattlePassDateRange>) = Fresh;
  FIELD(tires, List<BattlePassTire>) = Fresh;
  FIELD(extraTires, List<DropBucket>) = Fresh;  // what each reward behind the last tire is drawn from

  bool HasExtraTires() const { return keysPerExtraTire > 0 && !extraTires.IsEmpty(); }
};

}  // namespace game
