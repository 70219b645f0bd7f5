/*
 * Keeps cards in a scroll that turns by itself. A new storefront replaces the special packs'
 * cards, after which OnSpawnedUpdated drops dead entries, orders the rest, hides an empty strip
 * and fits the sizes. Each frame looks for cards that are gone and for a changed width, and every
 * fifth may turn the page.
 */
#include "menu/economy/offers/ThumbnailManager.h"

#include "engine/canvas/UiRect.h"
#include "engine/world/Clock.h"
#include "menu/shared/scroll/UIInfiniteScroll.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"

namespace game {

REGISTER(ThumbnailManager);

UIInfiniteScroll& ThumbnailManager::Scroll() const { return *Get<UIInfiniteScroll>(); }
Transform* ThumbnailManager::Content() const { return Scroll().scrollRect->content.Get(); }

void ThumbnailManager::OnFirstFrame() {
  TesselManager::Inst()->User->ShopStorefront.AddListener({this, &ThumbnailManager::UpdateSpecialPacks}, true);
}

// ---- Its cards

void ThumbnailManager::UpdateSpecialPacks(const Shared<ShopStorefront>& storefront) {
  if (!storefront) return;
  // Cards of other kinds stay. The destroyed ones remain in the list as empty references until
  // OnSpawnedUpdated removes them.
  for (const Ref<ThumbnailVisualizer>& card : Spawned)
    if (card && card->Get<StorePackThumbnailVisualizer>()) DestroyNow(card->GetObject());
  for (const auto& pack : storefront->specialPacks) {
    auto* prefab = storePackPrefabs.Find([&](const auto& each) { return each.layoutId == pack->item->layoutId; });
    // A pack whose layout has no prefab gets no card.
    if (!prefab) continue;
    StorePackThumbnailVisualizer& card = *Spawn(prefab->Value());
    card.Visualize(pack->item);
    card.SetValidUntil(pack->validUntil);
  }
  OnSpawnedUpdated();
}

void ThumbnailManager::OnSpawnedUpdated() {
  Spawned.RemoveIf([](const auto& card) { return !card; });
  if (Spawned.Count() >= 3) {  // two go round in either order
    auto place = [](const Ref<ThumbnailVisualizer>& card) {
      return std::pair(card->Order(), card->GetTransform()->SiblingIndex());
    };
    // The present place breaks ties, so cards of equal order don't swap.
    std::ranges::sort(Spawned, {}, place);
    // Moving each to the end in turn leaves the siblings in the order of the list.
    for (const Ref<ThumbnailVisualizer>& card : Spawned) card->GetTransform()->MoveToLast();
  }
  GetObject()->SetActive(!Spawned.IsEmpty());
  FitCards();
}

// The strip is as wide as the screen's shape allows.
void ThumbnailManager::FitCards() {
  Vector2 size = Get<UiRect>()->Size();
  for (const Ref<ThumbnailVisualizer>& card : Spawned) {
    UiRect& rect = *card->Get<UiRect>();
    rect.SetAnchorMin(Vector2(0.5f));
    rect.SetAnchorMax(Vector2(0.5f));
    rect.SetSize(size);
  }
  // Also serves as the memory of the fitted width, which OnEachFrame compares with the present
  // one.
  Scroll().itemOffset = {size.x, 0};
  if (GetObject()->IsActiveInHierarchy()) Scroll().Refresh();
  // While the strip is inactive this stays false, and OnEachFrame fits the cards again later.
  m_IsFitted = GetObject()->IsActiveInHierarchy();
}

Ref<ThumbnailVisualizer> ThumbnailManager::GetVisualizer(int deltaPage) const {
  int count = Spawned.Count(), page = Scroll().GetCurrentPage() + deltaPage;
  // Avoids a remainder by zero. Turn uses the result unchecked, which holds because it is called
  // with two cards or more.
  if (count == 0) return {};
  return Spawned[page >= 0 ? page % count : count + page % count - 1];
}

// ---- Turning

void ThumbnailManager::OnEachFrame() {
  constexpr int kFramesBetweenLooks = 5;
  // Comes first, because the steps below use the cards without testing for null.
  if (Spawned.Find([](const auto& card) { return !card; })) OnSpawnedUpdated();
  if (!m_IsFitted || Get<UiRect>()->Size().x != Scroll().itemOffset.x) FitCards();
  if (Clock::Frames() % kFramesBetweenLooks == 0 && Spawned.Count() >= 2) Turn();
}

void ThumbnailManager::Turn() {
  // A drag or a running turn clears the time, so the card that comes to rest gets its full
  // duration: settled at 100 with a duration of 5, it turns after 105.
  if (Scroll().IsDragging() || !Scroll().IsSettled())
    nextPageTime.reset();
  else if (!nextPageTime)
    nextPageTime = Clock::Now() + GetVisualizer(0)->Duration();
  if (!nextPageTime || Clock::Now() <= *nextPageTime) return;
  nextPageTime = Clock::Now() + GetVisualizer(1)->Duration();
  Scroll().SnapTo(1);
}

}  // namespace game
