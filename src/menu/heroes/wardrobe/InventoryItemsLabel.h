#pragma once

#include "foundation/core/AutorefMono.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

// Names the wardrobe's open tab, and counts how much of it the player owns.
class InventoryItemsLabel : public AutorefMono {
  DESCRIBED(InventoryItemsLabel, AutorefMono)

 public:
  static inline const LocalizedKey emotesKey = "Emotes", hatsKey = "Hats", masksKey = "Masks", glassesKey = "Glasses",
                                   mustachesKey = "Mustaches", otherKey = "Other";

  void Refresh();

  void OnCreate() override;
};

}  // namespace game
