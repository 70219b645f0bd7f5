/*
 * Shares out reading time by address. Each Update takes one part off what an address has spent,
 * then lets its lines act in turn, the one with the least time first, until the part is used up.
 */
#include "backend/local/sessions/Turns.h"

#include <chrono>
#include <queue>

namespace game::tessel {
namespace {

constexpr double kPart = 0.003;    // s, of a frame's 0.02
constexpr double kDearest = 0.02;  // s; no message costs more: the rest was a slow disk or a busy machine

}  // namespace

void Turns::Enter(const Text& stranger, int line) {
  Turn& turn = m_Turns[stranger];
  // Starting at 0 would put a new line ahead of all older ones until it had caught up.
  turn.lines[line] = turn.least;
}

void Turns::Leave(const Text& stranger, int line) { m_Turns[stranger].lines.erase(line); }

void Turns::Update() {
  for (auto& [address, turn] : m_Turns) Update(turn);
  std::erase_if(m_Turns, [](const auto& entry) { return entry.second.lines.empty() && entry.second.spent <= 0; });
}

void Turns::Update(Turn& turn) {
  using Real = std::chrono::steady_clock;
  // What was overspent carries over: after one message of 0.02 s the address is passed over for
  // five updates, and reads again in the sixth, at 0.002.
  turn.spent = std::max(turn.spent - kPart, 0.0);
  std::priority_queue<std::pair<double, int>, std::vector<std::pair<double, int>>, std::greater<>> waiting;
  for (auto [line, taken] : turn.lines) waiting.emplace(taken, line);
  for (auto start = Real::now(); turn.spent < kPart && !waiting.empty();) {
    auto [taken, line] = waiting.top();
    waiting.pop();
    if (!m_Next(line)) continue;
    auto end = Real::now();
    double cost = std::min(std::chrono::duration<double>(end - std::exchange(start, end)).count(), kDearest);
    turn.spent += cost;
    turn.least = std::max(turn.least, taken);
    // m_Next may have called Leave for this line, so it is looked up afresh.
    auto found = turn.lines.find(line);
    if (found == turn.lines.end()) continue;  // that was its end
    found->second = turn.least + cost;
    waiting.emplace(found->second, line);
  }
}

}  // namespace game::tessel
