/*
 * Counts the masks entered and cuts the masked area by its own.
 */
#include "engine/canvas/Mask.h"

namespace engine {

REGISTER(Mask);

void Mask::Enter(CanvasState& state) const {
  ++state.masks;
  Rect area = state.ToPixels(*GetRect());
  state.masked = state.masked ? state.masked->Cut(area) : area;
}

}  // namespace engine
