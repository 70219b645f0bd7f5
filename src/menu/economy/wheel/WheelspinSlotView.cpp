/*
 * Lights the glow for a prize or the sign for an empty slot, and moves the glow's opacity a step
 * nearer to glowAlpha each frame.
 */
#include "menu/economy/wheel/WheelspinSlotView.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(WheelspinSlotView);

void WheelspinSlotView::SetTarget(const Shared<TheoreticalItem>& target) {
  UniversalTheoreticalItemVisualizer::SetTarget(target);
  glow->GetObject()->SetActive(bool(target));
  onSlotIsEmpty->GetObject()->SetActive(!target);
}

void WheelspinSlotView::OnEachFrame() { glow->color.a = Lerp(glow->color.a, glowAlpha, Clock::Share(0.1f)); }

}  // namespace game
