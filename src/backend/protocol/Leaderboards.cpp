/*
 * Registers the leaderboard messages and fills an entry's description with just the fields asked
 * for.
 */
#include "backend/protocol/Leaderboards.h"

#include "models/TheoreticalItem.h"
#include "models/UserDataModel.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", LeaderboardEntry, GetLeaderboardRequest, GetLeaderboardResponse,
                  GetLeaderboardAroundEntityRequest, GetLeaderboardAroundEntityResponse, GetLeaderboardHistogramRequest,
                  GetLeaderboardHistogramResponse, PostLeaderboardScoreRequest, PostLeaderboardEntityDescriptionRequest,
                  RemoveLeaderboardScoreRequest, ClaimDailyLeaderboardRewardRequest,
                  ClaimDailyLeaderboardRewardResponse, ClaimMVPLeaderboardRewardRequest,
                  ClaimMVPLeaderboardRewardResponse)

void LeaderboardEntry::Populate(const Map<Text, Bytes>& descr, const Set<Text>& fields) {
  // Goes by the wanted fields: with "name" and "cc" wanted and only "name" and "avatar" in descr,
  // just "name" is set. A missing field is skipped, and any value the entry already had for it
  // stays.
  for (const Text& field : fields)
    if (const Bytes* value = descr.Find(field)) desctiption.Set(field, *value);
}

}  // namespace game::tessel
