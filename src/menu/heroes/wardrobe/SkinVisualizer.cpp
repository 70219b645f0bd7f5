/*
 * Switches the worn parts on while the view's own item is among the worn ids.
 */
#include "menu/heroes/wardrobe/SkinVisualizer.h"

#include "engine/world/Object.h"

namespace game {

REGISTER(SkinVisualizer);

void SkinVisualizer::ShowWorn(const List<Text>& wornIds) {
  for (const Ref<UiRect>& part : enableOnWorn) part->GetObject()->SetActive(wornIds.Contains(ItemId()));
}

}  // namespace game
