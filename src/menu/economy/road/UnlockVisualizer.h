#pragma once

#include "menu/shared/items/TheoreticalItemVisualizer.h"

namespace game {

// A step of the road that is no belonging: a mode, an ability, a screen.
class UnlockVisualizer : public TheoreticalVisualizer {
  DESCRIBED(UnlockVisualizer, TheoreticalVisualizer)

 public:
  FIELD(title, Ref<LocalizedText>);

  bool CanVisualize(const Shared<TheoreticalItem>& item) const override { return item->itemClass.IsEmpty(); }
  void OnUpdated() override;
};

}  // namespace game
