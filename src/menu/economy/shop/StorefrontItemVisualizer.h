#pragma once

#include "engine/graphics/Sprite.h"
#include "menu/economy/shop/StorefrontCell.h"

namespace game {

class ImageAspectRatioFitter;
class UniversalTheoreticalItemVisualizer;

// One item on a shelf.
class StorefrontItemVisualizer : public StorefrontItemVisualizerBase<StorefrontItem>, public IStorefrontItemVisualizer {
  DESCRIBED(StorefrontItemVisualizer, StorefrontCell)

 public:
  struct Heap {
    DESCRIBED(Heap)
    FIELD(from, int) = 0;
    FIELD(picture, Ref<Sprite>);
  };

  FIELD(visualizer, Ref<UniversalTheoreticalItemVisualizer>);
  FIELD(imageRatioFitter, Ref<ImageAspectRatioFitter>);
  FIELD(heaps, List<Heap>);  // other pictures for large amounts, the largest last

  Shared<StorefrontItem> OfferedItem() const override { return Target(); }
  void OnUpdated() override;

 protected:
  List<Shared<TheoreticalItem>> Goods() const override { return {Target()}; }
};

// One of the day's. Where the settings want it, what is free takes an advertisement.
class StorefrontDailyItemVisualizer : public StorefrontItemVisualizer {
  DESCRIBED(StorefrontDailyItemVisualizer, StorefrontItemVisualizer)

 public:
  FIELD(watchAdButon, Ref<UIWatchAdButton>);

  void OnUpdated() override;
  void OnCreate() override;
};

}  // namespace game
