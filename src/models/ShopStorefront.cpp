/*
 * Prices what the shop sells and finds it by store id. For a StorefrontItem the price passes from
 * the PriceEntry through the PriceBook, and a negative one means along the whole way that it isn't
 * sold.
 */
#include "models/ShopStorefront.h"

namespace game {

REGISTER(TheoreticalItem);
REGISTER(PriceEntry);
REGISTER(PriceBook);
REGISTER(StorefrontItem);
REGISTER(BattlePassItem);
REGISTER(SpecialStorefrontPackProperties);
REGISTER(SpecialStorefrontPack);
REGISTER(ShopStorefront);

float PriceEntry::GetPrice(StoreCurrency curr, float discount) const {
  // A price of 200 with a discount of 0.25 gives 150. An unsold -1 becomes -0.75, so test for a
  // negative price, not for -1.
  for (auto [currency, price] : {std::pair(StoreCurrency::CO, CO), {StoreCurrency::GE, GE}, {StoreCurrency::RM, RM}})
    if (currency == curr) return price - price * discount;
  return -1;
}

bool PriceBook::GetPrice(const Text& itemId, StoreCurrency currency, float& price, float discount) const {
  auto entry = defaultPrices.Find([&](const Shared<PriceEntry>& found) { return found && found->id == itemId; });
  price = entry ? (*entry)->GetPrice(currency, discount) : -1;
  return price >= 0;
}

float StorefrontItem::GetPrice(const PriceBook* book) const {
  float unit;
  // The order matters: unit has a value only after the book was asked.
  return book && !id.IsAbsent() && book->GetPrice(id, storeCurrency, unit, discount) ? unit * float(amount) : -1;
}

bool ShopStorefront::TryFind(int storeId, Shared<IStoreItem>& item) const {
  auto matches = [&](const auto& found) { return found && found->storeId == storeId; };
  // The first match wins, and packs come last.
  for (const Shared<StoreShelf>* shelf : {&dailyItems, &chests, &gems, &coins, &boosters})
    if (auto found = *shelf ? (*shelf)->item.Find(matches) : nullptr) {
      item = *found;
      return true;
    }
  auto pack = specialPacks.Find([&](const auto& container) { return container && matches(container->item); });
  item = pack ? Shared<IStoreItem>((*pack)->item) : nullptr;
  return pack != nullptr;
}

}  // namespace game
