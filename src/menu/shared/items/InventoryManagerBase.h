#pragma once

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

 protected:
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
