/*
 * Remembers the colours its graphics have at creation and puts them back on Clear, so one use's
 * colours don't reach the next.
 */
#include "match/presentation/hud/notices/ExtendedUINotification.h"

#include "engine/canvas/Image.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(ExtendedUINotification);

void ExtendedUINotification::OnCreate() {
  UINotification::OnCreate();
  for (const Ref<Image>& graphic : graphicElements) defaultGraphicColors.Add(graphic->color);
}

// The index must lie within graphicElements. The graphic is also switched on, as it may have been
// off.
ExtendedUINotification& ExtendedUINotification::SetElementColor(Color color, int index) {
  graphicElements[index]->color = color;
  graphicElements[index]->GetObject()->SetActive(true);
  return *this;
}

void ExtendedUINotification::Clear() {
  for (int i = 0; i < defaultGraphicColors.Count(); ++i) graphicElements[i]->color = defaultGraphicColors[i];
  UINotification::Clear();
}

}  // namespace game
