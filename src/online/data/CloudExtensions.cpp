#include "online/data/CloudExtensions.h"

#include "foundation/core/Tools.h"
#include "foundation/math/MathX.h"
#include "models/ShopStorefront.h"
#include "models/Uniques.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

Text CloudExtensions::DiscountToText(float p, int textSize, const Text& separator) {
  p = MathX::Clamp01(p);
  if (p >= 0.99999f) return Localization::Translate("Free");
  float gain = Tools::SubToAddPercentage(p);
  float part = gain - std::floor(gain);
  bool isMultiple = gain > 0.99f && (part < 0.1f || part > 0.9f);
  auto whole = [](float number) { return Text(std::to_string(MathX::RoundToInt(number))); };
  Text text = LocalizationOrder::FixOrder(isMultiple ? "x" + whole(gain + 1) : "+" + whole(gain * 100) + "%");
  if (textSize < 0) return text;
  text += separator;
  if (textSize > 0) text += "<size=" + std::to_string(textSize) + ">";
  return text + Localization::Translate(isMultiple ? ValueText : ExtraText);
}

int64_t CloudExtensions::CooldownSecondsLeft(const IStoreItem& item) {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  if (!user) return -1;
  auto* record = user->latestPurchases.Find([&](const auto& each) { return each->storeId == item.StoreId(); });
  if (!record) return -1;
  int64_t end = item.Cooldown() + (*record)->utc;
  return TesselTime::IsOver(end, item.Cooldown()) ? -1 : (end - TesselTime::ServerUtc()) / 1000;
}

bool CloudExtensions::IsFreeToClaim(const IStoreItem& item) {
  constexpr float kFree = 1e-4f;
  constexpr int64_t kClaimableBelow = 5;  // s
  return item.GetPrice(Title::PriceBook->Value.Get()) <= kFree && CooldownSecondsLeft(item) < kClaimableBelow;
}

bool CloudExtensions::OwnsAny(const List<Shared<TheoreticalItem>>& items) {
  const TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
  auto isUnlocked = [](const auto& owned) { return owned && owned->IsUnlocked(); };
  return items.Find([&](const Shared<TheoreticalItem>& item) {
    return item && IsUnique(item->id) &&
           (isUnlocked(inventory.Heroes.Find(item->id)) || isUnlocked(inventory.Skins.Find(item->id)) ||
            isUnlocked(inventory.Emotes.Find(item->id)));
  });
}

}  // namespace game
