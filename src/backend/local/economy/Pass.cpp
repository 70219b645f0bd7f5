/*
 * Runs the season pass: claims on a free and a premium track, boosts of keys, and the change from
 * one season to the next. GiveNext does the giving for a single claim and for GiveAllReached,
 * which BeginSeason calls before it replaces progress and keys. What is given then is collected in
 * user.seasonRewards until ReportSeason hands it over. The keys live in the inventory's currency,
 * the claimed indexes in playerInfo->battlePass, and a new season has to change both.
 */
#include "backend/local/economy/Pass.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/protocol/Economy.h"
#include "engine/base/Json.h"
#include "models/BattlePassTires.h"

namespace game::tessel {
namespace {

// Null when the player's season isn't in the rules or has no tires.
const BattlePass* SeasonOf(const Rules& rules, const LocalUser& user) {
  const Text& id = user.data->playerInfo->battlePass->battlePassId;
  return rules.seasons.Find([&](const BattlePass& season) { return season.id == id && !season.tires.IsEmpty(); });
}

// Clothes and emotes that the player has already are passed over.
int NextTire(const BattlePass& season, const UserInventoryModel& inventory, int claimed,
             BattlePassRewardItem BattlePassTire::*track) {
  int next = claimed + 1;
  // Tires with no reward on this track are skipped as well: with 2 claimed, 3 empty and 4 an owned
  // skin, the result is 5. A result equal to the count of tires means that none is left.
  for (; next < season.tires.Count(); ++next) {
    const Text& id = (season.tires[next].*track).id;
    Text itemClass = GD::ItemClass::ExtractFromId(id);
    bool isUnique = itemClass == GD::ItemClass::SKIN || itemClass == GD::ItemClass::EMOTE;
    if (!id.IsEmpty() && !(isUnique && Belongings::Count(inventory, id))) break;
  }
  return next;
}

// Empty where the keys don't reach it, or where it isn't the one that is wanted.
LocalUser::Items GiveNext(const Rules& rules, const BattlePass& season, LocalUser& user, bool isPremium,
                          std::optional<int> wanted = {}) {
  BattlePassPlayerProgress& progress = *user.data->playerInfo->battlePass;
  auto track = isPremium ? &BattlePassTire::premium : &BattlePassTire::free;
  int& claimed = isPremium ? progress.claimedPremiumIdx : progress.claimedFreeIdx;
  int& keys = user.inventory->currency.GetOrAdd(GD::Currency::KE);
  auto items = LocalUser::Items::Empty();
  int next = NextTire(season, *user.inventory, claimed, track);
  // A repeated claim of a tire names an index already passed and gets nothing; an extra tire goes
  // by the count of tires.
  if (wanted.value_or(next) != next) return items;
  if (next < season.tires.Count()) {
    if (keys >= season.tires[next].keys) {
      const TheoreticalItem reward = (season.tires[next].*track).ToTheoreticalItem();
      // Exchanged before it goes into the list, so that the answer names what is really given.
      items.Add(Shared<TheoreticalItem>::Make(UsefulTo(*user.inventory, reward, rules.prices)));
      claimed = next;
    }
  } else if (!isPremium && season.HasExtraTires() && keys >= BattlePassTires::KeysOfExtraTire(season)) {
    items = Draw(rules, *user.inventory, season.extraTires);
    // The keys of a tire are a threshold and stay; an extra one costs keys and leaves the claimed
    // index alone, so it can be reached again.
    keys -= season.keysPerExtraTire;
  }
  Belongings::Give(*user.inventory, items);
  return items;
}

// A game opens chests by itself; of all else it is told, each kind in one.
void Note(LocalUser::Items& told, const LocalUser::Items& given) {
  for (const Shared<TheoreticalItem>& item : given) {
    if (item->itemClass == GD::ItemClass::CHEST) continue;
    if (auto* known = told.Find([&](const auto& each) { return each->id == item->id; }))
      (*known)->amount += item->amount;
    else
      told.Add(Shared<TheoreticalItem>::Make(*item));
  }
}

void GiveAllReached(const Rules& rules, LocalUser& user) {
  const BattlePass* season = SeasonOf(rules, user);
  if (!season) return;
  for (bool isPremium : {false, true}) {
    if (isPremium && !user.data->playerInfo->battlePass->isPremium) return;
    // Each round moves the claimed index on or spends keys on an extra tire, and the first empty
    // result ends it.
    for (LocalUser::Items given; !(given = GiveNext(rules, *season, user, isPremium)).IsEmpty();)
      Note(user.seasonRewards, given);
  }
}

Answer<ClaimBattlePassItemRequest> ClaimTire(LocalBackend& backend, LocalUser& user,
                                             const ClaimBattlePassItemRequest& request) {
  const BattlePass* season = SeasonOf(backend.rules, user);
  if (!season) return ToResponse(ErrorCode::BadRequest, "There is no season.");
  if (request.premium && !user.data->playerInfo->battlePass->isPremium)
    return ToResponse(ErrorCode::Forbidden, "The pass isn't premium.");
  // Nothing reached isn't an error: the items are empty, and the game still gets its present
  // progress and keys.
  LocalUser::Items items = GiveNext(backend.rules, *season, user, request.premium, request.tire);
  return ClaimBattlePassItemResponse{
      .claimedItems = items, .playerInfo = user.data->playerInfo, .currency = user.inventory->currency};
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

}  // namespace

// Keys and claims go with a season. Where the clock had only been ahead, the one that runs goes on as it was left.
void BeginSeason(const Rules& rules, LocalUser& user) {
  BattlePassPlayerProgress& progress = *user.data->playerInfo->battlePass;
  int64_t now = Time::UtcNow();
  for (const BattlePass& season : rules.seasons)
    for (const BattlePassDateRange& range : season.timeRanges) {
      if (!range.IsIn(now) || !IsOver(now, progress.utcValidUntil, range.toUtc)) continue;
      // Has to run first, as it finds the old season by the id in progress and may spend keys.
      GiveAllReached(rules, user);
      int& keys = user.inventory->currency.GetOrAdd(GD::Currency::KE);
      LeftPass left{.progress = progress, .keys = keys};
      // The end time tells whether the pass put aside belongs to this very range. If so, its
      // progress and keys return; if not, both start afresh: a balance of 340 keys goes into
      // leftPass and becomes 0.
      bool goesOn = user.leftPass.progress.utcValidUntil == range.toUtc;
      progress = goesOn ? user.leftPass.progress
                        : BattlePassPlayerProgress{.battlePassId = season.id, .utcValidUntil = range.toUtc};
      keys = goesOn ? user.leftPass.keys : 0;
      // Stored last, since the lines above still read the old one.
      user.leftPass = left;
      return;
    }
}

Shared<UserDataModel> ReportSeason(LocalUser& user) {
  if (user.seasonRewards.IsEmpty()) return user.data;
  auto report = Shared<UserDataModel>::Make(*user.data);
  // The copy would otherwise share playerInfo with the player's own data, and setting the variable
  // would write the rewards there too.
  report->playerInfo = Shared<PlayerInfo>::Make(*report->playerInfo);
  report->playerInfo->variables.Set(PlayerInfo::kSeasonRewards, ToJson(user.seasonRewards));
  user.seasonRewards = Fresh;
  return report;
}

void AnswerPass(LocalBackend& backend) {
  backend.On(&ClaimTire);
  backend.On(&Boost);
}

}  // namespace game::tessel
