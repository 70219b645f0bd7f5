#pragma once

#include "backend/protocol/OkResponse.h"
#include "models/Fresh.h"

namespace game {

struct PlayerInfo;
struct TheoreticalItem;

namespace tessel {

// ---- Boards: each goes by its type and name, such as "global" and "main", and starts anew with each version.

enum class LeaderboardOrder { Descending, Ascending };
ENUM_NAMES(LeaderboardOrder, Descending, Ascending)

enum class LeaderboardFlags { None, NoCaching };
ENUM_NAMES(LeaderboardFlags, None, NoCaching)

struct LeaderboardEntry : Message {
  DESCRIBED(LeaderboardEntry, Message)
  KEY(0, entityId, Text);
  KEY(1, score, std::optional<float>);
  KEY(2, rank, std::optional<int>);
  KEY(3, desctiption, Map<Text, Bytes>) = Fresh;  // "name", "avatar", "cc" (the country) in UTF-8

  void Populate(const Map<Text, Bytes>& descr, const Set<Text>& fields);  // with the fields that there are
};

struct GetLeaderboardRequest : Request {
  DESCRIBED(GetLeaderboardRequest, Request)
  using Reply = struct GetLeaderboardResponse;
  KEY(1, type, Text);
  KEY(2, name, Text);
  KEY(3, version, int) = 0;  // -1: the one before
  KEY(4, fromRank, int) = 0;
  KEY(5, toRank, int) = -1;
  KEY(6, order, LeaderboardOrder) = LeaderboardOrder::Descending;
  KEY(7, flags, LeaderboardFlags) = LeaderboardFlags::None;
  KEY(8, searchIds, Set<Text>);  // who is wanted whatever the rank
  KEY(9, descriptionFields, Set<Text>);
};
struct GetLeaderboardResponse : Response {
  DESCRIBED(GetLeaderboardResponse, Response)
  KEY(1, type, Text);
  KEY(2, name, Text);
  KEY(3, version, int) = 0;  // it only grows
  KEY(4, entries, List<Shared<LeaderboardEntry>>);
  KEY(5, searchResult, List<Shared<LeaderboardEntry>>);
  KEY(6, totalPlayerCount, uint32_t) = 0;
  KEY(7, serverUTC, int64_t) = 0;     // milliseconds
  KEY(8, nextResetUTC, int64_t) = 0;  // when this version ends
};

struct GetLeaderboardAroundEntityRequest : Request {
  DESCRIBED(GetLeaderboardAroundEntityRequest, Request)
  using Reply = struct GetLeaderboardAroundEntityResponse;
  KEY(1, type, Text);
  KEY(2, name, Text);
  KEY(3, version, int) = 0;
  KEY(4, beforeCount, uint32_t) = 0;
  KEY(5, afterCount, uint32_t) = 0;
  KEY(6, order, LeaderboardOrder) = LeaderboardOrder::Descending;
  KEY(7, flags, LeaderboardFlags) = LeaderboardFlags::None;
  KEY(8, entityId, Text);
  KEY(9, descriptionFields, Set<Text>);
};
struct GetLeaderboardAroundEntityResponse : Response {
  DESCRIBED(GetLeaderboardAroundEntityResponse, Response)
  KEY(1, type, Text);
  KEY(2, name, Text);
  KEY(3, version, int) = 0;
  KEY(4, entityId, Text);
  KEY(5, entries, List<Shared<LeaderboardEntry>>);
  KEY(6, totalPlayerCount, uint32_t) = 0;
  KEY(7, serverUTC, int64_t) = 0;     // milliseconds
  KEY(8, nextResetUTC, int64_t) = 0;  // when this version ends
};

struct GetLeaderboardHistogramRequest : Request {
  DESCRIBED(GetLeaderboardHistogramRequest, Request)
  using Reply = struct GetLeaderboardHistogramResponse;
  KEY(1, type, Text);
  KEY(2, name, Text);
  KEY(3, version, int) = 0;
  KEY(4, fromRank, int) = 0;
  KEY(5, toRank, int) = -1;
  KEY(6, granularity, uint8_t) = 0;  // the number of granules
  KEY(7, order, LeaderboardOrder) = LeaderboardOrder::Descending;
  KEY(8, flags, LeaderboardFlags) = LeaderboardFlags::None;
};
struct GetLeaderboardHistogramResponse : Response {
  DESCRIBED(GetLeaderboardHistogramResponse, Response)
  KEY(1, type, Text);
  KEY(2, name, Text);
  KEY(3, version, int) = 0;
  KEY(4, minScore, float) = 0;
  KEY(5, maxScore, float) = 0;
  KEY(6, granules, List<int>);  // how many players each part of the scores has
  KEY(7, scores, List<float>);  // at even distances along the ranks
};

struct PostLeaderboardScoreRequest : Request {
  DESCRIBED(PostLeaderboardScoreRequest, Request)
  using Reply = OkResponse;
  KEY(1, type, Text);
  KEY(2, name, Text);
  KEY(3, entityId, Text);
  KEY(4, score, float) = 0;
};
struct PostLeaderboardEntityDescriptionRequest : Request {
  DESCRIBED(PostLeaderboardEntityDescriptionRequest, Request)
  using Reply = OkResponse;
  KEY(1, entityId, Text);
  KEY(4, description, Map<Text, Bytes>);
};
struct RemoveLeaderboardScoreRequest : Request {
  DESCRIBED(RemoveLeaderboardScoreRequest, Request)
  using Reply = OkResponse;
  KEY(1, type, Text);
  KEY(2, name, Text);
  KEY(3, entityId, Text);
};

// ---- Rewards of a version that has ended

struct ClaimDailyLeaderboardRewardRequest : Request {
  DESCRIBED(ClaimDailyLeaderboardRewardRequest, Request)
  using Reply = struct ClaimDailyLeaderboardRewardResponse;
  KEY(1, version, int) = 0;
  KEY(2, topRank, int) = 0;
  KEY(3, topPercentage, float) = 0;  // of the players that this rank belongs to
  KEY(4, receipt, Text);
};
struct ClaimDailyLeaderboardRewardResponse : Response {
  DESCRIBED(ClaimDailyLeaderboardRewardResponse, Response)
  KEY(1, claimedItems, List<Shared<TheoreticalItem>>);
  KEY(2, playerInfo, Shared<PlayerInfo>);
};

struct ClaimMVPLeaderboardRewardRequest : Request {
  DESCRIBED(ClaimMVPLeaderboardRewardRequest, Request)
  using Reply = struct ClaimMVPLeaderboardRewardResponse;
  KEY(1, version, int) = 0;
  KEY(2, topRank, int) = 0;
  KEY(3, topPercentage, float) = 0;  // of the players that this rank belongs to
  KEY(4, receipt, Text);
};
struct ClaimMVPLeaderboardRewardResponse : Response {
  DESCRIBED(ClaimMVPLeaderboardRewardResponse, Response)
  KEY(1, claimedItems, List<Shared<TheoreticalItem>>);
  KEY(2, playerInfo, Shared<PlayerInfo>);
};

}  // namespace tessel
}  // namespace game
