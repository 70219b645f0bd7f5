/*
 * Brings a player's state up to the present and answers his requests for key tokens, trophy
 * rewards and missions. LetTimePass does the first: it mends stamps left by a wrong clock, adds
 * the key tokens that are due, then lets the season, the belongings, the daily items and the wheel
 * move on. The handlers that AnswerProgress registers work on the same LocalUser and read some of
 * the same stamps. Rewards and payments go through Belongings, while limits and amounts come from
 * the rules.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/accounts/CloudSaves.h"
#include "backend/local/boards/Board.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/local/economy/Pass.h"
#include "backend/local/economy/Shop.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Missions.h"
#include "engine/base/MessagePack.h"

namespace game::tessel {
namespace {

// Counts whole intervals only and moves the stamp on by just those, so the rest of the time isn't
// lost. With a delay of 30 minutes and 75 gone, the rate is added twice and 15 minutes count
// towards the next. A delay of zero or less turns recharging off.
void RechargeKeyTokens(const ProgressSettings& settings, PlayerInfo& info) {
  int64_t delay = settings.keyTokenRechargeDelayMinutes * 60'000LL;
  int64_t times = delay > 0 ? (Time::UtcNow() - info.lastKeyTokenRechargeUtc) / delay : 0;
  if (times <= 0) return;
  info.lastKeyTokenRechargeUtc += times * delay;
  int64_t tokens = info.keyTokens + times * settings.keyTokenRechargeRate;
  // The sum is capped while it still has 64 bits, as a very old stamp could overflow an int. The
  // max lets a player who has more than the limit keep his tokens.
  info.keyTokens = std::max(info.keyTokens, int(std::min<int64_t>(tokens, settings.keyTokenMaxValue)));
}

// What a clock that was ahead has left behind would else hold everything up until then.
void ForgetTheFuture(const ProgressSettings& settings, LocalUser& user) {
  int64_t now = Time::UtcNow();
  PlayerInfo& info = *user.data->playerInfo;
  info.lastKeyTokenRechargeUtc = std::min(info.lastKeyTokenRechargeUtc, now);
  // A refill sets this one interval ahead at most, so whatever lies beyond that and kSetBack came
  // from another clock. Zero allows a refill at once.
  if (user.nextRefillUtc > now + kSetBack + settings.keyTokenAdRefillInterval * 1'000LL) user.nextRefillUtc = 0;
  user.data->latestPurchases.RemoveIf([&](const auto& purchase) { return purchase->utc > now + kSetBack; });
  // A board number from the future falls back to the one before the current board. With 900
  // claimed and board 40 running, 39 remains. The min keeps a number from being raised.
  auto clamp = [&](int& claimed, std::string_view type) {
    if (claimed > 0 && Board(type, "main", claimed).EndsUtc() > now + kSetBack)
      claimed = std::min(claimed, Board(type, "main").version - 1);
  };
  clamp(info.lastDailyLeaderboardReward, GD::Leaderboards::TYPE_GLOBAL_DAILY);
  clamp(info.lastMVPLeaderboardReward, GD::Leaderboards::TYPE_GLOBAL_MVP);
}

// A negative interval in the settings turns refills off. The wait starts anew with each refill
// granted, even with one that adds nothing because the player is at the limit.
Answer<RefillKeyTokensRequest> Refill(LocalBackend& backend, LocalUser& user, const RefillKeyTokensRequest&) {
  const ProgressSettings& settings = backend.rules.progress;
  PlayerInfo& info = *user.data->playerInfo;
  if (settings.keyTokenAdRefillInterval < 0 || Time::UtcNow() < user.nextRefillUtc)
    return ToResponse(ErrorCode::Forbidden, "It is too early for a refill.");
  user.nextRefillUtc = Time::UtcNow() + settings.keyTokenAdRefillInterval * 1'000LL;
  // With a limit of 10 and a refill of 5, 8 tokens become 10, while 12 stay 12.
  int refilled = std::min(info.keyTokens + settings.keyTokenAdRefillValue, settings.keyTokenMaxValue);
  info.keyTokens = std::max(info.keyTokens, refilled);
  return RefillKeyTokensResponse{.keyTokens = info.keyTokens};
}

// ---- Trophies and missions

Answer<ClaimTrophyRoadItemRequest> ClaimStep(LocalBackend& backend, LocalUser& user,
                                             const ClaimTrophyRoadItemRequest& request) {
  int& claimed = user.data->playerInfo->trophyRoad->maxRewardClaimedTrophies;
  int trophies = Belongings::Trophies(*user.inventory);
  ClaimTrophyRoadItemResponse response{.playerInfo = user.data->playerInfo};
  // Steps are claimed one at a time, so the list must rise in trophies: the first above the
  // claimed mark is next. With 100 claimed, 250 trophies and steps at 100, 200 and 300, the step
  // at 200 is given. A repeated request then meets the one at 300 and gets nothing.
  auto step = backend.rules.trophyRoad.items.Find([&](const auto& item) { return item->requiredTrophies > claimed; });
  if (!step || (*step)->requiredTrophies > trophies) return response;
  // A claim that isn't due gets an answer without an item, not an error. Zero asks for whichever
  // step is next.
  if (request.requiredTrophies != 0 && request.requiredTrophies != (*step)->requiredTrophies) return response;
  const TheoreticalItem reward = UsefulTo(*user.inventory, {(*step)->id, (*step)->amount}, backend.rules.prices);
  // A copy, since the reward may differ from the step's and the rules must stay as they are.
  response.claimedItem = Shared<TrophyRoadRewardItem>::Make(**step);
  response.claimedItem->id = reward.id;
  response.claimedItem->amount = reward.amount;
  claimed = (*step)->requiredTrophies;
  Belongings::Give(*user.inventory, reward);  // gates are no belongings
  return response;
}

// The game keeps the missions, so it is believed, up to what one of the kind can give.
Answer<ClaimMissionRewardRequest> ClaimMission(LocalBackend& backend, LocalUser& user,
                                               const ClaimMissionRewardRequest& request) {
  constexpr int kMostRewards = 16;
  if (request.rewards.Count() > kMostRewards) return TooLarge();
  if (!backend.Believes(user.missions)) return TooFast();
  ClaimMissionRewardResponse response{.claimedItems = Fresh};
  // A copy of the limits, used up below: the first reward of an item sets its limit to zero, so a
  // second entry gives nothing. With a limit of 50, entries of 30 and 30 give 30 in all.
  Map<Text, int> left = backend.rules.missionRewards.Get(request.trackerId);
  for (const Shared<TheoreticalItem>& item : request.rewards) {
    int* most = item ? left.Find(item->id) : nullptr;
    if (!most || std::min(item->amount, *most) <= 0 || !backend.rules.IsItem(item->id)) continue;
    int amount = std::min(item->amount, std::exchange(*most, 0));
    response.claimedItems.Add(Shared<TheoreticalItem>::Make(item->id, amount))->expire = item->expire;
  }
  Belongings::Give(*user.inventory, response.claimedItems);
  return response;
}

// Into those of the same day or week only.
bool SaveMission(Database& store, const Text& userId, const BuyMissionRequest& request) {
  // The result is false only where the write fails. With no save, an unreadable one or one of
  // another reset time there is nothing to change, and the purchase goes through.
  Bytes saved = CloudSaves::Read(store, userId, request.saveKey);
  if (saved.IsEmpty() || !request.mission) return true;
  MissionCollection missions;
  try {
    missions = Unpack<MissionCollection>(saved);
  } catch (const FormatFault&) {
    return true;  // the game draws others
  }
  if (missions.nextResetUTC != request.nextResetUTC) return true;
  missions.Put(request.mission, request.replacedId);
  std::vector<uint8_t> bytes;
  Pack(bytes, missions);
  return CloudSaves::Write(store, userId, {{request.saveKey, Bytes(std::move(bytes))}});
}

// The player has the mission already. Where another device has spent the gems since, it costs what is left.
Answer<BuyMissionRequest> BuyMission(LocalBackend& backend, LocalUser& user, const BuyMissionRequest& request) {
  int gems = std::min(backend.rules.ads.adToGemsRate, Belongings::Count(*user.inventory, GD::Currency::GE));
  Belongings::PayExtra(*user.inventory, request.token, gems);
  if (!SaveMission(backend.store, user.Id(), request)) return TooLarge();
  return BuyMissionResponse{.currency = user.inventory->currency};
}

}  // namespace

// The order matters: stamps are mended before the recharge counts from them, and what has expired
// leaves the inventory before the daily items and the wheel are drawn to suit it.
void LetTimePass(const Rules& rules, LocalUser& user) {
  ForgetTheFuture(rules.progress, user);
  RechargeKeyTokens(rules.progress, *user.data->playerInfo);
  BeginSeason(rules, user);
  Belongings::Expire(*user.inventory, Time::UtcNow());
  RestockDailyItems(rules, user);
  RestockWheel(rules, user);
}

void AnswerProgress(LocalBackend& backend) {
  backend.On(&Refill);
  backend.On(&ClaimStep);
  backend.On(&ClaimMission);
  backend.On(&BuyMission);
}

}  // namespace game::tessel
