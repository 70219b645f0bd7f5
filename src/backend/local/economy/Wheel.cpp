/*
 * Fills a player's wheel for the day and hands out its prizes turn by turn. RestockWheel settles
 * the prizes, their order and the price of each turn in advance. Spin only checks the request,
 * takes the gems, gives the prize of the result at resultIndex and moves that on. Results refer to
 * slots by index, so a prize may be replaced in its place, but slots mustn't be moved or removed.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/local/economy/Shop.h"
#include "backend/protocol/Economy.h"
#include "foundation/math/RandomDrop.h"

namespace game::tessel {
namespace {

// Null where the slot is missing or the draw gives nothing, and callers then try the fallback.
// Only the first item drawn counts, as a slot holds one prize.
Shared<TheoreticalItem> PrizeOf(const Rules& rules, const LocalUser& user, const Shared<WheelspinSlot>& slot) {
  if (!slot || !slot->slot) return nullptr;
  LocalUser::Items drawn = Draw(rules, *user.inventory, {*slot->slot});
  return drawn.IsEmpty() ? nullptr : drawn.First();
}

// The last price holds for all further turns: with 0, 5 and 10, turn 4 costs 10. Without prices a
// turn is free.
int PriceOfTurn(const List<int>& prices, int turn) {
  return prices.IsEmpty() ? 0 : prices[std::min(turn, prices.Count() - 1)];
}

// A prize that he has got elsewhere meanwhile gives way to another.
void ReplaceOwned(const Rules& rules, const LocalUser& user, WheelspinDrop& wheel) {
  auto isOwned = [&](const auto& prize) { return Belongings::HasOneOf(*user.inventory, {prize}); };
  // Starting at the next turn leaves the slots already won as they were.
  for (int turn = wheel.resultIndex; turn < wheel.results.Count(); ++turn) {
    int slot = wheel.results[turn]->slot;
    if (!isOwned(wheel.slots[slot])) continue;
    auto preset = rules.Title<WheelspinPreset>(GD::TitleDataKey::WHEELSPIN);
    Shared<TheoreticalItem> other = slot < preset.slots.Count() ? PrizeOf(rules, user, preset.slots[slot]) : nullptr;
    // The fallback steps in where the slot's own drop gives nothing or something he owns. If it
    // gives nothing either, the old prize stays.
    if (!other || isOwned(other)) other = PrizeOf(rules, user, preset.fallback);
    if (other) wheel.slots[slot] = other;
  }
}

Answer<PurchaseWheelspinRequest> Spin(LocalBackend&, LocalUser& user, const PurchaseWheelspinRequest& request) {
  WheelspinDrop& wheel = *user.data->wheelspin;
  if (!wheel.enabled || wheel.resultIndex >= wheel.results.Count())
    return ToResponse(ErrorCode::Forbidden, "The wheel has no prize left.");
  if (request.wheelUntil != 0 && request.wheelUntil != wheel.utcValidUntil)
    return ToResponse(ErrorCode::Forbidden, "The wheel is another one now.");
  // A request that arrives twice names a turn already over, so it is neither paid nor rewarded
  // again. Without a turn, the current one is meant.
  if (request.turn.value_or(wheel.resultIndex) != wheel.resultIndex)
    return ToResponse(ErrorCode::Forbidden, "The wheel has turned meanwhile.");
  const WheelspinResult& result = *wheel.results[wheel.resultIndex];
  if (!Belongings::PayExtra(*user.inventory, request.token, result.gems))
    return ToResponse(ErrorCode::Forbidden, "Too few gems.");
  Belongings::Give(*user.inventory, *wheel.slots[result.slot]);
  // What goes out as resultSlot is the index of this turn within results, from before the
  // increment.
  return PurchaseWheelspinResponse{.resultSlot = wheel.resultIndex++, .playerWheelspin = user.data->wheelspin};
}

}  // namespace

// Each slot wins once, the heavy ones rather early.
void RestockWheel(const Rules& rules, LocalUser& user) {
  WheelspinDrop& wheel = *user.data->wheelspin;
  if (!rules.progress.enableWheelspins) return void(wheel = {});
  int64_t now = Time::UtcNow();
  if (!IsOver(now, wheel.utcValidUntil, EndOfDay(now + kSetBack))) return ReplaceOwned(rules, user, wheel);
  auto preset = rules.Title<WheelspinPreset>(GD::TitleDataKey::WHEELSPIN);
  wheel = {.utcValidUntil = EndOfDay(now)};
  RandomIntDrop order;
  for (const Shared<WheelspinSlot>& slot : preset.slots) {
    Shared<TheoreticalItem> prize = PrizeOf(rules, user, slot);
    if (!prize) prize = PrizeOf(rules, user, preset.fallback);
    if (!prize) continue;
    // The count is the index that the prize gets on the next line. Where the slot is null, the
    // prize came from the fallback, so that can't be null here.
    order.Add(wheel.slots.Count(), (slot ? slot : preset.fallback)->spinWeight);
    wheel.slots.Add(prize);
  }
  // Each draw removes its slot, so there are as many turns as slots. Three slots with gem prices 0
  // and 5 cost 0, 5 and 5.
  for (int turn = 0; order.Count() > 0; ++turn)
    wheel.results.Add(Shared<WheelspinResult>::Make(WheelspinResult{.slot = order.DropAndRemove(),
                                                                    .gems = PriceOfTurn(preset.requiredGems, turn),
                                                                    .ads = PriceOfTurn(preset.requiredAds, turn)}));
  wheel.enabled = !wheel.slots.IsEmpty();
}

void AnswerWheel(LocalBackend& backend) { backend.On(&Spin); }

}  // namespace game::tessel
