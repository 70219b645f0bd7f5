#pragma once

#include "engine/canvas/Image.h"
#include "engine/canvas/UiRect.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "menu/shared/items/IItemVisualizer.h"
#include "ui/numbers/UINumericalText.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

class InventoryItemBase;

// What the views of all kinds of inventory items have. Content may leave out any of it.
class InventoryItemVisualizer : public Component, public IItemVisualizer {
  DESCRIBED(InventoryItemVisualizer, Component)

 public:
  FIELD(spriteContainer, Ref<SpriteContainer>);
  FIELD(displayName, Ref<LocalizedText>);
  FIELD(descriptionText, Ref<LocalizedText>);
  FIELD(rarityText, Ref<LocalizedText>);
  FIELD(picture, Ref<Image>);
  FIELD(expireTimetamp, Ref<UINumericalText>);  // seconds left
  FIELD(enableOnExpire, List<Ref<UiRect>>);     // shown for items that expire

  Text ItemId() const override;
  virtual void UpdateExpiryText();

 protected:
  virtual const InventoryItemBase* Shown() const = 0;
  void Redraw();
};

// The view of one item of the inventory.
//   class SkinVisualizer : public ItemVisualizerBase<InventorySkin> {
//     DESCRIBED(SkinVisualizer, ItemVisualizerBase<InventorySkin>)
template <class TItem>
class ItemVisualizerBase : public InventoryItemVisualizer {
 public:
  const Shared<TItem>& Item() const { return m_Item; }
  virtual void SetItem(const Shared<TItem>& item) { m_Item = item; }
  virtual void Visualize(const Shared<TItem>& item) {
    SetItem(item);
    Redraw();
  }

 protected:
  const InventoryItemBase* Shown() const override { return m_Item ? &*m_Item : nullptr; }

 private:
  Shared<TItem> m_Item;
};

}  // namespace game
