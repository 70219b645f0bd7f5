#pragma once

#include "engine/base/PerWorld.h"
#include "models/ItemProperties.h"
#include "models/TheoreticalItem.h"

namespace game {

class InventoryHero;

// All items of the game by id, as the backend described them last.
class SharedCatalog {
 public:
  template <class TProperties>
  static inline PerWorld<Map<Text, Shared<TProperties>>> Of;

  static inline auto& Heroes = Of<HeroProperties>;
  static inline auto& Cards = Of<CardProperties>;
  static inline auto& Chests = Of<ChestProperties>;
  static inline auto& Boosters = Of<BoosterProperties>;
  static inline auto& Emotes = Of<EmoteProperties>;
  static inline auto& Skins = Of<SkinProperties>;
  static inline PerWorld<bool> IsFetched{false};

  static void Update(const List<Shared<CatalogItem>>& catalog);  // adds and replaces
  static void Destroy();

  // At the hero's level; 0 for an unknown hero.
  static int GetDamage(const InventoryHero& hero);
  static int GetHitpoints(const InventoryHero& hero);
  static game::Speed GetSpeed(const InventoryHero& hero);

  static Shared<HeroConfig> GetConfig(const Text& heroId);  // absent for an unknown hero

  static Rarity GetRarity(const Text& itemId);  // a card has its hero's
  static Rarity GetRarity(const TheoreticalItem& theoreticalItem);

  static Shared<ItemPropertiesBase> GetProperties(const Text& id, const Text& itemClass);  // absent for unknown ones
  static Shared<HeroProperties> GetProperties(const InventoryHeroItem& hero) { return (*Heroes)[hero.id]; }
  static bool IsUpgradeable(const InventoryHeroItem& hero) { return hero.lvl + 1 < GD::CONST::MAX_HERO_LVL_PLUS_ONE; }
  static Text GetCardID(const InventoryHeroItem& hero) { return GD::CardOfHero(hero.id); }
};

}  // namespace game
