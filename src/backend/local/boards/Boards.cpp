/*
 * Answers the requests about boards: pages, searches and histograms, new scores and descriptions,
 * and the prizes of boards that are over. Whatever reads goes through a View, which lays the
 * wanted order over the sorted list that the rankings keep in memory. Post and Remove check the
 * owner and the board, then leave the change to SetScore, which keeps that list and the database
 * alike. Descriptions have a table of their own and are joined to a score when EntryAt builds an
 * entry.
 */
#include <ranges>

#include "backend/local/LocalBackend.h"
#include "backend/local/boards/Rivals.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/local/store/Packed.h"
#include "backend/protocol/Leaderboards.h"
#include "models/BoardRewards.h"

namespace game::tessel {
namespace {

// So that a page and all who are searched for stay below what a game takes.
constexpr int kLongestPage = 500;
constexpr size_t kLargestDescription = 1'024;
// A float holds whole numbers exactly up to 16,777,216, so below this limit one more title or
// trophy still changes the sum.
constexpr float kHighestScore = 1e7f;

using Description = Map<Text, Bytes>;

Description StoredDescription(Database& store, const Text& userId) {
  auto rows = store.Query("SELECT record FROM descriptions WHERE user = ?", {userId});
  return rows.Next() ? Unpack<Description>(rows.BlobAt(0)) : Description::Empty();
}

// A board in the order that a request wants. Rank 0 is the first.
class View {
 public:
  // The board must be declared before m_Standings, which is looked up by it. m_Standings refers to
  // the list inside the rankings, so a View should live no longer than its request, and no score
  // may be set while it is in use.
  View(LocalBackend& backend, const auto& request)
      : board(request.type, request.name, request.version),
        m_Backend(backend),
        m_Standings(backend.rankings->Of(board)),
        m_IsAscending(request.order == LeaderboardOrder::Ascending) {}

  const Board board;

  int Count() const { return int(m_Standings.size()); }
  // The rank isn't checked here: callers keep it from 0 to Count() - 1.
  const Standing& At(int rank) const { return m_Standings[size_t(Turned(rank))]; }
  std::optional<int> RankOf(const Text& userId) const {
    std::optional<int> rank = m_Backend.rankings->RankOf(board, userId);
    return rank ? Turned(*rank) : rank;
  }

  // Whoever has the same score has the rank of the first of them: no id wins over another one.
  int SharedRank(int rank) const {
    // Equal scores stand side by side in either order, so a binary search finds the first of them.
    // With 50, 40, 40, 30, rank 2 becomes 1, and rank 3 stays 3 because nobody ahead has 30.
    auto isAhead = [&](int other) { return At(other).score != At(rank).score; };
    return *std::ranges::partition_point(std::views::iota(0, rank), isAhead);
  }

  Shared<LeaderboardEntry> EntryAt(int rank, const Set<Text>& fields) const {
    const auto& [score, id] = At(rank);
    auto entry =
        Shared<LeaderboardEntry>::Make(LeaderboardEntry{.entityId = id, .score = score, .rank = SharedRank(rank)});
    // Rivals have no row in the descriptions; theirs are made up from the board and the id.
    entry->Populate(Rivals::IsOne(id) ? Rivals::DescriptionOf(board, id) : StoredDescription(m_Backend.store, id),
                    fields);
    return entry;
  }
  List<Shared<LeaderboardEntry>> Page(int64_t first, int64_t last, const Set<Text>& fields) const {
    auto entries = List<Shared<LeaderboardEntry>>::Empty();
    // Both ends belong to the page. They are 64 bits wide, so that a rank plus a large count from
    // the request doesn't overflow, and ends outside of the board are harmless: -3 to 4 gives
    // ranks 0 to 4.
    for (int64_t rank = std::max<int64_t>(first, 0); rank <= last && rank < Count(); ++rank) {
      entries.Add(EntryAt(int(rank), fields));
      if (entries.Count() == kLongestPage) break;
    }
    return entries;
  }

  template <class TResponse>
  TResponse Response() const {
    TResponse response{.type = board.type, .name = board.name, .version = board.version};
    // Responses without a player count, decided when compiling, get only the board's type, name
    // and version.
    if constexpr (requires { response.totalPlayerCount; }) {
      response.totalPlayerCount = uint32_t(Count());
      response.serverUTC = Time::UtcNow();
      response.nextResetUTC = board.EndsUtc();
    }
    return response;
  }

 private:
  // Works both ways, from a place in the list to a rank and back: of 10 players, the best is 0 in
  // one order and 9 in the other.
  int Turned(int rank) const { return m_IsAscending ? Count() - 1 - rank : rank; }

