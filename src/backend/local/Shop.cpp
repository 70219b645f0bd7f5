/*
 * Sells items and opens chests, and builds the shop that players see. Purchase looks the item up
 * in the storefront that StorefrontOf builds here, so the request only names a shelf and a store
 * id, and the price is the backend's own. What was bought goes into latestPurchases, which
 * IsCoolingDown reads at the next purchase. Open leaves a bonus in chestBonus for ClaimBonus to
 * pay out. RestockDailyItems fills the daily shelf, which StorefrontOf takes as it stands.
 */
#include "backend/local/Shop.h"

#include "backend/local/Areas.h"
#include "backend/local/Belongings.h"
#include "backend/local/Drops.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/PushMessages.h"
#include "foundation/math/MathX.h"

namespace game::tessel {
namespace {

constexpr int kFirstDailyId = 1'000;

Shared<StoreShelf> Shelf(const Rules& rules, std::string_view key) {
  auto items = rules.Title<List<Shared<StorefrontItem>>>(key);
  for (Shared<StorefrontItem>& item : items) item->itemClass = GD::ItemClass::ExtractFromId(item->id);
  return Shared<StoreShelf>::Make(items, Time::UtcNow() + kDay);
}

Shared<StoreShelf> ShelfNamed(const ShopStorefront& shop, const Text& name) {
  for (auto& [shelf, items] : {std::pair(GD::StoreShelves::DAILY_ITEMS, shop.dailyItems),
                               {GD::StoreShelves::BOOSTER, shop.boosters},
                               {GD::StoreShelves::CHESTS, shop.chests},
                               {GD::StoreShelves::GEMS, shop.gems},
                               {GD::StoreShelves::COINS, shop.coins}})
    if (name == shelf) return items;
  // An unknown name gives an empty shelf, so Purchase needs no case of its own for it: it simply
  // doesn't find the item.
  return Fresh;
}

bool IsCoolingDown(const UserDataModel& data, const StorefrontItem& item) {
  return data.latestPurchases.Find([&](const Shared<PurchaseRecord>& record) {
    // Without a cooldown the item can be had again at once, as the record's time is not later than
    // now unless the clock was set back.
    return record->storeId == item.storeId && record->utc + item.cooldown > Time::UtcNow();
  });
}

// The game takes an item's first record, and the last one for what was bought just now.
void Remember(UserDataModel& data, const PurchaseRecord& purchase) {
  constexpr int kRemembered = 50;
  data.latestPurchases.RemoveIf([&](const auto& record) { return record->storeId == purchase.storeId; });
  data.latestPurchases.Add(Shared<PurchaseRecord>::Make(purchase));
  // New records go to the end, so the first is the oldest. IsCoolingDown knows only of those that
  // are kept here.
  if (data.latestPurchases.Count() > kRemembered) data.latestPurchases.RemoveAt(0);
}

Answer<PurchaseItemRequest> Purchase(LocalBackend& backend, LocalUser& user, const PurchaseItemRequest& request) {
  Shared<StoreShelf> shelf = ShelfNamed(*StorefrontOf(backend.rules, user), request.storeShelf);
  auto found = shelf->item.Find([&](const auto& item) { return item->storeId == request.storeId; });
  if (!found) return ToResponse(ErrorCode::BadRequest, "The shop doesn't have it.");
  const StorefrontItem& item = **found;
  if (IsCoolingDown(*user.data, item)) return ToResponse(ErrorCode::Forbidden, "It was bought already.");

  // An advertisement is all that those for AD cost.
  int price = item.storeCurrency == StoreCurrency::AD ? 0 : MathX::RoundToInt(item.GetPrice(&backend.rules.prices));
  Text currency = GD::ToCurrencyString(item.storeCurrency);
  // A price of 0 takes nothing and passes. The payment comes before anything is given, and a
  // failed one ends the request here.
  if (price < 0 || (price > 0 && !Belongings::Take(*user.inventory, currency, price)))
    return ToResponse(ErrorCode::Forbidden, "It can't be paid.");
  if (item.id == GD::Boosters::PREMIUM_BATTLE_PASS) {
    // The pass is a flag in the player's data and no item in his inventory. The response carries
    // no such data, so it is pushed.
    user.data->playerInfo->battlePass->isPremium = true;
    backend.Push(user.Id(), CombinedDataMessage{.serverUtc = Time::UtcNow(), .userData = user.data});
  } else {
    Belongings::Give(*user.inventory, item);
  }
  Remember(*user.data, {item.storeId, item.storeCurrency, float(price), Time::UtcNow()});
  return PurchaseItemResponse{.claimedItems = {Shared<TheoreticalItem>::Make(item)},
                              .latestPurchases = user.data->latestPurchases};
}

// ---- Chests

Answer<OpenChestRequest> Open(LocalBackend& backend, LocalUser& user, const OpenChestRequest& request) {
  auto chest = backend.rules.About<ChestCustomData>(request.chestId);
  // The catalogue has rows for other items as well, so the class is checked too.
  if (!chest || GD::ItemClass::ExtractFromId(request.chestId) != GD::ItemClass::CHEST)
    return ToResponse(ErrorCode::BadRequest, "There is no such chest.");
  if (!Belongings::Take(*user.inventory, request.chestId, 1)) return ToResponse(ErrorCode::Forbidden, "No chest.");
  OpenChestResponse response{.claimedItems = Draw(backend.rules, *user.inventory, chest->buckets)};
  Belongings::Give(*user.inventory, response.claimedItems);
  // The bonus is only offered here; ClaimBonus gives it. It is drawn after the claimed items were
  // given, so Draw sees them in the inventory. It replaces the bonus of the chest before, claimed
  // or not.
  response.bonusItems = user.chestBonus = Draw(backend.rules, *user.inventory, chest->bonus);
  user.data->playerInfo->chestPoints += chest->chestPoints;
  return response;
}

// That of the last chest, once.
Answer<ClaimBonusRequest> ClaimBonus(LocalBackend& backend, LocalUser& user, const ClaimBonusRequest& request) {
  if (user.chestBonus.IsEmpty()) return ToResponse(ErrorCode::Forbidden, "There is no bonus.");
  if (!Belongings::PayExtra(*user.inventory, request.token, backend.rules.ads.adToGemsRate))
    return ToResponse(ErrorCode::Forbidden, "Too few gems.");
  Belongings::Give(*user.inventory, user.chestBonus);
  // Returned and emptied in one step, so a second claim finds nothing.
  return ClaimBonusResponse{.claimedItems = std::exchange(user.chestBonus, Fresh)};
}

}  // namespace

void RestockDailyItems(const Rules& rules, LocalUser& user) {
  StoreShelf& shelf = *user.data->playerStoreInfo->dailyItems;
  int64_t now = Time::UtcNow();
  if (now < shelf.validUntil) return;
  int64_t day = now / kDay;
  shelf.validUntil = (day + 1) * kDay;
  shelf.item = Fresh;
  auto add = [&](const TheoreticalItem& item, float discount) {
    auto offer = Shared<StorefrontItem>::Make();
    static_cast<TheoreticalItem&>(*offer) = item;
    // The id holds the day, so yesterday's purchases don't block today's items. On day 20,005 the
    // third item gets 1,000 + 5 * 10 + 2 = 1052. There is room for ten items a day: an eleventh
    // would take the first id of the next day.
    offer->storeId = kFirstDailyId + int(day % 1'000) * 10 + shelf.item.Count();
    // Counted from the purchase, this always reaches the shelf's end: restocked at 10:00 it is 14
    // hours, so an item bought at 12:00 is blocked until 02:00, when the shelf is already out of
    // date.
    offer->cooldown = shelf.validUntil - now;
    offer->discount = discount;
    shelf.item.Add(offer);
  };
  add({GD::Chests::CARDBOARD, 1}, 1);  // a present
  auto buckets = rules.Title<List<DropBucket>>(GD::TitleDataKey::SHOP_DAILY_ITEMS);
  for (const Shared<TheoreticalItem>& item : Draw(rules, *user.inventory, buckets)) add(*item, 0);
}

// Doesn't restock: whoever needs today's items calls RestockDailyItems first. The other shelves
// are read from the rules at each call and are the same for all players.
Shared<ShopStorefront> StorefrontOf(const Rules& rules, const LocalUser& user) {
  auto shop = Shared<ShopStorefront>::Make();
  shop->priceBook->item = Shared<PriceBook>::Make(rules.prices);
  shop->priceBook->validUntil = Time::UtcNow() + kDay;
  shop->dailyItems = user.data->playerStoreInfo->dailyItems;
  shop->chests = Shelf(rules, GD::TitleDataKey::SHOP_CHESTS);
  shop->boosters = Shelf(rules, GD::TitleDataKey::SHOP_BOOSTERS);
  shop->coins = Shelf(rules, GD::TitleDataKey::SHOP_COINS);
  shop->gems = Shelf(rules, GD::TitleDataKey::SHOP_GEMS);
  return shop;
}

void AnswerShop(LocalBackend& backend) {
  backend.On(&Purchase);
  backend.On(&Open);
  backend.On(&ClaimBonus);
}

}  // namespace game::tessel
