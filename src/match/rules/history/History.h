#pragma once

#include "engine/base/List.h"
#include "foundation/core/Engine.h"

namespace game::History {

// Once the list is a tenth too long, its oldest tenth goes.
template <class Entry>
void Append(List<Entry>& events, const Entry& event, int nominalLength) {
  int tenth = nominalLength / 10;
  if (events.Count() > nominalLength + tenth) events = List<Entry>(events.begin() + tenth, events.end());
  events.Add(event);
}

// Wins to losses among the last events. Each one that the window lacks counts as both, which pulls towards 1.
class Rate {
 public:
  explicit Rate(int eventCount) : m_Missing(eventCount) {}

  bool IsFull() const { return m_Missing <= 0; }
  void Count(bool isWin, bool isLoss) { --m_Missing, m_Wins += isWin, m_Losses += isLoss; }
  float Value() const {
    int wins = m_Missing + m_Wins, losses = m_Missing + m_Losses;
    if (wins == losses) return 1;
    return losses == 0 ? kHighest : std::clamp(float(wins) / float(losses), kLowest, kHighest);
  }

 private:
  static constexpr float kLowest = 0.01f, kHighest = 100;
  int m_Missing, m_Wins = 0, m_Losses = 0;
};

}  // namespace game::History
