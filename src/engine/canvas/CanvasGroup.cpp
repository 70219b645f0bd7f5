/*
 * Folds a group into the state passed down: alphas of 0.5 and 0.5 give 0.25, and what is off stays
 * off.
 */
#include "engine/canvas/CanvasGroup.h"

namespace engine {

REGISTER(CanvasGroup);

void CanvasGroup::Enter(CanvasState& state) const {
  state.tint.a *= alpha;
  state.isInteractable &= interactable;
  state.isTouchable &= blocksTouches;
}

}  // namespace engine
