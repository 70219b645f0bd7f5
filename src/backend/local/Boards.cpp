/*
 * Keeps score boards and pays out their rewards. The scores lie with the users, under a key made
 * of a board's type, name and version, and a ranking is sorted anew from all users whenever it is
 * asked for. Posting writes to the running version, while a reward is paid only for a version that
 * has ended.
 */
#include "backend/local/Areas.h"
#include "backend/local/Belongings.h"
#include "backend/local/Drops.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Leaderboards.h"

namespace game::tessel {
namespace {

// A board at one of its versions, which follow each other from 1970 on.
struct Board {
  Text type, name;
  int version;
  int64_t endsUtc;

  Board(const Text& boardType, const Text& boardName, int wanted) : type(boardType), name(boardName) {
    // Duration() reads the type, so that must be set by now.
    int64_t running = Time::UtcNow() / Duration();
    // On day 20,000 a daily board wanted as 0 is version 20,000 and as -1 it is 19,999, which
    // ended when day 20,000 began. A number above 0 is taken as the version itself.
    version = int(wanted > 0 ? wanted : running + wanted);  // -1: the one before
    endsUtc = (version + 1) * Duration();
  }
  // Trophies of a day and titles of a week add up; the others tell what a player has.
  bool AddsUp() const { return IsWeekly() || type == GD::Leaderboards::TYPE_GLOBAL_DAILY; }
  bool IsRunning() const { return Time::UtcNow() < endsUtc; }
  // Boards that add up get a new key with each version, and so start empty. The others have 0
  // there for good, so asking for an older version shows today's scores.
  Text Key() const { return Format("{0}/{1}/{2}", type, name, AddsUp() ? version : 0); }

  // 0 is the best.
  std::vector<LocalUser*> Ranking(LocalBackend& backend, LeaderboardOrder order = LeaderboardOrder::Descending) const {
    std::vector<LocalUser*> users = backend.users.All();
    // Whoever has no score under this key has no rank, not even the last.
    std::erase_if(users, [&](LocalUser* user) { return !user->scores.Contains(Key()); });
    float sign = order == LeaderboardOrder::Descending ? -1 : 1;
    std::ranges::sort(users, {}, [&](LocalUser* user) {
      // Sorting is ascending, so the sign turns it round: 30 and 10 become -30 and -10, and 30
      // comes first. The id settles ties, which gives equal scores the same ranks at each call.
      return std::pair(sign * user->scores[Key()], user->Id().View());  // equal ones stay in order
    });
    return users;
  }

