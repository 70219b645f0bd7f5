/*
 * Adds picture, name and goods to what the base cell draws, and lets the daily cell swap its
 * purchase button for an advertisement button while the item is free.
 */
#include "menu/economy/shop/StorefrontItemVisualizer.h"

#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"
#include "menu/shared/items/VisualizerChildNameText.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "models/TitleSettings.h"
#include "online/data/Title.h"

namespace game {

REGISTER(StorefrontItemVisualizer);
REGISTER(StorefrontItemVisualizer::Heap);
REGISTER(StorefrontDailyItemVisualizer);

void StorefrontItemVisualizer::OnUpdated() {
  StorefrontCell::OnUpdated();
  if (!Target()) return;
  visualizer->SetTarget(Target());
  visualizer->PreparePicture(Target()->id, Photo::Ahead::Later);
  if (purchaseButon) purchaseButon->SetGoods(VisualizerChildNameText::NameKeyOf(Target()->id), {Target()});
  // The last heap that fits wins, so the list has to be sorted by rising from: with 1, 100 and
  // 500, an amount of 200 ends with the second picture.
  for (const Heap& heap : heaps)
    if (Target()->amount >= heap.from) visualizer->SetPicture(heap.picture);
  if (imageRatioFitter) imageRatioFitter->Rebuild();
}

void StorefrontDailyItemVisualizer::OnCreate() {
  StorefrontItemVisualizer::OnCreate();
  if (watchAdButon) watchAdButon->SetCallback({this, &StorefrontCell::ExecutePurchase});
}

void StorefrontDailyItemVisualizer::OnUpdated() {
  // The base decides anew on each draw whether the purchase button is shown, so one that was
  // hidden below can come back once the item is no longer free.
  StorefrontItemVisualizer::OnUpdated();
  if (!watchAdButon || !Title::Settings->Ads.Value->watchAdForFreeItemsInShop) return;
  watchAdButon->GetObject()->SetActive(IsFreeToClaim());
  if (purchaseButon && IsFreeToClaim()) purchaseButon->GetObject()->SetActive(false);  // they share one place
}

}  // namespace game
