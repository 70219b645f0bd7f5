/*
 * Picks a limit by id for currencies, by class for boosters and by rarity for cards. Whatever fits
 * none of these gets 0, so nothing may be added.
 */
#include "models/BonusLimit.h"

#include "models/SharedCatalog.h"
#include "models/TheoreticalItem.h"
#include "models/TitleSettings.h"

namespace game {

int BonusLimitOf(const TheoreticalItem& item, const BonusRewardLimits& limits) {
  if (item.id == GD::Currency::CO) return limits.coinsLimit;
  if (item.id == GD::Currency::GE) return limits.gemsLimit;
  if (item.id == GD::Currency::KE) return limits.keysLimit;
  if (item.itemClass == GD::ItemClass::BOOSTER) return limits.boosterLimit;
  if (item.itemClass != GD::ItemClass::CARD) return 0;
  // Only cards come this far, so the catalog isn't asked about other items.
  switch (SharedCatalog::GetRarity(item.id)) {
    case Rarity::Common:
      return limits.commonCardsLimit;
    case Rarity::Rare:
      return limits.rareCardsLimit;
    case Rarity::Epic:
      return limits.epicCardsLimit;
    case Rarity::Legendary:
      return limits.legendaryCardsLimit;
    // A card whose rarity has no limit of its own adds nothing.
    default:
      return 0;
  }
}

}  // namespace game
