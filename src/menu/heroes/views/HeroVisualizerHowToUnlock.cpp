/*
 * Shows an icon and a line of text for a locked hero and hides both for an unlocked one. WayToItem
 * works out the place and the words, and IconOf turns the place into a sprite.
 */
#include "menu/heroes/views/HeroVisualizerHowToUnlock.h"

#include "engine/world/Object.h"
#include "models/OwnedItems.h"

namespace game {

REGISTER(HeroVisualizerHowToUnlock);

void HeroVisualizerHowToUnlock::UpdateUI(const InventoryHero& hero) {
  howToUnlockLabel->GetObject()->SetActive(!hero.IsUnlocked());
  howToUnlockIcon->GetObject()->SetActive(!hero.IsUnlocked());
  if (hero.IsUnlocked()) return;

  WayToItem way(hero.id);
  howToUnlockLabel->SetTextValue(way.words);
  howToUnlockIcon->sprite = IconOf(way.place);
}

const Ref<Sprite>& HeroVisualizerHowToUnlock::IconOf(WayToItem::Place place) const {
  switch (place) {
    case WayToItem::Place::BattlePass:
      return battlePassIcon;
    case WayToItem::Place::Shop:
      return shopIcon;
    case WayToItem::Place::TrophyRoad:
      return trophyRoadIcon;
    default:
      // Chests, and any place without a case of its own.
      return chestsIcon;
  }
}

}  // namespace game
