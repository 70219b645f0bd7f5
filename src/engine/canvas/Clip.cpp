/*
 * Cuts the clip of the state by its own rectangle, so nested ones intersect.
 */
#include "engine/canvas/Clip.h"

namespace engine {

REGISTER(Clip);

void Clip::Enter(CanvasState& state) const {
  Rect own = state.ToPixels(*GetRect());
  state.clip = state.clip ? state.clip->Cut(own) : own;
}

}  // namespace engine
