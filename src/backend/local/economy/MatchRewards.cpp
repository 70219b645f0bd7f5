/*
 * Grants what a match has won and lets the player double it. Grant limits the reported amounts,
 * adds them to the inventory and keeps them in user.matchReward; Double reads that list, pays out
 * at most the same again and empties it. So Double needs a Grant before it, and a new Grant
 * replaces what wasn't doubled.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/Economy.h"
#include "models/BonusLimit.h"

namespace game::tessel {
namespace {

// The game is believed, up to what a match can give.
Answer<GrantMatchRewardRequest> Grant(LocalBackend& backend, LocalUser& user, const GrantMatchRewardRequest& request) {
  if (std::min({request.rewardKeys, request.rewardCoins, request.rewardGems}) < 0)
    return ToResponse(ErrorCode::BadRequest, "A reward takes nothing away.");
  if (!backend.Believes(user.matches)) return TooFast();
  const Rules& rules = backend.rules;
  PlayerInfo& info = *user.data->playerInfo;
  UserInventoryModel& inventory = *user.inventory;
  // Keys are drawn from keyTokens, and each doubled one uses up a booster. With 10 tokens, 4
  // boosters and 12 keys that the rules allow, 10 keys are granted, 4 more are added, and no token
  // or booster is left.
  int keys = std::min(rules.matchKeys.Clamp(request.rewardKeys), info.keyTokens);
  int doubled = std::min(keys, Belongings::Count(inventory, GD::Boosters::KEY_DOUBLER_BOOSTER));
  info.keyTokens -= keys;
  Belongings::Take(inventory, GD::Boosters::KEY_DOUBLER_BOOSTER, doubled);
  Belongings::Give(inventory, {GD::Currency::KE, doubled});

  // Keys that came from boosters aren't recorded here, so Double doesn't count them.
  user.matchReward = Fresh;
  for (auto [id, amount] : {std::pair(GD::Currency::CO, rules.matchCoins.Clamp(request.rewardCoins)),
                            {GD::Currency::GE, rules.matchGems.Clamp(request.rewardGems)},
                            {GD::Currency::KE, keys}}) {
    Belongings::Give(inventory, {id, amount});
    user.matchReward.Add(Shared<TheoreticalItem>::Make(id, amount));
  }
  InventoryHeroItem* hero = Belongings::FindHero(inventory, request.heroId);
  // Where the rules let a change of -8 through, a hero with 5 trophies ends at 0.
  if (hero) hero->trophy = std::clamp(hero->trophy + rules.matchTrophies.Clamp(request.trophies), 0, 1'000'000);
  // Summed anew after the change, so the total can't drift from the heroes.
  user.data->stats->totalTrophies = Belongings::Trophies(inventory);
  return GrantMatchRewardResponse{.playerInfo = user.data->playerInfo,
                                  .currency = inventory.currency,
                                  .heroId = request.heroId,
                                  .trophies = hero ? hero->trophy : 0,
                                  .keyBoosterCount = Belongings::Count(inventory, GD::Boosters::KEY_DOUBLER_BOOSTER)};
}

// Once for each match, and no more than it gave.
Answer<DoubleMatchRewardRequest> Double(LocalBackend& backend, LocalUser& user,
                                        const DoubleMatchRewardRequest& request) {
  if (user.matchReward.IsEmpty()) return ToResponse(ErrorCode::Forbidden, "There is nothing to double.");
  if (!Belongings::PayExtra(*user.inventory, request.token, backend.rules.ads.adToGemsRate))
    return ToResponse(ErrorCode::Forbidden, "Too few gems.");
  DoubleMatchRewardResponse response{.token = request.token, .reward = Fresh};
  for (const Shared<TheoreticalItem>& granted : user.matchReward)
    for (const Shared<TheoreticalItem>& wanted : request.reward)
      if (wanted && wanted->id == granted->id) {
        // Granted 30 with a limit of 20, a wish for 50 gives 20 and one for -5 gives 0.
        int most = std::min(granted->amount, BonusLimitOf(*granted, backend.rules.progress.bonusLimits));
        response.reward.Add(Shared<TheoreticalItem>::Make(granted->id, std::max(std::min(wanted->amount, most), 0)));
        Belongings::Give(*user.inventory, *response.reward.Last());
        // Each granted item is matched once, so naming an id twice in the request doesn't pay
        // twice.
        break;
      }
  user.matchReward = Fresh;
  return response;
}

}  // namespace

void AnswerMatchRewards(LocalBackend& backend) {
  backend.On(&Grant);
  backend.On(&Double);
}

}  // namespace game::tessel
