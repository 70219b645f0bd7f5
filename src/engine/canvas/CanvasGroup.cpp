#include "engine/canvas/CanvasGroup.h"

namespace engine {

REGISTER(CanvasGroup);

void CanvasGroup::Enter(CanvasState& state) const {
  state.alpha *= alpha;
  state.isInteractable &= interactable;
  state.isTouchable &= blocksTouches;
}

}  // namespace engine
