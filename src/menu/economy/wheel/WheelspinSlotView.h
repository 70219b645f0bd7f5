/*
 * Adds a glow and an empty sign to the item view; glowAlpha is a goal that the glow nears by and
 * by, not its opacity at once.
 */
#pragma once

#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"

namespace game {

// A prize on the flat wheel.
class WheelspinSlotView : public UniversalTheoreticalItemVisualizer {
  DESCRIBED(WheelspinSlotView, UniversalTheoreticalItemVisualizer)

 public:
  FIELD(glow, Ref<Image>);
  FIELD(onSlotIsEmpty, Ref<Image>);
  FIELD(glowAlpha, float) = 0.3f;

  void SetTarget(const Shared<TheoreticalItem>& target) override;
  void OnEachFrame() override;
};

}  // namespace game
