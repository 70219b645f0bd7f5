/*
 * Fills a shop cell with a special pack, using whichever parts the layout has. An update does the
 * one-time setup, decides on visibility, lets the base cell draw, then fills in items, pictures,
 * title and bargain, and works out readiness last. Readiness is worked out again whenever a
 * texture arrives, and once reached it removes the placeholders. Apart from that, a timer can hide
 * the cell when the offer runs out.
 */
#include "menu/economy/shop/StorefrontPackVisualizer.h"

#include "foundation/math/MathX.h"
#include "match/rules/SpriteConst.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/widgets/TimeVisualizer.h"
#include "online/data/TesselTime.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"
#include "ui/windows/NetworkRawImage.h"

namespace game {

REGISTER(StorefrontPackVisualizer);
REGISTER(StorefrontPackVisualizerResource);

namespace {

// Whether it shows one.
bool ShowPicture(const Ref<NetworkRawImage>& picture, const Text& url) {
  if (!picture) return false;
  picture->GetObject()->SetActive(!url.IsEmpty());
  if (!url.IsEmpty()) picture->FetchTexture(url);
  return !url.IsEmpty();
}

// Only whether anything has been fetched counts; the address fetched last is not compared with
// this one.
bool IsAwaited(const Ref<NetworkRawImage>& picture, const Text& url) {
  return picture && !url.IsEmpty() && picture->LastFetchedUrl().IsEmpty();
}

}  // namespace

// Null when no item matches. The caller must have made sure that there is a target.
Shared<TheoreticalItem> StorefrontPackVisualizer::FirstOfClass(std::string_view itemClass) const {
  auto* found = Target()->items.Find([&](const auto& item) { return item->itemClass == itemClass; });
  return found ? *found : nullptr;
}

// With this flag a pack never counts as owned, whatever the base cell finds.
bool StorefrontPackVisualizer::IsOwned() const {
  return !HasFlag(StorePackFlags::OfferWhenNonUnique) && StorefrontCell::IsOwned();
}

// The target is tested first because IsOwned reads its flags. A pack that is cooling down stays
// visible even if owned.
bool StorefrontPackVisualizer::IsUseless() const { return Target() && IsOwned() && !IsCoolingDown(); }

void StorefrontPackVisualizer::Init() {
  // Runs with the first update; later calls return here, so that no listener is added twice.
  if (std::exchange(inited, true)) return;
  for (const Ref<NetworkRawImage>& picture : {thumbnail, image})
    if (picture) picture->onTextureUpdated.Add(this, &StorefrontPackVisualizer::UpdateIsReady);
  if (validUntilTimer) validUntilTimer->OnStopped.Add(this, &StorefrontPackVisualizer::HideIfOver);
  if (!m_Template) return;
  m_Template->GetObject()->SetActive(false);
  VisualizerPool.emplace(m_Template);
}

void StorefrontPackVisualizer::OnUpdated() {
  Init();
  bool hasItems = Target() && !Target()->items.IsEmpty();
  GetObject()->SetActive(hasItems && !IsUseless());
  StorefrontCell::OnUpdated();
  // All views go back before new ones are taken, or each update would add another set to the last.
  if (VisualizerPool) VisualizerPool->ReturnAll();
  if (hasItems) {
    ShowItems();
    ShowPictures();
    ShowTitle();
    ShowBargain();
    if (purchaseButon) purchaseButon->SetGoods(Target()->localizedTitleKey, Target()->items);
    // ShowItems has just moved its views to the end, so the overlays must follow them to stay
    // last.
    for (const Ref<UiRect>& overlay : overlayItems) overlay->MoveToLast();
  }
  UpdateIsReady();
}

void StorefrontPackVisualizer::ShowItems() {
  if (!VisualizerPool) return;
  for (const Shared<TheoreticalItem>& item : Target()->items) {
    UniversalTheoreticalItemVisualizer& view = *VisualizerPool->Pop();
    // Views come from the pool in no promised order; moving each to the end restores the order of
    // the pack.
    view.GetTransform()->MoveToLast();
    view.SetTarget(item);
    view.PreparePicture(item->id, Photo::Ahead::Later);
  }
}

void StorefrontPackVisualizer::ShowPictures() {
  const SpecialStorefrontPack& pack = *Target();
  Text small = pack.thumbUrl.IsEmpty() ? pack.imageUrl : pack.thumbUrl;
  bool hasImage = ShowPicture(image, pack.imageUrl);
  // The flag is turned into an empty address, which makes ShowPicture hide the thumbnail.
  bool hasThumbnail = ShowPicture(thumbnail, HasFlag(StorePackFlags::HideThumbnail) ? Text() : small);
  if (!highlight) return;
  highlight->GetObject()->SetActive(!hasImage && !hasThumbnail);
  highlight->SetTarget(pack.items.First());
  // A picture is prepared only if the highlight really stands in for the missing ones.
  if (highlight->GetObject()->IsActive()) highlight->PreparePicture(pack.items.First()->id, Photo::Ahead::Later);
}

void StorefrontPackVisualizer::ShowTitle() {
  if (titleText) titleText->SetKey(Target()->localizedTitleKey);
  if (hideTitle) hideTitle->GetObject()->SetActive(!Target()->localizedTitleKey.IsEmpty());
}

void StorefrontPackVisualizer::ShowBargain() {
  const SpecialStorefrontPack& pack = *Target();
  ShowSticker(pack.discount > 0 && !IsBought() && !HasFlag(StorePackFlags::HideDiscountValue));
  if (HasFlag(StorePackFlags::HidePrice) && purchaseButon && purchaseButon->IsClickable())
    purchaseButon->currencyAmountText->SetKey(LoKeys::Buy);
  if (!undiscountedPrice) return;
  bool hasFullPrice = pack.discount > 0 && pack.discount < 1;  // that of a present can't be told
  undiscountedPrice->GetObject()->SetActive(hasFullPrice && !IsBought() &&
                                            !HasFlag(StorePackFlags::HideUndiscountedPrice));
  // The price already has the discount taken off, so it is divided by the share that is left: 80
  // at a discount of 0.2 gives 80 / 0.8 = 100. A discount of 1 would divide by zero, which
  // hasFullPrice rules out.
  if (hasFullPrice)
    undiscountedPrice->SetTextValue(
        Format("{0}{1}", SpriteConst::GetCurrencySpriteTag(pack.storeCurrency),
               LocalizationOrder::FixOrder(GroupedNumber(float(MathX::RoundToInt(pack.price / (1 - pack.discount)))))));
}

bool StorefrontPackVisualizer::GetIsReady() const {
  if (!Target() || Target()->items.IsEmpty()) return false;
  return !IsAwaited(image, Target()->imageUrl) && !IsAwaited(thumbnail, Target()->thumbUrl);
}

void StorefrontPackVisualizer::UpdateIsReady() {
  IsReady = GetIsReady();
  if (!IsReady) return;
  // The list is emptied in the same step, so later calls find nothing left to destroy.
  for (const Ref<UiRect>& placeholder : std::exchange(destroyOnReady, {})) Destroy(placeholder->GetObject());
}

void StorefrontPackVisualizer::SetValidUntil(int64_t utc) {
  if (!validUntilTimer) return;
  validUntilTimer->SetTimerUtc(double(utc)).StopTask();
  validUntilTimer->StartTask();
}

// The backend would refuse to sell it.
void StorefrontPackVisualizer::HideIfOver() {
  // That the timer has stopped is not enough, as SetValidUntil stops it too in order to restart
  // it. The server's time must have reached the end.
  if (validUntilTimer->UtcTime() <= double(TesselTime::ServerUtc())) GetObject()->SetActive(false);
}

}  // namespace game