 private:
  bool IsWeekly() const { return type == GD::Leaderboards::TYPE_GLOBAL_MVP; }
  int64_t Duration() const { return IsWeekly() ? 7 * kDay : kDay; }
};

// The user must have a score on this board, as those from Ranking do.
Shared<LeaderboardEntry> EntryOf(const Board& board, const LocalUser& user, int rank, const Set<Text>& fields) {
  auto entry = Shared<LeaderboardEntry>::Make();
  entry->entityId = user.Id();
  entry->score = user.scores[board.Key()];
  entry->rank = rank;
  entry->Populate(user.description, fields);
  return entry;
}

Answer<GetLeaderboardRequest> Get(LocalBackend& backend, LocalUser&, const GetLeaderboardRequest& request) {
  Board board(request.type, request.name, request.version);
  std::vector<LocalUser*> ranking = board.Ranking(backend, request.order);
  GetLeaderboardResponse response{.type = board.type,
                                  .name = board.name,
                                  .version = board.version,
                                  .entries = Fresh,
                                  .searchResult = Fresh,
                                  .totalPlayerCount = uint32_t(ranking.size()),
                                  .serverUTC = Time::UtcNow(),
                                  .nextResetUTC = board.endsUtc};
  // Both ends are included: from 0 to 9 are ten entries. A negative end means down to the last
  // player.
  int last = request.toRank < 0 ? int(ranking.size()) - 1 : request.toRank;
  // Goes through the whole ranking and not just the wanted stretch, because a player searched for
  // may stand anywhere. One who is also inside the stretch appears in both lists.
  for (int rank = 0; rank < std::ssize(ranking); ++rank) {
    const LocalUser& user = *ranking[size_t(rank)];
    bool isWanted = request.searchIds.Contains(user.Id());
    bool isInside = request.fromRank <= rank && rank <= last;
    if (!isWanted && !isInside) continue;
    auto entry = EntryOf(board, user, rank, request.descriptionFields);
    if (isInside) response.entries.Add(entry);
    if (isWanted) response.searchResult.Add(entry);
  }
  return response;
}

Answer<GetLeaderboardHistogramRequest> GetHistogram(LocalBackend& backend, LocalUser&,
                                                    const GetLeaderboardHistogramRequest& request) {
  int parts = request.granularity;
  if (parts == 0) return ToResponse(ErrorCode::BadRequest, "A histogram needs granules.");
  Board board(request.type, request.name, request.version);
  std::vector<LocalUser*> ranking = board.Ranking(backend, request.order);
  GetLeaderboardHistogramResponse response{
      .type = board.type, .name = board.name, .version = board.version, .granules = Fresh, .scores = Fresh};
  if (ranking.empty()) return response;
  auto score = [&](size_t rank) { return ranking[rank]->scores[board.Key()]; };
  size_t last = ranking.size() - 1;
  // With ascending order the first score is the lowest, with descending order the highest; minmax
  // serves both.
  std::tie(response.minScore, response.maxScore) = std::minmax(score(0), score(last));
  response.granules.Resize(parts);
  // At least 1, so that equal scores don't divide by zero; they all fall into the first granule.
  float range = std::max(response.maxScore - response.minScore, 1.0f);
  // Measured from the first rank's score. With scores from 100 down to 0 and 4 parts, 60 lies 40
  // away, and 40 / 100 * 4 = 1.6 puts it into granule 1. The last score gives 4, hence the cap at
  // 3.
  for (size_t rank = 0; rank <= last; ++rank)
    ++response.granules[std::min(int(std::abs(score(rank) - score(0)) / range * float(parts)), parts - 1)];
  // These go by rank and not by score, and there is one more of them than parts: 9 players in 4
  // parts give the scores at ranks 0, 2, 4, 6 and 8.
  for (int i = 0; i <= parts; ++i) response.scores.Add(score(last * size_t(i) / size_t(parts)));
  return response;
}

Answer<PostLeaderboardScoreRequest> Post(LocalBackend&, LocalUser& user, const PostLeaderboardScoreRequest& request) {
  if (request.entityId != user.Id()) return ToResponse(ErrorCode::WriteAccessForbidden, "It is somebody else's score.");
  // A NaN compares with nothing, and the sorting in Ranking needs a proper order.
  if (!std::isfinite(request.score)) return ToResponse(ErrorCode::BadRequest, "It is no score.");
  // Version 0 is the running one, so no score gets into a period that is over.
  Board board(request.type, request.name, 0);
  float& score = user.scores.GetOrAdd(board.Key());
  // Where 30 stands, a post of 5 makes 35 on a board that adds up and 5 on another.
  score = board.AddsUp() ? score + request.score : request.score;
  return OkResponse();
}

Answer<PostLeaderboardEntityDescriptionRequest> Describe(LocalBackend&, LocalUser& user,
                                                         const PostLeaderboardEntityDescriptionRequest& request) {
  if (request.entityId != user.Id()) return ToResponse(ErrorCode::WriteAccessForbidden, "It is somebody else.");
  // Fields that the request doesn't name keep their values.
  for (auto& [field, value] : request.description) user.description.Set(field, value);
  return OkResponse();
}

// The rank is that of the board, whatever the game says.
template <class TRequest>
Answer<TRequest> Claim(LocalBackend& backend, LocalUser& user, const TRequest& request) {
  constexpr bool isDaily = std::is_same_v<TRequest, ClaimDailyLeaderboardRewardRequest>;
  const LeaderboardSettings& settings = backend.rules.leaderboards;
  PlayerInfo& info = *user.data->playerInfo;
  // A reference into the player's record, so setting it below is what marks the reward as claimed.
  int& claimed = isDaily ? info.lastDailyLeaderboardReward : info.lastMVPLeaderboardReward;
  Board board(isDaily ? GD::Leaderboards::TYPE_GLOBAL_DAILY : GD::Leaderboards::TYPE_GLOBAL_MVP, "main",
              request.version);
  // Only the highest claimed version is remembered, so claiming 20,000 gives up 19,999 if that is
  // still open. Version 0 is refused as running; -1 asks for the one before.
  if (board.IsRunning() || board.version <= claimed) return ToResponse(ErrorCode::Forbidden, "There is no reward.");

  std::vector<LocalUser*> ranking = board.Ranking(backend);
  auto place = std::ranges::find(ranking, &user);
  typename TRequest::Reply response{.claimedItems = Fresh, .playerInfo = user.data->playerInfo};
  // Without a score there is nothing to win, and the claim isn't marked.
  if (place == ranking.end()) return response;
  int rank = int(place - ranking.begin());
  // Ranks start at 0, so the third of 50 stands at 2 / 50 * 100 = 4 percent, the best at 0, and
  // the last stays below 100.
  float percentage = float(rank) / float(ranking.size()) * 100;
  for (const auto& tier : isDaily ? settings.dailyTopRewards : settings.mvpTopRewards)
    if (tier.topRank.InRange(rank) && tier.topPercentage.InRange(percentage)) {
      // The first tier that fits both ranges is the one paid, so the order of the tiers in the
      // settings counts.
      response.claimedItems = Draw(backend.rules, *user.inventory, tier.rewards);
      break;
    }
  Belongings::Give(*user.inventory, response.claimedItems);
  // Marked even when no tier fitted.
  claimed = board.version;
  return response;
}

}  // namespace

void AnswerBoards(LocalBackend& backend) {
  backend.On(&Get);
  backend.On(&GetHistogram);
  backend.On(&Post);
  backend.On(&Describe);
  backend.On(&Claim<ClaimDailyLeaderboardRewardRequest>);
  backend.On(&Claim<ClaimMVPLeaderboardRewardRequest>);
}

}  // namespace game::tessel
