/*
 * Represents what a player owns by id, expiry and a count or level, while everything descriptive
 * stays in SharedCatalog and is looked up by that id. SetValues() takes over a backend row, with
 * each derived version calling the base one first. Countable items are unlocked by having at least
 * one, heroes by a level of 0 or more. Upgrade prices are read at the current level, so
 * IsUpgradeable() has to hold before they are asked for.
 */
#pragma once

#include "models/SharedCatalog.h"

namespace game {

// What the player owns. The catalogue is asked anew each time, so that its newest entry counts.
class InventoryItemBase {
 public:
  InventoryItemBase() = default;
  explicit InventoryItemBase(Text itemId) : id(std::move(itemId)) {}
  virtual ~InventoryItemBase() = default;

  Text id;
  int64_t expire = 0;  // UTC milliseconds; 0 for never

  virtual bool IsUnlocked() const = 0;
  virtual Shared<ItemPropertiesBase> GetBaseProperties() const = 0;
  virtual void SetValues(const InventoryItem& rawItem);
};

template <class TProperties>
class InventoryItemWithProperties : public InventoryItemBase {
 public:
  using InventoryItemBase::InventoryItemBase;
  virtual Shared<TProperties> Properties() const = 0;
  Shared<ItemPropertiesBase> GetBaseProperties() const override { return Properties(); }
};

namespace owned {  // the backend's row has the same name

template <class TProperties>
class InventoryItem : public InventoryItemWithProperties<TProperties> {
 public:
  InventoryItem() = default;
  InventoryItem(Text _id, int _count) : InventoryItemWithProperties<TProperties>(std::move(_id)), count(_count) {}

  int count = 0;

  bool IsUnlocked() const override { return count > 0; }
  // The base class depends on the template parameter, so its id is found only through this.
  Shared<TProperties> Properties() const override { return (*SharedCatalog::Of<TProperties>)[this->id]; }
  // Here the plain name InventoryItem means this class itself, so the backend's row needs its
  // namespace.
  void SetValues(const game::InventoryItem& rawItem) override {
    InventoryItemBase::SetValues(rawItem);
    count = rawItem.count;
  }
};

}  // namespace owned

using InventoryCard = owned::InventoryItem<CardProperties>;
using InventoryChest = owned::InventoryItem<ChestProperties>;
using InventoryBooster = owned::InventoryItem<BoosterProperties>;
using InventoryEmote = owned::InventoryItem<EmoteProperties>;
using InventorySkin = owned::InventoryItem<SkinProperties>;

class InventoryHero : public InventoryItemWithProperties<HeroProperties> {
 public:
  using InventoryItemWithProperties::InventoryItemWithProperties;
  // Accepts any row, but one that isn't an InventoryHeroItem logs an error and leaves the hero
  // locked at level -1.
  explicit InventoryHero(const InventoryItem& rawItem) : InventoryItemWithProperties(rawItem.id) {
    InventoryHero::SetValues(rawItem);
  }

  int lvl = -1;  // locked
  int trophy = 0;

  Shared<HeroProperties> Properties() const override;  // absent for an unknown hero
  bool IsUnlocked() const override { return lvl >= 0; }
  // Tests the level to be reached: if the constant were 10, level 8 could still go to 9, but 9 no
  // further.
  bool IsUpgradeable() const { return IsUnlocked() && lvl + 1 < GD::CONST::MAX_HERO_LVL_PLUS_ONE; }
  Text CardId() const { return GD::CardOfHero(id); }
  // For the next level, while there is one.
  int GetRequiredCoinsForUpgrade() const { return Properties()->customData->requirements.coins[lvl]; }
  // Needs an unlocked hero, since -1 is no index, and one that the catalogue knows, since
  // Properties() is dereferenced.
  int GetRequiredCardsForUpgrade() const { return Properties()->customData->requirements.cards[lvl]; }
  void SetValues(const InventoryItem& rawItem) override;
};

}  // namespace game
