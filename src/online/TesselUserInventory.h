#pragma once

#include "backend/client/modules/Price.h"
#include "foundation/core/ModuleBase.h"
#include "online/data/InventoryContainer.h"
#include "online/data/PersistentDataContainer.h"

namespace game {

class TesselManager;
struct UserDataModel;

// Part of the player's belongings, which he doesn't see while somebody has this handle.
using Held = std::shared_ptr<struct Holding>;

// The player's purse: what the backend says that he owns, which comes with the answer to each request that pays out or
// takes a price, less what is held back of it.
//   Held won = inventory.Hold(response.claimedItems);  until they have been shown
//   HeldPrice price = inventory.Pay({"GE", 80});       for the request that it pays, which keeps it until the answer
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
  Event<> OnSeasonRewards;

  // The backend's.
  bool IsFetched() const { return m_IsFetched; }
  void Update(const UserInventoryModel& inventory);
  void UpdateCurrency(const Map<Text, int>& currency);  // what is missing stays

  // Held back. The values change at once, and tell of it with the next frame.
  [[nodiscard]] Held Hold(const List<Shared<TheoreticalItem>>& items);  // which the backend's next word brings
  [[nodiscard]] tessel::HeldPrice Pay(const TheoreticalItem& price);    // as far as he has it
  void Return(const Held& held);                                        // though others have the handle, too
  static const List<Shared<TheoreticalItem>>& ItemsOf(const Held& held);
  void Spend(const tessel::HeldPrice& price);  // no request tells the backend of it
  void HoldSeasonRewards(const UserDataModel& data);
  Held TakeSeasonRewards() { return std::exchange(m_SeasonRewards, nullptr); }  // to show them; none if there are none
  void TellOfChanges();

  // Changes here, until the backend's next word. The amount of a hero is its level.
  int ModifyCurrencyLocally(Currency currency, int amount);  // taking more than there is changes nothing
  int SetCurrencyLocally(Currency currency, int value);
  void ModifyItemAmountLocally(const Text& id, const Text& itemClass, int addAmount, int64_t setExpire);
  void ModifyItemAmountsLocally(const List<Shared<TheoreticalItem>>& items);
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
  void ForEachKind(Work work);                                 // of items, with their class
  int* FindAmount(const Text& itemId, const Text& itemClass);  // null for an unknown one
  void Change(const TheoreticalItem& item, int amount);
  void Return(Holding& holding);
  int CountCards(const Text& cardId) const;
  friend Holding;

  bool m_IsFetched = false;
  std::vector<Holding*> m_Held;
  Set<Text> m_Changed;  // classes of items, and currencies
  List<Shared<TheoreticalItem>> m_Shown;
  // The first to go: they give back to the others.
  List<tessel::HeldPrice> m_Spent;  // until the game ends
  Held m_SeasonRewards;             // what the end of a season has given him, until a menu is there
};

}  // namespace game
