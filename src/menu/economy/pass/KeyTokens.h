#pragma once

#include <cstdint>

namespace game {

struct PlayerInfo;
struct ProgressSettings;

// The keys that matches can still win, as the player is told: a doubler's charges count twice.
struct KeyTokens {
  int shown = 0, shownMax = 0;
  int64_t fullUtc = 0;  // of the recharge that fills them, if one within a day does, else of the next; 0: none to come

  int Missing() const { return shownMax - shown; }

  static int64_t NextRechargeUtc(const PlayerInfo& info, const ProgressSettings& settings);  // 0: unknown
  static KeyTokens Of(const PlayerInfo& info, const ProgressSettings& settings, int doublers);
};

}  // namespace game
