#pragma once

#include <map>

#include "backend/local/boards/Board.h"

namespace game::tessel {

class Database;

struct Standing {
  float score;
  Text id;

  bool operator<(const Standing& other) const { return score != other.score ? score > other.score : id < other.id; }
};

// The scores of all boards. SQLite finds a rank only by counting, so a board that was read stays in memory, in order.
// Whoever is hidden keeps his scores, but has no place, also in periods that are over.
class Rankings {
 public:
  Rankings(Database& store, bool hasRivals) : m_Store(store), m_HasRivals(hasRivals) {}

  const std::vector<Standing>& Of(const Board& board);  // the best first
  std::optional<int> RankOf(const Board& board, const Text& userId);
  std::optional<float> ScoreOf(const Board& board, const Text& userId);
  void SetScore(const Board& board, const Text& userId, std::optional<float> score);

  void Hide(Set<Text> players);   // these and no others; outside of a transaction
  void Settle(bool isCommitted);  // the end of one

 private:
  using Key = std::pair<Text, int>;

  bool IsKept(const Board& board) const;
  void ForgetOldPeriods(const Board& running);

  Database& m_Store;
  const bool m_HasRivals;
  Set<Text> m_Hidden;
  std::map<Key, std::vector<Standing>> m_Read;
  std::vector<Key> m_Changed;
};

}  // namespace game::tessel
