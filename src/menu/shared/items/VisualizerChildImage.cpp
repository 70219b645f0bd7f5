/*
 * Lays partial styles over one image in a fixed order, so that a later match overrides only the
 * fields it sets: rarity first, then class, ownership and a free shop price. This runs at creation
 * and again on each update of the view above.
 */
#include "menu/shared/items/VisualizerChildImage.h"

#include "menu/shared/items/BasicUniversalVisualizer.h"
#include "models/ShopStorefront.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"

namespace game {

REGISTER(VisualizerChildImage);
REGISTER(VisualizerChildImage::ImageSettings);
REGISTER(VisualizerChildImage::RarityImageSettings);
REGISTER(VisualizerChildImage::ItemClassSettings);

void VisualizerChildImage::ImageSettings::ApplyTo(Image& image) const {
  if (setSprite) image.sprite = sprite;
  if (setMaterial) image.material = material;
  if (setColor) image.color = color;
}

void VisualizerChildImage::OnCreate() {
  Ref<BasicUniversalVisualizer> visualizer = GetInParents<BasicUniversalVisualizer>();
  // The plain interface is searched for only when no universal view stands above. With neither,
  // Refresh gets an empty id and leaves the image alone.
  itemVisualizer = visualizer ? Ref<IItemVisualizer>(visualizer) : GetInParents<IItemVisualizer>();
  if (itemVisualizer) itemVisualizer->OnVisualizationUpdated.Add(this, &VisualizerChildImage::Refresh);
  Refresh();
}

void VisualizerChildImage::Refresh() {
  Text id = itemVisualizer ? itemVisualizer->ItemId() : Text();
  if (id.IsEmpty()) return;
  Image& image = *Get<Image>();
  Text kind = GD::ItemClass::ExtractFromId(id);
  if (auto* look = settings.Find([&](const auto& each) { return each.rarity == SharedCatalog::GetRarity(id); }))
    look->ApplyTo(image);
  // An entry may name a class or a single id, but one entry at most is applied, even if both are
  // listed.
  auto isFor = [&](const ItemClassSettings& each) { return each.itemClass == kind || each.itemClass == id; };
  if (auto* look = classSettings.Find(isFor)) look->ApplyTo(image);
  // The inventory is asked only if one of the two styles sets something. An amount below 1 counts
  // as not owned.
  if (itemIsAvailable.HasValue() || itemIsUnavailable.HasValue())
    (TesselManager::Inst()->Inventory->GetItemAmount(id, kind) < 1 ? itemIsUnavailable : itemIsAvailable)
        .ApplyTo(image);
  if (itemIsFreeInShop.HasValue() && IsFreeInShop()) itemIsFreeInShop.ApplyTo(image);
}

bool VisualizerChildImage::IsFreeInShop() const {
  Ref<IStorefrontItemVisualizer> cell = GetInParents<IStorefrontItemVisualizer>();
  Shared<StorefrontItem> item = cell ? cell->OfferedItem() : nullptr;
  // Prices are floats, so up to 0.0001 counts as free. No cell above, or no item on offer, means
  // not free.
  return item && item->GetPrice(&*Title::PriceBook->Value) <= 1e-4f;
}

}  // namespace game
