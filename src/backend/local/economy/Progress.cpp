#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/local/economy/Shop.h"
#include "backend/protocol/Economy.h"
#include "models/BattlePassTires.h"

namespace game::tessel {
namespace {

void RechargeKeyTokens(const ProgressSettings& settings, PlayerInfo& info) {
  int64_t delay = settings.keyTokenRechargeDelayMinutes * 60'000LL;
  int64_t times = delay > 0 ? (Time::UtcNow() - info.lastKeyTokenRechargeUtc) / delay : 0;
  if (times <= 0) return;
  info.lastKeyTokenRechargeUtc += times * delay;
  int64_t tokens = info.keyTokens + times * settings.keyTokenRechargeRate;
  info.keyTokens = std::max(info.keyTokens, int(std::min<int64_t>(tokens, settings.keyTokenMaxValue)));
}

// Its keys and what was claimed go with a season.
void BeginSeason(const Rules& rules, LocalUser& user) {
  BattlePassPlayerProgress& progress = *user.data->playerInfo->battlePass;
  if (Time::UtcNow() < progress.utcValidUntil) return;
  for (const BattlePass& season : rules.seasons)
    for (const BattlePassDateRange& range : season.timeRanges)
      if (range.IsIn(Time::UtcNow())) {
        progress = {.battlePassId = season.id, .utcValidUntil = range.toUtc};
        user.inventory->currency.Set(GD::Currency::KE, 0);
        return;
      }
}

// ---- The battle pass

const BattlePass* SeasonOf(const Rules& rules, const LocalUser& user) {
  const Text& id = user.data->playerInfo->battlePass->battlePassId;
  return rules.seasons.Find([&](const BattlePass& season) { return season.id == id && !season.tires.IsEmpty(); });
}

// Clothes and emotes that the player has already are passed over.
int NextTire(const BattlePass& season, const UserInventoryModel& inventory, int claimed,
             BattlePassRewardItem BattlePassTire::*track) {
  int next = claimed + 1;
  for (; next < season.tires.Count(); ++next) {
    const Text& id = (season.tires[next].*track).id;
    Text itemClass = GD::ItemClass::ExtractFromId(id);
    bool isUnique = itemClass == GD::ItemClass::SKIN || itemClass == GD::ItemClass::EMOTE;
    if (!id.IsEmpty() && !(isUnique && Belongings::Count(inventory, id))) break;
  }
  return next;
}

Answer<ClaimBattlePassItemRequest> ClaimTire(LocalBackend& backend, LocalUser& user,
                                             const ClaimBattlePassItemRequest& request) {
  const Rules& rules = backend.rules;
  BattlePassPlayerProgress& progress = *user.data->playerInfo->battlePass;
  const BattlePass* season = SeasonOf(rules, user);
  if (!season) return ToResponse(ErrorCode::BadRequest, "There is no season.");
  if (request.premium && !progress.isPremium) return ToResponse(ErrorCode::Forbidden, "The pass isn't premium.");

  auto track = request.premium ? &BattlePassTire::premium : &BattlePassTire::free;
  int& claimed = request.premium ? progress.claimedPremiumIdx : progress.claimedFreeIdx;
  int& keys = user.inventory->currency.GetOrAdd(GD::Currency::KE);
  ClaimBattlePassItemResponse response{.playerInfo = user.data->playerInfo};
  int next = NextTire(*season, *user.inventory, claimed, track);
  if (next < season->tires.Count()) {
    if (keys >= season->tires[next].keys) {
      response.claimedItems.Add(Shared<TheoreticalItem>::Make((season->tires[next].*track).ToTheoreticalItem()));
      claimed = next;
    }
  } else if (!request.premium && season->HasExtraTires() && keys >= BattlePassTires::KeysOfExtraTire(*season)) {
    response.claimedItems = Draw(rules, *user.inventory, season->extraTires);
    keys -= season->keysPerExtraTire;
  }
  Belongings::Give(*user.inventory, response.claimedItems);
  response.currency = user.inventory->currency;
  return response;
}

Answer<BoostBattlePassRequest> Boost(LocalBackend& backend, LocalUser& user, const BoostBattlePassRequest&) {
  const BattlePass* season = SeasonOf(backend.rules, user);
  if (!season) return ToResponse(ErrorCode::BadRequest, "There is no season.");
  int keys = Belongings::Count(*user.inventory, GD::Currency::KE);
  int boost = backend.rules.progress.battlePassBoostKeysValue;
  if (!BattlePassTires::BoostReachesNext(*season, keys, boost))
    return ToResponse(ErrorCode::Forbidden, "A boost doesn't reach the next tier.");
  Belongings::Give(*user.inventory, {GD::Currency::KE, boost});
  return BoostBattlePassResponse{.keys = keys + boost};
}

Answer<RefillKeyTokensRequest> Refill(LocalBackend& backend, LocalUser& user, const RefillKeyTokensRequest&) {
  const ProgressSettings& settings = backend.rules.progress;
  PlayerInfo& info = *user.data->playerInfo;
  if (settings.keyTokenAdRefillInterval < 0 || Time::UtcNow() < user.nextRefillUtc)
    return ToResponse(ErrorCode::Forbidden, "It is too early for a refill.");
  user.nextRefillUtc = Time::UtcNow() + settings.keyTokenAdRefillInterval * 1'000LL;
  int refilled = std::min(info.keyTokens + settings.keyTokenAdRefillValue, settings.keyTokenMaxValue);
  info.keyTokens = std::max(info.keyTokens, refilled);
  return RefillKeyTokensResponse{.keyTokens = info.keyTokens};
}

// ---- Trophies and missions

Answer<ClaimTrophyRoadItemRequest> ClaimStep(LocalBackend& backend, LocalUser& user,
                                             const ClaimTrophyRoadItemRequest&) {
  int& claimed = user.data->playerInfo->trophyRoad->maxRewardClaimedTrophies;
  int trophies = Belongings::Trophies(*user.inventory);
  ClaimTrophyRoadItemResponse response{.playerInfo = user.data->playerInfo};
  auto step = backend.rules.trophyRoad.items.Find([&](const auto& item) { return item->requiredTrophies > claimed; });
  if (!step || (*step)->requiredTrophies > trophies) return response;
  response.claimedItem = *step;
  claimed = (*step)->requiredTrophies;
  Belongings::Give(*user.inventory, {(*step)->id, (*step)->amount});  // gates are no belongings
  return response;
}

// The game keeps the missions, so it is believed, as far as the items exist.
Answer<ClaimMissionRewardRequest> ClaimMission(LocalBackend& backend, LocalUser& user,
                                               const ClaimMissionRewardRequest& request) {
  constexpr int kMostRewards = 16;
  if (request.rewards.Count() > kMostRewards) return TooLarge();
  ClaimMissionRewardResponse response{.claimedItems = Fresh};
  for (const Shared<TheoreticalItem>& item : request.rewards)
    if (item && item->amount > 0 && backend.rules.IsItem(item->id))
      response.claimedItems.Add(Shared<TheoreticalItem>::Make(item->id, item->amount))->expire = item->expire;
  Belongings::Give(*user.inventory, response.claimedItems);
  return response;
}

}  // namespace

void LetTimePass(const Rules& rules, LocalUser& user) {
  RechargeKeyTokens(rules.progress, *user.data->playerInfo);
  BeginSeason(rules, user);
  Belongings::Expire(*user.inventory, Time::UtcNow());
  RestockDailyItems(rules, user);
  RestockPacks(rules, user);
  RestockWheel(rules, user);
}

void AnswerProgress(LocalBackend& backend) {
  backend.On(&ClaimTire);
  backend.On(&Boost);
  backend.On(&Refill);
  backend.On(&ClaimStep);
  backend.On(&ClaimMission);
}

}  // namespace game::tessel
