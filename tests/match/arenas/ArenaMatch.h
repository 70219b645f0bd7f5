#pragma once

#include "match/bots/BotMatch.h"

namespace game {

// A match of bots that tells who sticks, and where.
struct ArenaMatch : BotMatch {
  void TestBody() override {}

  // Tells where somebody was stuck, which the end of the match no longer shows.
  void PlayWithoutSticking(double seconds) {
    for (double left = seconds; left > 0 && IsActive(); left -= kStep) {
      Play(kStep);
      for (const auto& [id, own] : deeds)
        if (own.stuck > 3 && m_Told.insert(id).second)
          ADD_FAILURE() << id.Str() << " is stuck after " << host->In([] { return Clock::Now(); }) << " s at "
                        << ToJson(own.place).Str() << " on his way to " << ToJson(GoalOf(id)).Str();
    }
  }

 private:
  Vector3 GoalOf(const Text& playerId) {
    return host->In([&] { return PlayerData::FindById(playerId)->Get<AI_Controller>()->Movement->Destination; });
  }

  std::set<Text> m_Told;  // who was stuck
};

}  // namespace game
