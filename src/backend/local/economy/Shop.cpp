/*
 * Builds the shop that a player sees and sells from it. StorefrontOf joins shelves from the rules
 * with the daily items and packs in his own data. Purchase looks offers up there or among his
 * packs by number, so prices and contents never come from the request. After the checks, Sell
 * takes the price, records the purchase and hands out the items; IsCoolingDown reads those
 * records. StorefrontOf passes on the daily items as they are, so RestockDailyItems has to run
 * before it.
 */
#include "backend/local/economy/Shop.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/local/economy/Drops.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/PushMessages.h"
#include "foundation/math/MathX.h"

namespace game::tessel {
namespace {

// Purchase records hold the number of an offer but not its shelf, so the daily numbers, which
// start here, must not meet those of other offers.
constexpr int kFirstDailyId = 1'000;

Shared<StoreShelf> Shelf(const Rules& rules, std::string_view key) {
  auto items = rules.Title<List<Shared<StorefrontItem>>>(key);
  for (Shared<StorefrontItem>& item : items) item->itemClass = GD::ItemClass::ExtractFromId(item->id);
  return Shared<StoreShelf>::Make(items, Time::UtcNow() + kDay);
}

// An unknown name gives an empty shelf, on which Purchase finds nothing and refuses.
Shared<StoreShelf> ShelfNamed(const ShopStorefront& shop, const Text& name) {
  for (auto& [shelf, items] : {std::pair(GD::StoreShelves::DAILY_ITEMS, shop.dailyItems),
                               {GD::StoreShelves::BOOSTER, shop.boosters},
                               {GD::StoreShelves::CHESTS, shop.chests},
                               {GD::StoreShelves::GEMS, shop.gems},
                               {GD::StoreShelves::COINS, shop.coins}})
    if (name == shelf) return items;
  return Fresh;
}

// The game takes an item's first record, and the last one for what was bought just now.
void Remember(UserDataModel& data, const PurchaseRecord& purchase) {
  // There is one record for each number, the newest last. Beyond 50 the oldest goes, and the
  // cooldown that IsCoolingDown read from it ends too.
  constexpr int kRemembered = 50;
  data.latestPurchases.RemoveIf([&](const auto& record) { return record->storeId == purchase.storeId; });
  data.latestPurchases.Add(Shared<PurchaseRecord>::Make(purchase));
  if (data.latestPurchases.Count() > kRemembered) data.latestPurchases.RemoveAt(0);
}

// A pass expires with the season that the player saw.
bool IsMeant(const PurchaseItemRequest& request, const LocalUser::Items& items) {
  // Items are compared in order by id and amount, and a different count fails as well. For a pass,
  // the end is the one named in the request, where zero means none. A request without goods
  // accepts whatever is on offer.
  auto isSame = [now = Time::UtcNow()](const auto& a, const auto& b) {
    const bool isOver = a && a->id == GD::Boosters::PREMIUM_BATTLE_PASS && a->expire != 0 && a->expire <= now;
    return a && b && a->id == b->id && a->amount == b->amount && !isOver;
  };
  return request.goods.IsEmpty() || std::ranges::equal(request.goods, items, isSame);
}

Answer<PurchaseItemRequest> HasChanged() { return ToResponse(ErrorCode::Forbidden, "The offer is another one now."); }
Answer<PurchaseItemRequest> HasIt() { return ToResponse(ErrorCode::Forbidden, "The player has it already."); }

// Taking the price is the last step that can refuse, so nothing is recorded or given before it is
// paid. A pass isn't put into the inventory: isPremium refers into the player's data, and setting
// it is what gives him the pass.
Answer<PurchaseItemRequest> Sell(LocalBackend& backend, LocalUser& user, const IStoreItem& offer,
                                 const LocalUser::Items& items) {
  auto isPass = [](const Shared<TheoreticalItem>& item) { return item->id == GD::Boosters::PREMIUM_BATTLE_PASS; };
  bool& isPremium = user.data->playerInfo->battlePass->isPremium;
  if (IsCoolingDown(*user.data, offer) || (isPremium && items.Find(isPass))) return HasIt();

  // An advertisement is all that those for AD cost.
  int price = offer.Currency() == StoreCurrency::AD ? 0 : MathX::RoundToInt(offer.GetPrice(&backend.rules.prices));
  // The price is whole by now, so 99.6 is taken as 100. For zero nothing is taken, and a price
  // below zero is refused.
  if (price < 0 || (price > 0 && !Belongings::Take(*user.inventory, GD::ToCurrencyString(offer.Currency()), price)))
    return ToResponse(ErrorCode::Forbidden, "It can't be paid.");
  Remember(*user.data, {offer.StoreId(), offer.Currency(), float(price), Time::UtcNow()});
  for (const Shared<TheoreticalItem>& item : items)
    if (!isPass(item)) Belongings::Give(*user.inventory, *item);
  if (items.Find(isPass)) {
    isPremium = true;
    // The answer carries only items and purchases, so the pass reaches the game with his pushed
    // data.
    backend.sessions.Push(user.Id(), CombinedDataMessage{.serverUtc = Time::UtcNow(), .userData = user.data});
  }
  return PurchaseItemResponse{.claimedItems = items, .latestPurchases = user.data->latestPurchases};
}

Answer<PurchaseItemRequest> Purchase(LocalBackend& backend, LocalUser& user, const PurchaseItemRequest& request) {
  // A pack that he doesn't hold falls through to ShelfNamed, which has no shelf of this name, and
  // so ends as HasChanged.
  if (request.storeShelf == GD::StoreShelves::SPECIAL_PACK)
    if (auto pack = user.packs.Find([&](const auto& held) { return held->item->storeId == request.storeId; })) {
      if ((*pack)->validUntil <= Time::UtcNow() || !IsMeant(request, (*pack)->item->items)) return HasChanged();
      if (!IsWanted(user, *(*pack)->item)) return HasIt();
      return Sell(backend, user, *(*pack)->item, (*pack)->item->items);
    }
  Shared<StoreShelf> shelf = ShelfNamed(*StorefrontOf(backend.rules, user), request.storeShelf);
  auto found = shelf->item.Find([&](const auto& item) { return item->storeId == request.storeId; });
  if (!found) return HasChanged();  // it was one of yesterday's
  // A list of one, so that a single item goes through the same checks and the same sale as the
  // contents of a pack.
  LocalUser::Items items = {Shared<TheoreticalItem>::Make(**found)};
  if (!IsMeant(request, items)) return HasChanged();
  return Belongings::HasOneOf(*user.inventory, items) ? HasIt() : Sell(backend, user, **found, items);
}

}  // namespace

bool IsCoolingDown(const UserDataModel& data, const IStoreItem& item) {
  // The offer's present cooldown is added to the time of purchase. Bought at 1000 with a cooldown
  // of 500, it is still held back at 1499 and free at 1500.
  return data.latestPurchases.Find([&](const Shared<PurchaseRecord>& record) {
    return record->storeId == item.StoreId() && record->utc + item.Cooldown() > Time::UtcNow();
  });
}

void RestockDailyItems(const Rules& rules, LocalUser& user) {
  StoreShelf& shelf = *user.data->playerStoreInfo->dailyItems;
  int64_t now = Time::UtcNow();
  if (!IsOver(now, shelf.validUntil, EndOfDay(now + kSetBack))) return;
  int64_t day = now / kDay;
  shelf.validUntil = EndOfDay(now);
  shelf.item = Fresh;
  auto add = [&](const TheoreticalItem& item, float discount) {
    auto offer = Shared<StorefrontItem>::Make();
    static_cast<TheoreticalItem&>(*offer) = item;
    // On day 19876 the first offer gets 1000 + 876 * 10 = 9760, the second 9761, and the next day
    // starts at 9770. That leaves room for ten offers a day, and the numbers come round again
    // after 1000 days.
    offer->storeId = kFirstDailyId + int(day % 1'000) * 10 + shelf.item.Count();
    // This is the whole time left for the shelf, so counted from a later purchase it ends no
    // sooner than the shelf does: each daily offer sells once.
    offer->cooldown = shelf.validUntil - now;
    offer->discount = discount;
    shelf.item.Add(offer);
  };
  add({GD::Chests::CARDBOARD, 1}, 1);  // a present
  auto buckets = rules.Title<List<DropBucket>>(GD::TitleDataKey::SHOP_DAILY_ITEMS);
  // Drawn items of no use to him are left out, so the shelf may be shorter than the draw.
  for (const Shared<TheoreticalItem>& item : Draw(rules, *user.inventory, buckets))
    if (!IsUseless(*user.inventory, item->id)) add(*item, 0);
}

Shared<ShopStorefront> StorefrontOf(const Rules& rules, const LocalUser& user) {
  auto shop = Shared<ShopStorefront>::Make();
  shop->priceBook->item = Shared<PriceBook>::Make(rules.prices);
  shop->priceBook->validUntil = Time::UtcNow() + kDay;
  shop->dailyItems = user.data->playerStoreInfo->dailyItems;
  shop->chests = Shelf(rules, GD::TitleDataKey::SHOP_CHESTS);
  shop->boosters = Shelf(rules, GD::TitleDataKey::SHOP_BOOSTERS);
  shop->coins = Shelf(rules, GD::TitleDataKey::SHOP_COINS);
  shop->gems = Shelf(rules, GD::TitleDataKey::SHOP_GEMS);
  shop->specialPacks = user.packs;
  return shop;
}

void AnswerShop(LocalBackend& backend) { backend.On(&Purchase); }

}  // namespace game::tessel
