#include "backend/local/sessions/Turns.h"

#include <chrono>

namespace game::tessel {
namespace {

constexpr double kPart = 0.003;  // s, of a frame's 0.02
constexpr size_t kMostWaiting = 20'000;

}  // namespace

void Turns::Run(Turn& turn, const Work& work) {
  using Real = std::chrono::steady_clock;
  auto start = Real::now();
  work();
  turn.spent += std::chrono::duration<double>(Real::now() - start).count();
}

bool Turns::Do(const Text& stranger, Work work) {
  if (stranger.IsEmpty()) return work(), true;
  Turn& turn = m_Turns[stranger];
  if (turn.waiting.size() >= kMostWaiting) return false;
  if (turn.waiting.empty() && turn.spent < kPart)
    Run(turn, work);
  else
    turn.waiting.push_back(std::move(work));
  return true;
}

void Turns::Update() {
  std::erase_if(m_Turns, [](const auto& entry) { return entry.second.waiting.empty(); });
  for (auto& [address, turn] : m_Turns)
    for (turn.spent = 0; !turn.waiting.empty() && turn.spent < kPart; turn.waiting.pop_front())
      Run(turn, turn.waiting.front());
}

}  // namespace game::tessel
