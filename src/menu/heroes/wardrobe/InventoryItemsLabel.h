#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

// Names the wardrobe's open tab, and counts how much of it the player owns.
class InventoryItemsLabel : public Component {
  DESCRIBED(InventoryItemsLabel, Component)

 public:
  static inline const LocalizedKey emotesKey = "Emotes", hatsKey = "Hats", masksKey = "Masks", glassesKey = "Glasses",
                                   mustachesKey = "Mustaches", otherKey = "Other";

  void Refresh();

  void OnCreate() override;
};

}  // namespace game
