#pragma once

#include "foundation/core/ResourceReference.h"
#include "menu/economy/shop/StorefrontCell.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"

namespace game {

class NetworkRawImage;
class TimeVisualizer;

// A special pack, with what it holds. Content may leave out any part.
class StorefrontPackVisualizer : public StorefrontItemVisualizerBase<SpecialStorefrontPack> {
  DESCRIBED(StorefrontPackVisualizer, StorefrontCell)

 public:
  FIELD(titleText, Ref<LocalizedText>);
  FIELD(hideTitle, Ref<UiRect>);  // off for a pack without a title
  FIELD(undiscountedPrice, Ref<LocalizedTextMesh>);
  FIELD(image, Ref<NetworkRawImage>);
  FIELD(thumbnail, Ref<NetworkRawImage>);
  FIELD(highlight, Ref<UniversalTheoreticalItemVisualizer>);  // its first item, in place of a picture
  FIELD(validUntilTimer, Ref<TimeVisualizer>);
  FIELD(m_Template, Ref<UniversalTheoreticalItemVisualizer>);
  FIELD(overlayItems, List<Ref<UiRect>>);
  FIELD(destroyOnReady, List<Ref<UiRect>>);  // what stands in for pictures on their way
  FIELD(layoutId, Text) = GD::IDs::BOUNDLE_LAYOUT_IDS.First();
  bool IsReady = false;

  bool Shows(int storeId) const { return Target() && Target()->storeId == storeId; }
  bool IsUseless() const;  // he has got some of it elsewhere: the backend would refuse to sell it
  bool HasFlag(StorePackFlags flag) const { return (int(Target()->flags) & int(flag)) != 0; }
  Shared<TheoreticalItem> FirstOfClass(std::string_view itemClass) const;
  void SetValidUntil(int64_t utc);
  bool GetIsReady() const;
  void UpdateIsReady();

  void OnUpdated() override;

 protected:
  List<Shared<TheoreticalItem>> Goods() const override { return Target()->items; }
  bool IsOwned() const override;

 private:
  void Init();
  void ShowItems();
  void ShowPictures();
  void ShowTitle();
  void ShowBargain();
  void HideIfOver();

  std::optional<UniversalTheoreticalItemVisualizerPool> VisualizerPool;
  bool inited = false;
};

struct StorefrontPackVisualizerResource : ResourceReference<StorefrontPackVisualizer> {
  DESCRIBED(StorefrontPackVisualizerResource, ResourcePath)
  FIELD(layoutId, Text) = GD::IDs::BOUNDLE_LAYOUT_IDS.First();
};

}  // namespace game
