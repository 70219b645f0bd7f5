/*
 * Holds the cells of a shelf and runs its timer. UpdateShelf hands the goods to the virtual
 * UpdateItems, whose base version provides the cells; a derived shelf calls it first and then
 * fills them. Cells are added here but not removed, so the derived shelf has to hide those it
 * doesn't need.
 */
#pragma once

#include "engine/world/Object.h"
#include "foundation/core/ModuleBase.h"
#include "menu/shared/widgets/TimeVisualizer.h"

namespace game {

class ShopManager;

// A shelf of the shop: cells of one kind, and the time that they have left.
template <class TItem, class TVisualiser>
class StoreShelfBase : public MonoModuleBase<ShopManager> {
  DESCRIBED(StoreShelfBase, Component)

 public:
  FIELD(visualizers, List<Ref<TVisualiser>>);
  FIELD(visualizerTemplate, Ref<TVisualiser>);
  FIELD(validUntilTimer, Ref<TimeVisualizer>);
  FIELD(disableIfShelfIsEmpty, bool) = true;

  void UpdateShelf(const Text& shelfName, const List<Shared<TItem>>& items, int64_t validUntil) {
    UpdateItems(shelfName, items);
    if (!validUntilTimer) return;
    validUntilTimer->StopTask();
    validUntilTimer->SetTimerUtc(double(validUntil)).StartTask();
  }
  void Refresh() {
    for (const Ref<TVisualiser>& cell : visualizers)
      if (cell->GetObject()->IsActive()) cell->OnUpdated();
  }

  void OnEnabled() override {
    // A time of 0 means that no end has been set yet. UpdateShelf may have started the timer
    // already, and it must not be started twice.
    if (validUntilTimer && validUntilTimer->UtcTime() > 0 && !validUntilTimer->IsStarted())
      validUntilTimer->StartTask();
  }
  void OnDisabled() override {
    if (validUntilTimer) validUntilTimer->StopTask();
  }

 protected:
  void OnInitialize() override {
    if (visualizerTemplate) visualizerTemplate->GetObject()->SetActive(false);
  }
  virtual void UpdateItems(const Text& shelfName, const List<Shared<TItem>>& items) {
    if (disableIfShelfIsEmpty) GetObject()->SetActive(!items.IsEmpty());
    // With 2 cells and 5 goods, three clones are added beside the template. Without a template the
    // cells already in the list have to do.
    while (visualizerTemplate && visualizers.Count() < items.Count())
      visualizers.Add(Clone(visualizerTemplate, visualizerTemplate->GetTransform()->Parent()));
  }
};

template <class TItem, class TVisualiser>
const ClassInfo& StoreShelfBase<TItem, TVisualiser>::Class_() {
  static const ClassInfo info = Describe::Make<StoreShelfBase>("StoreShelfBase");
  return info;
}

}  // namespace game
