/*
 * Looks for an enabled curtain whose canvas is active; one that stands under no canvas counts for
 * nothing.
 */
#include "engine/canvas/Curtain.h"

#include "engine/canvas/Canvas.h"

namespace engine {

REGISTER(Curtain);

bool Curtain::IsAnyDrawn() {
  for (const Curtain& curtain : *s_Enabled)
    if (Ref<Canvas> canvas = Canvas::Of(*curtain.GetTransform()); canvas && canvas->IsActiveAndEnabled()) return true;
  return false;
}

}  // namespace engine
