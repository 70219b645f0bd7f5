#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/world/Object.h"
#include "menu/economy/offers/StorePackThumbnailVisualizer.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

class UIInfiniteScroll;

// The strip of cards on the home screen that turns by itself: one for each special pack, and those that others add.
//   card = MenuManager::Inst()->thumbnails->Spawn(resource.Value());      Destroy(card->GetObject());
class ThumbnailManager : public Component, public EndDragHandler {
  DESCRIBED(ThumbnailManager, Component)

 public:
  FIELD(storePackPrefabs, List<StorePackThumbnailVisualizerResource>);
  FIELD(dragEndSfx, SoundClipAction);
  List<Ref<ThumbnailVisualizer>> Spawned;  // in the strip's order

  template <class T>
  Ref<T> Spawn(const Ref<T>& model) {
    Ref<T> card = Clone(model, Content());
    Spawned.Add(card);
    OnSpawnedUpdated();
    return card;
  }
  void UpdateSpecialPacks(const Shared<ShopStorefront>& storefront);
  void OnSpawnedUpdated();
  Ref<ThumbnailVisualizer> GetVisualizer(int deltaPage) const;  // from the one in view

  void OnEndDrag(const PointerData*) override { dragEndSfx.Invoke(); }
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  UIInfiniteScroll& Scroll() const;
  Transform* Content() const;
  void FitCards();
  void Turn();

  std::optional<double> nextPageTime = 0;  // none while the strip moves
  bool m_IsFitted = false;                 // a hidden strip is laid out when it shows
};

}  // namespace game