  LocalBackend& m_Backend;
  const std::vector<Standing>& m_Standings;
  bool m_IsAscending;
};

// ---- Reading

constexpr int kMostFields = 16;

Answer<GetLeaderboardRequest> Get(LocalBackend& backend, LocalSession&, const GetLeaderboardRequest& request) {
  if (request.searchIds.Count() > limits::kPlayersAtOnce + 1 || request.descriptionFields.Count() > kMostFields)
    return TooLarge();
  View view(backend, request);
  auto response = view.Response<GetLeaderboardResponse>();
  // A negative toRank means down to the last player; Page still ends after kLongestPage entries.
  int last = request.toRank < 0 ? view.Count() - 1 : request.toRank;
  response.entries = view.Page(request.fromRank, last, request.descriptionFields);
  // The set sorts the ranks and drops ids that were asked for twice. Ids without a place are left
  // out, so the result may be shorter than the search.
  std::set<int> ranks;
  for (const Text& id : request.searchIds)
    if (std::optional<int> rank = view.RankOf(id)) ranks.insert(*rank);
  response.searchResult = Fresh;
  for (int rank : ranks) response.searchResult.Add(view.EntryAt(rank, request.descriptionFields));
  return response;
}

Answer<GetLeaderboardAroundEntityRequest> GetAround(LocalBackend& backend, LocalSession&,
                                                    const GetLeaderboardAroundEntityRequest& request) {
  if (request.descriptionFields.Count() > kMostFields) return TooLarge();
  View view(backend, request);
  auto response = view.Response<GetLeaderboardAroundEntityResponse>();
  response.entityId = request.entityId;
  response.entries = Fresh;
  // Page counts its limit from the first entry, so too many before him would push the player
  // himself off the page. At rank 1000 with 600 before wanted, it begins at 750 and he is still on
  // it. Without a rank the entries stay empty.
  if (std::optional<int64_t> rank = view.RankOf(request.entityId))
    response.entries = view.Page(*rank - std::min<int64_t>(request.beforeCount, kLongestPage / 2),
                                 *rank + request.afterCount, request.descriptionFields);
  return response;
}

Answer<GetLeaderboardHistogramRequest> GetHistogram(LocalBackend& backend, LocalSession&,
                                                    const GetLeaderboardHistogramRequest& request) {
  int parts = request.granularity;
  if (parts == 0) return ToResponse(ErrorCode::BadRequest, "A histogram needs granules.");
  View view(backend, request);
  auto response = view.Response<GetLeaderboardHistogramResponse>();
  response.granules = Fresh;
  response.scores = Fresh;
  int last = view.Count() - 1;
  // Must come before At(0), which an empty board doesn't have.
  if (last < 0) return response;
  std::tie(response.minScore, response.maxScore) = std::minmax(view.At(0).score, view.At(last).score);
  // At least 1, so that equal scores don't divide by zero; they all fall into the first part.
  float range = std::max(response.maxScore - response.minScore, 1.0f);
  // Measures the distance from the first score, so the part never falls as the rank rises, which
  // the search below relies on. The score farthest away would get part number `parts`, hence the
  // min.
  auto partOf = [&](int rank) {
    return std::min(int(std::abs(view.At(rank).score - view.At(0).score) / range * float(parts)), parts - 1);
  };
  for (int part = 0, first = 0; part < parts; ++part) {
    int low = first, high = last + 1;  // where the next part begins
    while (low < high) {
      int middle = (low + high) / 2;
      partOf(middle) <= part ? low = middle + 1 : high = middle;
    }
    // Adds how many players the part has and moves on to the next one. Scores 100, 80, 50, 0 in 2
    // parts: 80 gives 0.4 and 50 gives 1, so both granules are 2.
    response.granules.Add(low - std::exchange(first, low));
  }
  // These are scores at even steps of rank, one more than there are parts: for the four above,
  // ranks 0, 1 and 3, so 100, 80 and 0. The product is 64 bits wide against overflow.
  for (int i = 0; i <= parts; ++i) response.scores.Add(view.At(int(int64_t(last) * i / parts)).score);
  return response;
}

// ---- Writing

ErrorResponse NotHisOwn() { return ToResponse(ErrorCode::WriteAccessForbidden, "It is somebody else's."); }
ErrorResponse NoSuchBoard() { return ToResponse(ErrorCode::BadRequest, "There is no such board."); }

// Of what adds up only the game knows what a match has brought. All else the backend knows better.
float TrueScore(const Rules& rules, const LocalUser& user, const Board& board, float claimed) {
  if (board.IsWeekly()) return 1;
  if (board.IsDaily()) return float(rules.matchTrophies.Clamp(int(claimed)));
  if (board.IsLocal() || board.IsMain()) return float(Belongings::Trophies(*user.inventory));
  const InventoryHeroItem* hero = Belongings::FindHero(*user.inventory, board.name);
  return hero ? float(hero->trophy) : 0;
}

Answer<PostLeaderboardScoreRequest> Post(LocalBackend& backend, LocalUser& user,
                                         const PostLeaderboardScoreRequest& request) {
  Board board(request.type, request.name);
  if (request.entityId != user.Id()) return NotHisOwn();
  if (!board.Exists()) return NoSuchBoard();
  // Written as a negation to catch NaN too, for which every comparison is false. TrueScore needs
  // this, as it casts the claim to int.
  if (!(std::abs(request.score) <= kHighestScore)) return ToResponse(ErrorCode::BadRequest, "It is no score.");
  if (board.AddsUp() && !backend.Believes(board.IsDaily() ? user.dayScores : user.titles)) return TooFast();
  // Where scores don't add up, the new one replaces the old, so nothing is carried over. A day at
  // 120 with 30 more becomes 150.
  float before = board.AddsUp() ? backend.rankings->ScoreOf(board, user.Id()).value_or(0) : 0;
  float score = before + TrueScore(backend.rules, user, board, request.score);
  backend.rankings->SetScore(board, user.Id(), std::clamp(score, -kHighestScore, kHighestScore));
  return OkResponse();
}

Answer<RemoveLeaderboardScoreRequest> Remove(LocalBackend& backend, LocalSession& session,
                                             const RemoveLeaderboardScoreRequest& request) {
  Board board(request.type, request.name);
  if (request.entityId != session.userId) return NotHisOwn();
  if (!board.Exists()) return NoSuchBoard();
  backend.rankings->SetScore(board, session.userId, {});
  return OkResponse();
}

Answer<PostLeaderboardEntityDescriptionRequest> Describe(LocalBackend& backend, LocalSession& session,
                                                         const PostLeaderboardEntityDescriptionRequest& request) {
  if (request.entityId != session.userId) return NotHisOwn();
  if (const Bytes* avatar = request.description.Find(GD::Leaderboards::DESCR_AVATAR);
      avatar && !backend.users.Look(session.userId)->MayShow(std::string(avatar->begin(), avatar->end())))
    return ToResponse(ErrorCode::BadRequest, "It is not his avatar.");
  // New fields are laid over the stored ones, and fields that aren't named stay. The size is
  // therefore checked after merging, or many small requests could outgrow the limit.
  Description description = StoredDescription(backend.store, session.userId);
  for (auto& [field, value] : request.description) description.Set(field, value);
  std::vector<uint8_t> record = Packed(description);
  if (record.size() > kLargestDescription) return TooLarge();
  backend.store.Run("INSERT OR REPLACE INTO descriptions VALUES (?, ?)", {session.userId, record});
  return OkResponse();
}

// ---- Rewards

// The rank is that of the board, whatever the game says.
template <class TRequest>
Answer<TRequest> Claim(LocalBackend& backend, LocalUser& user, const TRequest& request) {
  constexpr bool isDaily = std::is_same_v<TRequest, ClaimDailyLeaderboardRewardRequest>;
  const LeaderboardSettings& settings = backend.rules.leaderboards;
  PlayerInfo& info = *user.data->playerInfo;
  int& claimed = isDaily ? info.lastDailyLeaderboardReward : info.lastMVPLeaderboardReward;
  const Text type = isDaily ? GD::Leaderboards::TYPE_GLOBAL_DAILY : GD::Leaderboards::TYPE_GLOBAL_MVP;
  const View view(backend, GetLeaderboardRequest{.type = type, .name = "main", .version = request.version});
  const Board& board = view.board;
  // The period must be over and later than the last one claimed. After version 20000, that one and
  // all before it are refused, so claiming a later one first gives up those in between.
  if (Time::UtcNow() < board.EndsUtc() || board.version <= claimed)
    return ToResponse(ErrorCode::Forbidden, "There is no reward.");

  typename TRequest::Reply response{.claimedItems = Fresh, .playerInfo = user.data->playerInfo};
  std::optional<int> rank = view.RankOf(user.Id());
  if (!rank) return response;
  // Players with equal scores get the same tier, that of the first of them.
  rank = view.SharedRank(*rank);
  if (auto* tier =
          BoardRewards::Of(isDaily ? settings.dailyTopRewards : settings.mvpTopRewards, *rank, uint32_t(view.Count())))
    response.claimedItems = Draw(backend.rules, *user.inventory, tier->rewards);
  Belongings::Give(*user.inventory, response.claimedItems);
  // Set only once the items are given; from here on the check above refuses this version.
  claimed = board.version;
  return response;
}

}  // namespace

void AnswerBoards(LocalBackend& backend) {
  backend.On(&Get);
  backend.On(&GetAround);
  backend.On(&GetHistogram);
  backend.On(&Post);
  backend.On(&Remove);
  backend.On(&Describe);
  backend.On(&Claim<ClaimDailyLeaderboardRewardRequest>);
  backend.On(&Claim<ClaimMVPLeaderboardRewardRequest>);
}

}  // namespace game::tessel
