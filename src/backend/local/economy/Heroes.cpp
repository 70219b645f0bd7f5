/*
 * Answers requests to choose a first hero, buy one for gems and raise one by a level. Each handler
 * checks the request against rules and inventory, takes the price, if there is one, through
 * Belongings::Take, and only then gives. A new hero is given with an amount of 1, which makes him
 * level 0.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/Economy.h"
#include "foundation/math/MathX.h"

namespace game::tessel {
namespace {

Answer<ChooseInitialHeroRequest> Choose(LocalBackend& backend, LocalUser& user,
                                        const ChooseInitialHeroRequest& request) {
  if (!user.inventory->heroes.IsEmpty()) return ToResponse(ErrorCode::Forbidden, "There is a hero already.");
  if (!backend.rules.progress.chooseInitialHero.Contains(request.heroId))
    return ToResponse(ErrorCode::BadRequest, "This hero is none to begin with.");
  Belongings::Give(*user.inventory, {request.heroId, 1});
  return ChooseInitialHeroResponse{.inventory = user.inventory};
}

Answer<UnlockHeroRequest> Unlock(LocalBackend& backend, LocalUser& user, const UnlockHeroRequest& request) {
  float gems;
  // The class is checked as well as the price, so other goods that cost gems can't be bought here.
  // GetPrice also fills in what is paid below.
  if (GD::ItemClass::ExtractFromId(request.heroId) != GD::ItemClass::HERO ||
      !backend.rules.prices.GetPrice(request.heroId, StoreCurrency::GE, gems, 0))
    return ToResponse(ErrorCode::BadRequest, "This hero can't be bought.");
  // Has to come before the payment: Give would turn a second hero into a level.
  if (Belongings::FindHero(*user.inventory, request.heroId))
    return ToResponse(ErrorCode::Forbidden, "The hero is unlocked already.");
  if (!Belongings::Take(*user.inventory, GD::Currency::GE, MathX::RoundToInt(gems)))
    return ToResponse(ErrorCode::Forbidden, "Too few gems.");
  Belongings::Give(*user.inventory, {request.heroId, 1});
  return UnlockHeroResponse{.userInventory = user.inventory};
}

Answer<UpgradeHeroRequest> Upgrade(LocalBackend& backend, LocalUser& user, const UpgradeHeroRequest& request) {
  InventoryHeroItem* hero = Belongings::FindHero(*user.inventory, request.heroId);
  auto about = backend.rules.About<HeroCustomData>(request.heroId);
  if (!hero || !about) return ToResponse(ErrorCode::Forbidden, "The hero is locked.");
  auto& [coins, cards] = about->requirements;
  // A game that names the level it saw can't pay twice by repeating itself: after 3 became 4, a
  // second request for 3 is refused.
  if (request.level.value_or(hero->lvl) != hero->lvl)
    return ToResponse(ErrorCode::Forbidden, "The hero has another level now.");
  // Costs are indexed by the present level, so the shorter list sets the limit: with 10 coin and 9
  // card entries, level 9 is the last.
  if (hero->lvl >= std::min(coins.Count(), cards.Count()))
    return ToResponse(ErrorCode::Forbidden, "The hero has the highest level.");
  if (!Belongings::Take(*user.inventory, GD::CardOfHero(hero->id), cards[hero->lvl]) ||
      !Belongings::Take(*user.inventory, GD::Currency::CO, coins[hero->lvl]))
    return ToResponse(ErrorCode::Forbidden, "Too few cards or coins.");
  ++hero->lvl;
  return UpgradeHeroResponse{.currency = user.inventory->currency};
}

}  // namespace

void AnswerHeroes(LocalBackend& backend) {
  backend.On(&Choose);
  backend.On(&Unlock);
  backend.On(&Upgrade);
}

}  // namespace game::tessel
