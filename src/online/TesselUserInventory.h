#pragma once

#include "foundation/core/ModuleBase.h"
#include "online/data/InventoryContainer.h"
#include "online/data/PersistentDataContainer.h"

namespace game {

class TesselManager;

// What the player owns. The backend decides; between its messages the game applies what it knows will come.
class TesselUserInventory : public ModuleBase<TesselManager> {
 public:
  DataContainer<int> Coins, Gems, Keys;
  InventoryContainer<InventoryHero> Heroes{GD::IDs::HERO_IDS};
  InventoryContainer<InventoryCard> Cards{GD::IDs::CARD_IDS};
  InventoryContainer<InventoryChest> Chests{GD::IDs::CHEST_IDS};
  InventoryContainer<InventoryBooster> Boosters{GD::IDs::BOOSTER_IDS};
  InventoryContainer<InventoryEmote> Emotes{GD::IDs::EMOTE_IDS};
  InventoryContainer<InventorySkin> Skins{GD::IDs::SKIN_IDS()};
  DataContainer<List<Shared<InventoryItem>>> ExpiredItems;
  // When a rewarded advertisement was watched, by the server's clock; the newest is the last.
  PlayerPrefsDataContainer<List<int64_t>> ConsumedAdTokens{"cons_ad_tok", List<int64_t>::Empty(), false};
  Event<Text, Text, int> OnLocalItemAmountChanged;  // id, item class, by how much

  // The backend's.
  bool IsFetched() const { return m_IsFetched; }
  void Update(const UserInventoryModel& inventory);
  void UpdateCurrency(const Map<Text, int>& currency);  // what is missing stays

  // Changes here. The amount of a hero is its level.
  int ModifyCurrencyLocally(Currency currency, int amount);  // taking more than there is changes nothing
  int SetCurrencyLocally(Currency currency, int value);
  void SetCurrencyLocally(const Map<Text, int>& currency);
  void ModifyItemAmountLocally(const Text& id, const Text& itemClass, int addAmount, int64_t setExpire);
  void ModifyItemAmountsLocally(const List<Shared<TheoreticalItem>>& items);
  bool ConsumeCardsLocally(const Text& cardId, int count);
  void RemoveExpiredItems();
  void RaiseAllOnUpdated();

  DataContainer<int>* GetCurrency(Currency currency);
  int GetItemAmount(const Text& itemId, const Text& itemClass = {});
  int GetAvailableCards(const InventoryHero& hero) const { return CountCards(hero.CardId()); }
  bool ContainsCards(const Text& cardId, int count) const { return CountCards(cardId) >= count; }
  bool ContainsResources(const List<Shared<InventoryCard>>& cards) const;
  bool CanUpgrade(const Shared<InventoryHero>& hero) const;

  int GetAvailableTokens(Token token);  // advertisements: of those allowed within 20 minutes
  bool TryConsumeTokenLocally(Token token, int amount);

 protected:
  void OnInitialize() override;

 private:
  template <class Work>
  void ForEachKind(Work work);  // of items, with their class
  int CountCards(const Text& cardId) const;

  bool m_IsFetched = false;
};

}  // namespace game
