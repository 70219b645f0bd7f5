/*
 * Resizes its rectangle along an axis that is switched on, to the PreferredSize of a layout group
 * beside it or, failing that, of a graphic.
 */
#include "engine/canvas/ContentFitter.h"

#include "engine/canvas/Graphic.h"
#include "engine/canvas/LayoutGroup.h"

namespace engine {

REGISTER(ContentFitter);

void ContentFitter::Fit(Axis axis) {
  if (!(axis == Axis::X ? horizontal : vertical)) return;
  if (const LayoutGroup* group = GetRect()->Part<LayoutGroup>())
    GetRect()->SetSize(axis, group->PreferredSize(axis));
  else if (const Graphic* graphic = GetRect()->Part<Graphic>())
    GetRect()->SetSize(axis, graphic->PreferredSize(axis));
}

}  // namespace engine
