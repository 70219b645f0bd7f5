/*
 * Keeps the catalogue in one map for each item class and answers questions about items from it.
 * Update() sorts the backend's rows into the maps and then sets IsFetched; Destroy() undoes both.
 * Stats of an owned hero go through FindStats(), which logs an unknown hero, and then through
 * AtLevel(), which picks the value for his level. Rarity has a path of its own: until IsFetched is
 * set, a fixed table of heroes is asked before the maps.
 */
#include "models/SharedCatalog.h"

#include "foundation/time/Logger.h"
#include "models/OwnedItems.h"

namespace game {
namespace {

// Until the catalogue is there.
constexpr std::pair<std::string_view, Rarity> kHeroRarities[] = {
    {"h_bulldog", Rarity::Common},  {"h_panda", Rarity::Common},     {"h_penguin", Rarity::Common},
    {"h_bunny", Rarity::Rare},      {"h_turtle", Rarity::Rare},      {"h_chameleon", Rarity::Rare},
    {"h_grumpy_cat", Rarity::Rare}, {"h_jaguar", Rarity::Epic},      {"h_racoon", Rarity::Epic},
    {"h_kangaroo", Rarity::Epic},   {"h_shaman", Rarity::Epic},      {"h_ginger_cat", Rarity::Legendary},
    {"h_wolf", Rarity::Legendary},  {"h_dragon", Rarity::Legendary}, {"h_gorilla", Rarity::Legendary},
    {"h_shark", Rarity::Legendary}, {"h_axolotl", Rarity::Legendary}};

// Rows of unknown classes are no fault.
void Store(const CatalogItem& row) {
  // The map passed in determines TProperties, and with it the constructor that parses the row. A
  // row whose id is there already replaces the older entry.
  auto as = [&]<class TProperties>(PerWorld<Map<Text, Shared<TProperties>>>& items, std::string_view itemClass) {
    if (row.itemClass == itemClass) items->Set(row.id, Shared<TProperties>::Make(row));
  };
  as(SharedCatalog::Heroes, GD::ItemClass::HERO);
  as(SharedCatalog::Cards, GD::ItemClass::CARD);
  as(SharedCatalog::Chests, GD::ItemClass::CHEST);
  as(SharedCatalog::Boosters, GD::ItemClass::BOOSTER);
  as(SharedCatalog::Emotes, GD::ItemClass::EMOTE);
  as(SharedCatalog::Skins, GD::ItemClass::SKIN);
}

const HeroStats* FindStats(const InventoryHero& hero) {
  if (auto properties = hero.Properties()) return &properties->customData->stats;
  Logger::Error("SharedCatalog does not contain HERO ID : " + hero.id);
  return nullptr;
}

int AtLevel(const List<int>& values, int level) {
  // Levels outside the list take its nearest end: a locked hero at -1 reads index 0, and with ten
  // values level 12 reads index 9.
  return values.IsEmpty() ? 0 : values[std::clamp(level, 0, values.Count() - 1)];
}

}  // namespace

void SharedCatalog::Update(const List<Shared<CatalogItem>>& catalog) {
  // An empty list changes nothing: earlier entries stay, and so does IsFetched.
  if (catalog.IsEmpty()) return Logger::Error("Error, catalog is null");
  for (const Shared<CatalogItem>& row : catalog)
    Guard("the catalogue's " + (row ? row->id : "empty row"), [&] { Store(*row); });
  *IsFetched = true;
}

void SharedCatalog::Destroy() {
  *IsFetched = false;
  Heroes->Clear();
  Cards->Clear();
  Chests->Clear();
  Boosters->Clear();
  Emotes->Clear();
  Skins->Clear();
}

int SharedCatalog::GetDamage(const InventoryHero& hero) {
  const HeroStats* stats = FindStats(hero);
  return stats ? AtLevel(stats->damage, hero.lvl) : 0;
}

int SharedCatalog::GetHitpoints(const InventoryHero& hero) {
  const HeroStats* stats = FindStats(hero);
  return stats ? AtLevel(stats->hitpoints, hero.lvl) : 0;
}

Speed SharedCatalog::GetSpeed(const InventoryHero& hero) {
  const HeroStats* stats = FindStats(hero);
  return stats ? stats->speed : Speed::Slow;
}

Shared<HeroConfig> SharedCatalog::GetConfig(const Text& heroId) {
  // Unlike FindStats(), this logs nothing for an unknown hero. Both the entry and the pointer in
  // it are checked, as a key may hold null.
  const Shared<HeroProperties>* hero = Heroes->Find(heroId);
  return hero && *hero ? (*hero)->customData->config : nullptr;
}

Rarity SharedCatalog::GetRarity(const Text& itemId) {
  TheoreticalItem item(itemId, 1);
  // From here on the card is its hero, so that the table, which lists only heroes, and the
  // catalogue give both the same rarity.
  if (item.itemClass == GD::ItemClass::CARD) item = {GD::HeroOfCard(itemId), 1};
  // An id that the table lacks, such as an emote's, isn't given up but goes on to the lookup
  // below.
  if (!*IsFetched && !itemId.IsAbsent()) {
    Logger::Error("Shared catalog is not fetched");
    for (auto& [hero, rarity] : kHeroRarities)
      if (item.id == hero) return rarity;
  }
  if ((item.itemClass == GD::ItemClass::EMOTE && Emotes->IsEmpty()) ||
      (item.itemClass == GD::ItemClass::SKIN && Skins->IsEmpty()))
    return Rarity::None;
  return GetRarity(item);
}

Rarity SharedCatalog::GetRarity(const TheoreticalItem& theoreticalItem) {
  // Chests and boosters aren't in this list and get None without a lookup, as their custom data
  // has no rarity.
  for (std::string_view rated : {GD::ItemClass::CARD, GD::ItemClass::HERO, GD::ItemClass::EMOTE, GD::ItemClass::SKIN})
    if (theoreticalItem.itemClass == rated)
      if (auto properties = GetProperties(theoreticalItem.id, theoreticalItem.itemClass)) return properties->Rarity();
  return Rarity::None;
}

Shared<ItemPropertiesBase> SharedCatalog::GetProperties(const Text& id, const Text& itemClass) {
  // Stays absent if the class matches none of those below. The typed pointers convert to the
  // common base on assignment.
  Shared<ItemPropertiesBase> found;
  Guard("the catalogue", [&] {
    if (itemClass == GD::ItemClass::HERO) found = (*Heroes)[id];
    if (itemClass == GD::ItemClass::CARD) found = (*Cards)[id];
    if (itemClass == GD::ItemClass::CHEST) found = (*Chests)[id];
    if (itemClass == GD::ItemClass::BOOSTER) found = (*Boosters)[id];
    if (itemClass == GD::ItemClass::EMOTE) found = (*Emotes)[id];
    if (itemClass == GD::ItemClass::SKIN) found = (*Skins)[id];
  });
  return found;
}

}  // namespace game
