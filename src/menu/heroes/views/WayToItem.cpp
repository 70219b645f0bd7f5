#include "menu/heroes/views/WayToItem.h"

#include "models/BattlePass.h"
#include "models/GD.h"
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

Text CurrentPassId() {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  return user && user->playerInfo && user->playerInfo->battlePass ? user->playerInfo->battlePass->battlePassId : Text();
}

// The player's own season before all others.
Shared<BattlePass> PassThatGives(const Text& itemId) {
  Shared<BattlePass> found;
  for (const Shared<BattlePass>& pass : Title::BattlePasses->Value)
    if (pass->tires.Find([&](const BattlePassTire& tire) { return tire.premium.id == itemId; }))
      if (!found || pass->id == CurrentPassId()) found = pass;
  return found;
}

auto Is(const Text& itemId) {
  return [itemId](const auto& item) { return item && item->id == itemId; };
}

bool IsOnSale(const Text& itemId) {
  const Shared<ShopStorefront>& shop = TesselManager::Inst()->User->ShopStorefront.Value;
  if (!shop) return false;
  return (shop->dailyItems && shop->dailyItems->item.Find(Is(itemId))) ||
         shop->specialPacks.Find(
             [&](const auto& pack) { return pack && pack->item && pack->item->items.Find(Is(itemId)); });
}

}  // namespace

WayToItem::WayToItem(const Text& itemId) {
  // Heroes of former seasons come back to the shop; all clothes and emotes are in the chests as well.
  bool isHero = GD::ItemClass::ExtractFromId(itemId) == GD::ItemClass::HERO;
  Shared<BattlePass> pass = PassThatGives(itemId);
  if (pass && pass->id == CurrentPassId()) {
    place = Place::BattlePass;
    words = Localization::Translate("Battle Pass reward");
  } else if (isHero ? bool(pass) : IsOnSale(itemId)) {
    place = Place::Shop;
    words = Localization::Translate("Look in the shop");
  } else if (auto* step = Title::TrophyRoad->Value->items.Find(Is(itemId))) {
    place = Place::TrophyRoad;
    words = Format("{0} {1}", Localization::Translate("Unlock at"),
                   LocalizationOrder::FixOrder(GroupedNumber(float((*step)->requiredTrophies))));
  } else {
    words = Localization::Translate("Find in Boxes");
  }
}

}  // namespace game
