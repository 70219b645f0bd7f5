#pragma once

#include "models/TitleSettings.h"
#include "online/records/MatchTypes.h"

namespace game::Extensions {

// A match's reward for a player with so many trophies.
inline float Multiply(const TrophyBasedRewardMultiplier& reward, RewardGrade grade, int trophies, float rewardValue) {
  const FloatRange& range = grade == RewardGrade::Winner  ? reward.winnerMultiplier
                            : grade == RewardGrade::Loser ? reward.loserMultiplier
                                                          : reward.drawMultiplier;
  const MinMaxInt& bounds = reward.targetTrophies;
  return range.Lerp(MathX::InverseLerp(float(bounds.min), float(bounds.max), float(trophies))) * rewardValue;
}

}  // namespace game::Extensions
