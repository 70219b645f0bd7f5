/*
 * Turns a player's stored tokens, the settings and the number of doublers into the figures that
 * the menu shows. Times are UTC milliseconds, counted from the last recharge, and nothing here
 * changes the player's data.
 */
#include "menu/economy/pass/KeyTokens.h"

#include "models/TitleSettings.h"
#include "models/UserDataModel.h"

namespace game {

namespace {

int RechargesInADay(const ProgressSettings& settings) {
  return settings.keyTokenRechargeDelayMinutes > 0 ? 24 * 60 / settings.keyTokenRechargeDelayMinutes : 0;
}

int64_t UtcOfRecharge(const PlayerInfo& info, const ProgressSettings& settings, int number) {
  // Widened before the product, since a few weeks in milliseconds no longer fit an int.
  return info.lastKeyTokenRechargeUtc + int64_t(number) * settings.keyTokenRechargeDelayMinutes * 60'000;
}

}  // namespace

int64_t KeyTokens::NextRechargeUtc(const PlayerInfo& info, const ProgressSettings& settings) {
  return info.lastKeyTokenRechargeUtc > 0 && RechargesInADay(settings) > 0 ? UtcOfRecharge(info, settings, 1) : 0;
}

KeyTokens KeyTokens::Of(const PlayerInfo& info, const ProgressSettings& settings, int doublers) {
  // With 2 doublers, 3 tokens show as 5: a doubler adds one token at most.
  auto doubled = [&](int tokens) { return tokens + std::min(tokens, doublers); };
  KeyTokens tokens{.shownMax = doubled(settings.keyTokenMaxValue)};
  tokens.shown = std::min(doubled(info.keyTokens), tokens.shownMax);
  int rate = settings.keyTokenRechargeRate;
  if (tokens.Missing() <= 0 || rate <= 0) return tokens;
  // Rounded up: 5 missing at a rate of 2 take 3 recharges.
  int needed = (tokens.Missing() + rate - 1) / rate;
  tokens.fullUtc = UtcOfRecharge(info, settings, needed <= RechargesInADay(settings) ? needed : 1);
  return tokens;
}

}  // namespace game
