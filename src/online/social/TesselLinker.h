#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

class InventoryHero;
struct InventoryItem;

// Tells team and room what the player has chosen, brings him back to the one that he was in a moment ago, and tells
// him of what has expired. It stands in the menu's scene.
class TesselLinker : public MonoSingleton<TesselLinker> {
  DESCRIBED(TesselLinker, MonoSingleton<TesselLinker>)

 public:
  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void OnTesselReady(bool isReady);
  void OnHeroesUpdated(const List<Shared<InventoryHero>>& heroes);
  void OnCharacterSelected(const Shared<InventoryHero>& hero);
  void OnSkinsSelected(const List<Text>& skinIds);
  void OnExpiredItemsUpdated(const List<Shared<InventoryItem>>& expiredItems);

  static inline PerWorld<Set<int>> PreviouslyExpiredItems;  // their instance ids
  bool tryRejoin = true;
};

}  // namespace game
