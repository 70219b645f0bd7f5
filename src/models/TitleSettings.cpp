/*
 * Registers the types of the title settings and builds the default reward for a friend who joined.
 */
#include "models/TitleSettings.h"

namespace game {

REGISTER(Secret);
REGISTER(AdUnit);
REGISTER(MediationSettings);
REGISTER(AdSettings);
REGISTER(LeaderboardSettings::LeaderboardReward);
REGISTER(LeaderboardSettings);
REGISTER(BonusRewardLimits);
REGISTER(TrophyBasedRewardMultiplier);
REGISTER(ProgressSettings);
REGISTER(OfferSettings);
REGISTER(AnalyticsSettings);
REGISTER(OtherSettings);
REGISTER(VoiceChatSettings);
REGISTER(RoomSettings);
REGISTER(VersionSettings);
REGISTER(PingSetting);
REGISTER(TitleSettings);

// OfferSettings and OtherSettings both use it as a default. Every call makes new items, so the two
// lists share none.
List<Shared<TheoreticalItem>> OfferSettings::JoinedFriendReward() {
  return {Shared<TheoreticalItem>::Make(GD::Currency::CO, 1000),
          Shared<TheoreticalItem>::Make(GD::Boosters::KEY_DOUBLER_BOOSTER, 50),
          Shared<TheoreticalItem>::Make(GD::Chests::WOODEN, 1)};
}

}  // namespace game
