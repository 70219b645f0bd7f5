/*
 * Keeps each board's scores in SQLite and, once it has been read, as a sorted list in memory. Of
 * fills that list, RankOf searches it, and SetScore changes both sides within a transaction.
 * Settle must follow at its end, since a rollback undoes the database alone.
 */
#include "backend/local/boards/Rankings.h"

#include "backend/local/boards/Rivals.h"
#include "backend/local/store/Database.h"

namespace game::tessel {
namespace {

constexpr int kPastPeriods = 7;  // that are kept, for who has left the offer of a prize open

}  // namespace

// Boards that don't add up have period 0 and always pass the range. With day 20000 running, days
// 19993 to 20000 are kept.
bool Rankings::IsKept(const Board& board) const {
  int running = Board(board.type, board.name).Period();
  return board.Exists() && running - kPastPeriods <= board.Period() && board.Period() <= running;
}

const std::vector<Standing>& Rankings::Of(const Board& board) {
  static const std::vector<Standing> nobody;
  if (!IsKept(board)) return nobody;
  Key key(board.Key(), board.Period());
  // A map's entries don't move, so the reference holds until Hide, Settle or ForgetOldPeriods
  // erases the list.
  if (auto found = m_Read.find(key); found != m_Read.end()) return found->second;
  std::vector<Standing> standings = m_HasRivals ? Rivals::On(board) : nobody;
  auto rows = m_Store.Query("SELECT score, user FROM scores WHERE board = ? AND period = ?", {key.first, key.second});
  while (rows.Next())
    if (Text userId = rows.TextAt(1); !m_Hidden.Contains(userId)) standings.push_back({float(rows.RealAt(0)), userId});
  std::sort(standings.begin(), standings.end());
  return m_Read[key] = std::move(standings);
}

std::optional<float> Rankings::ScoreOf(const Board& board, const Text& userId) {
  auto rows = m_Store.Query("SELECT score FROM scores WHERE board = ? AND period = ? AND user = ?",
                            {board.Key(), board.Period(), userId});
  if (!IsKept(board) || !rows.Next()) return {};
  return float(rows.RealAt(0));
}

std::optional<int> Rankings::RankOf(const Board& board, const Text& userId) {
  std::optional<float> score = ScoreOf(board, userId);
  if (!score || m_Hidden.Contains(userId)) return {};
  const std::vector<Standing>& standings = Of(board);
  // The order is by score, then id, so the pair leads to his exact place even among equal scores.
  return int(std::lower_bound(standings.begin(), standings.end(), Standing{*score, userId}) - standings.begin());
}

void Rankings::SetScore(const Board& board, const Text& userId, std::optional<float> score) {
  ForgetOldPeriods(board);
  // Loads the list before the rows change, or the new score would be read and then inserted again.
  // For a board that isn't kept nothing is loaded, and at() throws.
  Of(board);
  std::vector<Standing>& standings = m_Read.at(m_Changed.emplace_back(board.Key(), board.Period()));
  // Must precede the DELETE, as RankOf finds the old place by the stored score.
  if (std::optional<int> rank = RankOf(board, userId)) standings.erase(standings.begin() + *rank);
  m_Store.Run("DELETE FROM scores WHERE board = ? AND period = ? AND user = ?", {board.Key(), board.Period(), userId});
  if (!score) return;
  m_Store.Run("INSERT INTO scores VALUES (?, ?, ?, ?)", {board.Key(), board.Period(), userId, double(*score)});
  if (m_Hidden.Contains(userId)) return;
  Standing standing{*score, userId};
  standings.insert(std::lower_bound(standings.begin(), standings.end(), standing), standing);
}

void Rankings::Hide(Set<Text> players) {
  if (players == m_Hidden) return;
  m_Hidden = std::move(players);
  m_Read.clear();
}

void Rankings::ForgetOldPeriods(const Board& running) {
  int oldest = running.Period() - kPastPeriods;
  m_Store.Run("DELETE FROM scores WHERE board = ? AND period < ?", {running.Key(), oldest});
  // Keys sort by board, then period, so this range is the board's outdated periods alone.
  m_Read.erase(m_Read.lower_bound({running.Key(), std::numeric_limits<int>::min()}),
               m_Read.lower_bound({running.Key(), oldest}));
}

void Rankings::Settle(bool isCommitted) {
  // After a rollback the changed lists are dropped, and Of reads them anew.
  for (const Key& key : std::exchange(m_Changed, {}))
    if (!isCommitted) m_Read.erase(key);
}

}  // namespace game::tessel
