/*
 * Draws random items for a player out of weighted buckets. For each bucket Draw rolls its chance,
 * picks the list of drops, then lets DrawOne choose as often as the quantity says, joining equal
 * ids into one item. The inventory is only read, so a caller has to pass the result to
 * Belongings::Give.
 */
#include "backend/local/economy/Drops.h"

#include "backend/local/economy/Belongings.h"
#include "foundation/time/Time.h"

namespace game::tessel {
namespace {

int AnyOf(const MinMaxInt& range) { return RandomGenerator::Range(range.min, range.max + 1); }  // its ends, too

bool HasNoLevelLeft(const InventoryHeroItem* hero) { return hero && hero->lvl >= GD::CONST::MAX_HERO_LVL; }

const DropItem* DrawOne(const List<DropItem>& drops, const std::function<bool(const Text& id)>& isWanted) {
  int total = 0;
  for (const DropItem& drop : drops) total += isWanted(drop.id) ? drop.weight : 0;
  // With weights 5, 3 and 2 a roll of 6 leaves 1 after the first and -2 after the second, which is
  // drawn. Where nothing is wanted, -1 keeps the loop from choosing.
  int left = total > 0 ? RandomGenerator::Range(0, total) : -1;
  for (const DropItem& drop : drops)
    if (left >= 0 && isWanted(drop.id) && (left -= drop.weight) < 0) return &drop;
  return nullptr;
}

}  // namespace

bool IsUseless(const UserInventoryModel& inventory, const Text& id) {
  return GD::ItemClass::ExtractFromId(id) == GD::ItemClass::CARD &&
         HasNoLevelLeft(Belongings::FindHero(inventory, GD::HeroOfCard(id)));
}

List<Shared<TheoreticalItem>> Draw(const Rules& rules, const UserInventoryModel& inventory,
                                   const List<DropBucket>& buckets) {
  auto items = List<Shared<TheoreticalItem>>::Empty();
  auto find = [&](const Text& id) {
    auto found = items.Find([&](const auto& item) { return item->id == id; });
    return found ? found->Get() : nullptr;
  };
  for (const DropBucket& bucket : buckets) {
    if (bucket.chance < 1 && RandomGenerator::Range(0.0f, 1.0f) >= bucket.chance) continue;
    const List<DropItem>* source = rules.dropSources.Find(bucket.source);
    const List<DropItem>& drops = source ? *source : bucket.drops;
    auto isWanted = [&](const Text& id) {
      // What this call has drawn already counts as owned, so two buckets can't give the same
      // locked item.
      return bucket.type != DropBucketType::LockedItemsOnly || (!Belongings::Count(inventory, id) && !find(id));
    };
    for (int i = AnyOf(bucket.quantity); i > 0; --i) {
      const DropItem* drop = DrawOne(drops, [&](const Text& id) { return isWanted(id) && !IsUseless(inventory, id); });
      if (!drop) drop = DrawOne(drops, isWanted);
      if (!drop) break;
      int amount = AnyOf(drop->amount);
      if (TheoreticalItem* same = find(drop->id))
        same->amount += amount;
      else
        items.Add(Shared<TheoreticalItem>::Make(drop->id, amount));
      // Looked up again, since the item may be new or joined; the latest draw sets the date for
      // the whole amount.
      if (drop->expireDuration > 0) find(drop->id)->expire = Time::UtcNow() + drop->expireDuration * 1'000LL;
    }
  }
  return items;
}

TheoreticalItem UsefulTo(const UserInventoryModel& inventory, const TheoreticalItem& reward, const PriceBook& prices) {
  constexpr float kLeast = 100;
  if (!HasNoLevelLeft(Belongings::FindHero(inventory, reward.id))) return reward;
  float gems;
  prices.GetPrice(reward.id, StoreCurrency::GE, gems, 0);
  // A hero at 40 gems becomes 100 coins, one at 500 becomes 500.
  return {GD::Currency::CO, int(std::max(gems, kLeast))};
}

}  // namespace game::tessel
