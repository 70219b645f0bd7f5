#pragma once

#include "engine/base/Shared.h"
#include "engine/world/Object.h"
#include "foundation/core/ModuleBase.h"
#include "ui/core/UIElement.h"

namespace game {

class MenuManager;

// The module of the menu that owns one screen of the collection.
template <class TVisualizer, class TItem>
class InventoryManagerBase : public MonoModuleBase<MenuManager> {
  DESCRIBED(InventoryManagerBase, MonoModuleBase<MenuManager>)

 public:
  FIELD(uiElement, Ref<UIElement>);
  engine::List<Ref<TVisualizer>> List;  // in the screen's order. It hides the type: derived classes write engine::List

  Ref<TVisualizer> Find(const Text& itemId) const {
    const Ref<TVisualizer>* found = List.Find([&](const Ref<TVisualizer>& cell) { return cell->ItemId() == itemId; });
    return found ? *found : nullptr;
  }
  static void Arrange(const engine::List<Ref<TVisualizer>>& cells) {  // on the screen
    for (int i = 0; i < cells.Count(); ++i) cells[i]->GetTransform()->SetSiblingIndex(i);
  }

 protected:
  Ref<TVisualizer> AddCell(const Ref<TVisualizer>& model, const Shared<TItem>& item) {  // beside its model
    Ref<TVisualizer> cell = CloneInactive(model, model->GetTransform()->Parent());
    cell->GetObject()->SetName(item->id);
    cell->Visualize(item);
    cell->GetObject()->SetActive(true);
    return List.Add(cell);
  }
  void OnInitialize() override {  // overrides call it first
    uiElement->onShowKadraEvents.Add(this, &InventoryManagerBase::OnShow);
    uiElement->onHideKadraEvents.Add(this, &InventoryManagerBase::OnHide);
  }
  virtual void OnShow() {}
  virtual void OnHide() {}
};

template <class TVisualizer, class TItem>
const ClassInfo& InventoryManagerBase<TVisualizer, TItem>::Class_() {
  static const ClassInfo info = Describe::Make<InventoryManagerBase>("InventoryManagerBase");
  return info;
}

}  // namespace game
