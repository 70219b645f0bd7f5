#pragma once

#include "support/match/PowerMatch.h"

namespace game {

// What every power must pass, in EveryPower.cpp. A power's own test file adds it:
//   INSTANTIATE_TEST_SUITE_P(Rage, EveryPower, testing::Values(PowerCase{.heroId = "h_bulldog", .shows = ...}));
struct PowerCase {
  const char* heroId;
  const char* powerId = nullptr;  // this one instead of his own, for a power that has no hero yet
  // Whether the power is at work, asked inside a peer that watches, with that peer's heroes. It has 2 s to become so.
  bool (*shows)(Hero& user, Hero& opponent);
  double lasts = 1;                  // seconds of one use; a held power is let go then
  double lingers = 2;                // at most so long afterwards something of it may be left
  float distance = 3;                // to the opponent
  bool needsHit = false;             // armed by its button and fired by Hit
  bool isUsedByBots = true;          // all but the rides
  const char* properties = nullptr;  // JSON that makes a long power short
};
void PrintTo(const PowerCase& power, std::ostream* out);

struct EveryPower : PowerMatch, testing::WithParamInterface<PowerCase> {
  EveryPower() { powerId = GetParam().powerId; }
  void Begin(Stage stage) { PowerMatch::Begin(GetParam().heroId, stage, GetParam().distance, GetParam().properties); }
  bool IsHeld();
  bool ShowsOn(Peer& peer);
  void UseByTouch();
};

}  // namespace game
