/*
 * Describes catalogue items as typed objects: texts common to all, plus custom data whose type
 * depends on the item class. A constructor hands its row to SetRAW(), which fills the texts and
 * parses the custom data, and it can be called again to take over a newer row. Rarity() lets
 * callers ask any item through the base class, with None for kinds that have no rarity.
 */
#pragma once

#include "models/DropBucket.h"
#include "models/HeroConfig.h"
#include "models/HeroStats.h"
#include "models/InventoryItem.h"
#include "models/SuperpowerConfig.h"

namespace game {

struct HeroCustomData {
  DESCRIBED(HeroCustomData)
  FIELD(localizedDescriptionKey, Text);
  FIELD(stats, HeroStats);
  FIELD(requirements, ProgressiveUpgradeRequirement);
  FIELD(config, Shared<HeroConfig>) = Fresh;
  // Each hero's properties own their list; the order by level is expected from the data and isn't
  // established here.
  FIELD(superpower, List<ProgressiveSuperpower>) = Fresh;  // by required level
};

struct ResourceCustomData {  // of cards
  DESCRIBED(ResourceCustomData)
  FIELD(rarity, Rarity) = Rarity::Common;
};

struct EmoteCustomData {
  DESCRIBED(EmoteCustomData)
  FIELD(rarity, Rarity) = Rarity::Common;
};

struct SkinCustomData {
  DESCRIBED(SkinCustomData)
  FIELD(rarity, Rarity) = Rarity::Common;
};

struct ChestCustomData {
  DESCRIBED(ChestCustomData)
  FIELD(id, Text);
  FIELD(chestPoints, int) = 0;
  FIELD(buckets, List<DropBucket>) = Fresh;
  FIELD(bonus, List<DropBucket>) = Fresh;
  FIELD(descriptionText, Text);
};

struct BoosterCustomData {
  DESCRIBED(BoosterCustomData)
};

// What the catalogue says about an item.
class ItemPropertiesBase {
 public:
  ItemPropertiesBase() = default;
  explicit ItemPropertiesBase(const CatalogItem& rawItem) { ItemPropertiesBase::SetRAW(rawItem); }
  virtual ~ItemPropertiesBase() = default;

  Text id, displayName, description, itemClass;

  virtual game::Rarity Rarity() const { return game::Rarity::None; }
  virtual void SetRAW(const CatalogItem& rawItem);
};

template <class TCustomData>
class ItemProperties : public ItemPropertiesBase {
 public:
  ItemProperties() = default;
  // A virtual call in a constructor wouldn't reach a derived class, so each class names its own
  // SetRAW(). Derived constructors start from the default one, and thus parse the row only once.
  explicit ItemProperties(const CatalogItem& rawItem) { ItemProperties::SetRAW(rawItem); }

  Shared<TCustomData> customData;

  game::Rarity Rarity() const override {
    // Decided at compile time: types without a rarity member, such as ChestCustomData, drop this
    // line and give None. For the others customData may still be null.
    if constexpr (requires { customData->rarity; }) return customData ? customData->rarity : game::Rarity::None;
    return game::Rarity::None;
  }
  void SetRAW(const CatalogItem& rawItem) override;
};

class HeroProperties : public ItemProperties<HeroCustomData> {
 public:
  explicit HeroProperties(const CatalogItem& rawItem) { HeroProperties::SetRAW(rawItem); }
  // A hero's rarity lies inside stats, where the generic version doesn't find it. Needs
  // customData, which SetRAW() has filled during construction.
  game::Rarity Rarity() const override { return customData->stats.rarity; }
  void SetRAW(const CatalogItem& rawItem) override;
};

class CardProperties : public ItemProperties<ResourceCustomData> {
 public:
  CardProperties() = default;
  explicit CardProperties(const CatalogItem& rawItem) { CardProperties::SetRAW(rawItem); }
  void SetRAW(const CatalogItem& rawItem) override;  // without custom data in the row there is none
};

using ChestProperties = ItemProperties<ChestCustomData>;
using BoosterProperties = ItemProperties<BoosterCustomData>;
using EmoteProperties = ItemProperties<EmoteCustomData>;
using SkinProperties = ItemProperties<SkinCustomData>;

}  // namespace game
