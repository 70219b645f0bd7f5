/*
 * Pairs a label with an icon for the hero view; UpdateUI can be called again for each hero shown.
 */
#pragma once

#include "engine/canvas/Image.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "menu/heroes/views/WayToItem.h"
#include "ui/localization/LocalizedText.h"

namespace game {

class InventoryHero;

// Where a locked hero is to be had.
class HeroVisualizerHowToUnlock : public Component {
  DESCRIBED(HeroVisualizerHowToUnlock, Component)

 public:
  FIELD(battlePassIcon, Ref<Sprite>);
  FIELD(shopIcon, Ref<Sprite>);
  FIELD(trophyRoadIcon, Ref<Sprite>);
  FIELD(chestsIcon, Ref<Sprite>);
  FIELD(howToUnlockLabel, Ref<LocalizedTextMesh>);
  FIELD(howToUnlockIcon, Ref<Image>);

  void UpdateUI(const InventoryHero& hero);

 private:
  // Returns a reference to one of the sprite fields above, so it is good only as long as this
  // component lives.
  const Ref<Sprite>& IconOf(WayToItem::Place place) const;
};

}  // namespace game
