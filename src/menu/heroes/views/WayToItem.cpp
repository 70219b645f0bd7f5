/*
 * Decides where an item is to be had and puts it into words. The constructor tries the places in a
 * fixed order: the running battle pass, the trophy road, the chests, and the shop for whatever is
 * left. Being for sale overrules the road and the chests, but not the running pass.
 */
#include "menu/heroes/views/WayToItem.h"

#include "models/BattlePass.h"
#include "models/DropBucket.h"
#include "models/GD.h"
#include "models/SharedCatalog.h"
#include "models/ShopStorefront.h"
#include "models/TrophyRoad.h"
#include "models/UserDataModel.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {
namespace {

// Empty when the user's data, player info or battle pass is absent.
Text CurrentPassId() {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  return user && user->playerInfo && user->playerInfo->battlePass ? user->playerInfo->battlePass->battlePassId : Text();
}

// Counts both the free and the premium rewards, but only in the pass whose id is the player's
// current one.
bool IsInRunningPass(const Text& itemId) {
  auto gives = [&](const BattlePassTire& tire) { return tire.free.id == itemId || tire.premium.id == itemId; };
  return Title::BattlePasses->Value.Find(
      [&](const Shared<BattlePass>& pass) { return pass->id == CurrentPassId() && pass->tires.Find(gives); });
}

// Looks at premium rewards alone, in every listed pass, running or not.
bool IsInAnyPass(const Text& heroId) {
  auto gives = [&](const BattlePassTire& tire) { return tire.premium.id == heroId; };
  return Title::BattlePasses->Value.Find([&](const Shared<BattlePass>& pass) { return pass->tires.Find(gives); });
}

auto Is(const Text& itemId) {
  // The id is captured by value, so the returned predicate doesn't depend on the argument's
  // lifetime. Null entries don't match.
  return [itemId](const auto& item) { return item && item->id == itemId; };
}

bool IsOnSale(const Text& itemId) {
  const Shared<ShopStorefront>& shop = TesselManager::Inst()->User->ShopStorefront.Value;
  if (!shop) return false;
  return (shop->dailyItems && shop->dailyItems->item.Find(Is(itemId))) ||
         shop->specialPacks.Find(
             [&](const auto& pack) { return pack && pack->item && pack->item->items.Find(Is(itemId)); });
}

bool IsInChests(const Text& itemId) {
  auto holds = [&](const DropBucket& bucket) {
    // A shared source found under the bucket's name takes the place of the bucket's own drops.
    const List<DropItem>* source = Title::DropSources->Value->Find(bucket.source);
    return (source ? *source : bucket.drops).Find([&](const DropItem& drop) { return drop.id == itemId; });
  };
  return GD::IDs::CHEST_IDS.Find([&](const Text& id) {
    Shared<ChestProperties> chest = (*SharedCatalog::Of<ChestProperties>)[id];
    return chest && chest->customData && chest->customData->buckets.Find(holds);
  });
}

}  // namespace

WayToItem::WayToItem(const Text& itemId) {
  // Heroes of other seasons come back to the shop, and so does whatever nothing else gives.
  bool isHero = GD::ItemClass::ExtractFromId(itemId) == GD::ItemClass::HERO;
  // The storefront isn't asked about a hero: a premium place in some pass is enough.
  bool isForSale = isHero ? IsInAnyPass(itemId) : IsOnSale(itemId);
  auto* step = Title::TrophyRoad->Value->items.Find(Is(itemId));
  // Has to come first: a premium hero of the running pass also counts as for sale, and would
  // otherwise be sent to the shop.
  if (IsInRunningPass(itemId)) {
    place = Place::BattlePass;
    words = Localization::Translate("Battle Pass reward");
  } else if (step && !isForSale) {
    place = Place::TrophyRoad;
    words = Format("{0} {1}", Localization::Translate("Unlock at"),
                   LocalizationOrder::FixOrder(GroupedNumber(float((*step)->requiredTrophies))));
  } else if (!isForSale && IsInChests(itemId)) {
    place = Place::Chests;
    words = Localization::Translate("Find in Boxes");
  } else {
    place = Place::Shop;
    words = Localization::Translate("Look in the shop");
  }
}

}  // namespace game
