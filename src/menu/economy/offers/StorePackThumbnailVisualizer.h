/*
 * Declares the card and a reference to its prefab, which is marked with a layout. ThumbnailManager
 * looks for the reference whose layout equals the pack's, spawns the card, and then calls
 * Visualize and SetValidUntil.
 */
#pragma once

#include "menu/economy/offers/ThumbnailVisualizer.h"
#include "models/ShopStorefront.h"

namespace game {

class ScrollRectTween;
class StorefrontPackVisualizer;
class UIButton;

// The card of a special pack, which leads to it in the shop.
class StorePackThumbnailVisualizer : public ThumbnailVisualizer {
  DESCRIBED(StorePackThumbnailVisualizer, ThumbnailVisualizer)

 public:
  FIELD(pack, Ref<StorefrontPackVisualizer>);
  FIELD(tween, Ref<ScrollRectTween>);
  FIELD(button, Ref<UIButton>);

  float Duration() const override;
  void Visualize(const Shared<SpecialStorefrontPack>& item);
  // Takes the same unit as TesselTime::ServerUtc, against which it is compared.
  void SetValidUntil(int64_t utc) { m_ValidUntil = utc; }
  void OnClick();

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  // Until an end is set, the card stays.
  int64_t m_ValidUntil = INT64_MAX;
};

struct StorePackThumbnailVisualizerResource : ResourceReference<StorePackThumbnailVisualizer> {
  DESCRIBED(StorePackThumbnailVisualizerResource, ResourcePath)
  FIELD(layoutId, Text) = GD::IDs::BOUNDLE_LAYOUT_IDS.First();
};

}  // namespace game
