/*
 * Keeps currencies and items as the player is to see them, which differs from the backend's
 * numbers by what is held back. A Holding is either a price, taken off at once, or winnings that
 * wait to be presented and come off once an Update has brought them in. Update writes the
 * backend's numbers and takes off what m_Held lists; Return, called by hand or by a Holding's
 * destructor, gives it back. These paths note their changes in m_Changed and m_Shown, which
 * TellOfChanges reports once a frame. The methods that modify amounts locally tell their listeners
 * at once.
 */
#include "online/TesselUserInventory.h"

#include "foundation/core/Tools.h"
#include "models/TitleSettings.h"
#include "models/UserDataModel.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"

namespace game {

// Hold and Pay enter the raw pointer in m_Held, and the destructor takes it out through Return, so
// the list keeps no pointer to a Holding that is gone.
struct Holding : tessel::Price {
  Holding(TesselUserInventory* inventory, List<Shared<TheoreticalItem>> items, bool isPrice)
      : inventory(inventory), items(std::move(items)), isPrice(isPrice) {}
  ~Holding() override {
    // A handle may outlive the inventory, and then there is nothing to give back to.
    if (inventory) inventory->Return(*this);
  }

  Ref<TesselUserInventory> inventory;
  List<Shared<TheoreticalItem>> items;
  bool isPrice;
  // Members are initialised in the order of their declaration, so this has to stay below isPrice.
  bool isTaken = isPrice;  // from what he sees; what was won isn't there before the backend's next word
};

namespace {

constexpr Currency kCurrencies[] = {Currency::CO, Currency::GE, Currency::KE};

// A hero's amount is his level: adding 1 to an owned hero raises him by one.
int& AmountOf(InventoryHero& hero) { return hero.lvl; }
template <class T>
int& AmountOf(owned::InventoryItem<T>& item) {
  return item.count;
}

}  // namespace

// The lists differ in type, so work has to be generic. It is called for each kind, and callers
// that want one compare the name.
template <class Work>
void TesselUserInventory::ForEachKind(Work work) {
  work(GD::ItemClass::HERO, Heroes), work(GD::ItemClass::CARD, Cards), work(GD::ItemClass::CHEST, Chests);
  work(GD::ItemClass::BOOSTER, Boosters), work(GD::ItemClass::EMOTE, Emotes), work(GD::ItemClass::SKIN, Skins);
}

void TesselUserInventory::OnInitialize() {
  ConsumedAdTokens.Load();
  if (ConsumedAdTokens.Value.IsAbsent()) ConsumedAdTokens.Value = ConsumedAdTokens.DefaultValue;
}

// ---- From the backend

void TesselUserInventory::Update(const UserInventoryModel& inventory) {
  Heroes.Fill(inventory.heroes);
  Cards.Fill(inventory.cards);
  Chests.Fill(inventory.chests);
  Boosters.Fill(inventory.boosters);
  Emotes.Fill(inventory.emotes);
  Skins.Fill(inventory.skins);
  // The lists now hold the backend's full counts, so what is held comes off afresh: of 10 cards
  // with 3 held he sees 7. Winnings are in those counts now, hence isTaken, and Return will add
  // them back.
  for (Holding* holding : m_Held) {
    holding->isTaken = true;
    // Currencies are left out, as UpdateCurrency reckons what is held into the balance itself.
    for (const Shared<TheoreticalItem>& item : holding->items)
      if (item->itemClass != GD::ItemClass::CURRENCY) Change(*item, -item->amount);
  }
  // Has to follow the loop above: winnings not yet marked as taken wouldn't be subtracted and
  // would show too early.
  UpdateCurrency(inventory.currency);
  ForEachKind([](std::string_view, auto& items) { items.RaiseOnUpdated(); });
  ExpiredItems.UpdateValue(inventory.expiredItems);
  m_IsFetched = true;
}

void TesselUserInventory::UpdateCurrency(const Map<Text, int>& currency) {
  for (Currency kind : kCurrencies) {
    const int* balance = currency.Find(EnumText(kind));
    // A currency that the message doesn't name keeps its value.
    if (!balance) continue;
    int held = 0;
    for (const Holding* holding : m_Held)
      for (const Shared<TheoreticalItem>& item : holding->items)
        if (holding->isTaken && item->id == EnumText(kind)) held += item->amount;
    // With a balance of 500 and a price of 120 held, he sees 380.
    SetCurrencyLocally(kind, *balance - held);
  }
}

// ---- Held back

Held TesselUserInventory::Hold(const List<Shared<TheoreticalItem>>& items) {
  List<Shared<TheoreticalItem>> known = items;
  // Later loops use the items without a test for null.
  known.RemoveIf([](const auto& item) { return !item; });
  Held held(new Holding{this, known, false});
  // No count changes yet: until the next Update these items aren't in what he sees.
  m_Held.push_back(held.get());
  return held;
}

tessel::HeldPrice TesselUserInventory::Pay(const TheoreticalItem& price) {
  const int* amount = FindAmount(price.id, price.itemClass);
  // Capped at what he has: a price of 100 with 70 in stock holds 70, so the count stops at zero
  // and Return gives back no more than was taken.
  auto item = Shared<TheoreticalItem>::Make(price.id, price.itemClass, std::min(price.amount, amount ? *amount : 0));
  Held held(new Holding{this, {item}, true});
  m_Held.push_back(held.get());
  Change(*item, -item->amount);
  OnLocalItemAmountChanged.RaiseGuarded(item->id, item->itemClass, -item->amount);
  return held;
}

void TesselUserInventory::Spend(const tessel::HeldPrice& price) {
  if (!price) return;
  price->Take();
  // This second handle keeps the Holding alive when the caller drops his; otherwise its destructor
  // would give the price back.
  m_Spent.Add(price);
}

void TesselUserInventory::Return(const Held& held) {
  if (held) Return(*held);
}

const List<Shared<TheoreticalItem>>& TesselUserInventory::ItemsOf(const Held& held) { return held->items; }

void TesselUserInventory::HoldSeasonRewards(const UserDataModel& data) {
  // Rewards that can't be read must not keep the rest of the message from being handed out.
  Guard("a season's rewards", [&] {
    const Text* rewards = data.playerInfo->variables.Find(PlayerInfo::kSeasonRewards);
    if (!rewards) return;
    m_SeasonRewards = Hold(FromJson<List<Shared<TheoreticalItem>>>(*rewards));
    OnSeasonRewards.RaiseGuarded();
  });
}

void TesselUserInventory::Return(Holding& holding) {
  // Makes a second return harmless: after one by hand, the destructor finds the Holding no longer
  // listed and changes nothing.
  if (std::erase(m_Held, &holding) == 0) return;
  // Winnings are announced on their return even if no Update has brought them yet. A price that
  // comes back isn't announced as a gain.
  if (!holding.isPrice) m_Shown.Append(holding.items);
  // What wasn't taken off must not be added, or it would count twice after the next Update.
  if (!holding.isTaken) return;
  for (const Shared<TheoreticalItem>& item : holding.items) Change(*item, item->amount);
}

void TesselUserInventory::Change(const TheoreticalItem& item, int amount) {
  if (int* owned = FindAmount(item.id, item.itemClass)) *owned += amount;
  // Currencies are noted by id and items by class, the same keys that TellOfChanges looks up.
  m_Changed.Add(item.itemClass == GD::ItemClass::CURRENCY ? item.id : item.itemClass);
}

void TesselUserInventory::TellOfChanges() {
  if (m_Changed.IsEmpty() && m_Shown.IsEmpty()) return;
  // Emptied before listeners are called, so that a change made by one of them is kept for the next
  // call. The same holds for m_Shown below.
  Set<Text> changed = std::exchange(m_Changed, {});
  // Change has written the number already; it is set again so that listeners hear of it.
  for (Currency kind : kCurrencies)
    if (changed.Contains(EnumText(kind))) GetCurrency(kind)->UpdateValue(GetCurrency(kind)->Value);
  ForEachKind([&](std::string_view kind, auto& items) {
    if (changed.Contains(kind)) items.RaiseOnUpdated();
  });
  for (const Shared<TheoreticalItem>& item : std::exchange(m_Shown, {}))
    OnLocalItemAmountChanged.RaiseGuarded(item->id, item->itemClass, item->amount);
}

// ---- Currencies

DataContainer<int>* TesselUserInventory::GetCurrency(Currency currency) {
  switch (currency) {
    case Currency::CO:
      return &Coins;
    case Currency::GE:
      return &Gems;
    case Currency::KE:
      return &Keys;
  }
  return nullptr;
}

int TesselUserInventory::ModifyCurrencyLocally(Currency currency, int amount) {
  DataContainer<int>* balance = GetCurrency(currency);
  if (!balance) return 0;
  // A debit beyond the balance is refused whole: 30 less 50 leaves 30, and no event is raised.
  if (amount < 0 && balance->Value + amount < 0) return balance->Value;
  SetCurrencyLocally(currency, balance->Value + amount);
  OnLocalItemAmountChanged.RaiseGuarded(EnumText(currency), GD::ItemClass::CURRENCY, amount);
  return balance->Value;
}

int TesselUserInventory::SetCurrencyLocally(Currency currency, int value) {
  if (DataContainer<int>* balance = GetCurrency(currency)) balance->TryUpdateValue(value);
  return value;
}

// ---- Items

void TesselUserInventory::ModifyItemAmountLocally(const Text& id, const Text& itemClass, int addAmount,
                                                  int64_t setExpire) {
  if (itemClass == GD::ItemClass::CURRENCY) return void(ModifyCurrencyLocally(GD::CurrencyFromString(id), addAmount));
  ForEachKind([&](std::string_view kind, auto& items) {
    auto item = kind == itemClass ? items.Find(id) : nullptr;
    if (!item) return;
    // The reference leads to the item's own count, so the cap for heroes below is written there
    // too.
    int& amount = AmountOf(*item) += addAmount;
    if (kind == GD::ItemClass::HERO) amount = std::min(amount, GD::CONST::MAX_HERO_LVL);
    item->expire = setExpire;
    items.RaiseOnUpdated();
  });
  // Raised with the amount asked for, even if he doesn't own the item or the cap swallowed part of
  // it.
  OnLocalItemAmountChanged.RaiseGuarded(id, itemClass, addAmount);
}

void TesselUserInventory::ModifyItemAmountsLocally(const List<Shared<TheoreticalItem>>& items) {
  for (const Shared<TheoreticalItem>& item : items)
    if (item) ModifyItemAmountLocally(item->id, item->itemClass, item->amount, item->expire);
}

void TesselUserInventory::RemoveExpiredItems() {
  ForEachKind([](std::string_view, auto& items) { items.RemoveExpired(); });
}

void TesselUserInventory::RaiseAllOnUpdated() {
  for (DataContainer<int>* balance : {&Coins, &Gems, &Keys}) balance->RaiseOnUpdated();
  ForEachKind([](std::string_view, auto& items) { items.RaiseOnUpdated(); });
  ConsumedAdTokens.RaiseOnUpdated();
}

int TesselUserInventory::GetItemAmount(const Text& itemId, const Text& itemClass) {
  // Without a class, the id has to tell it.
  const int* amount = FindAmount(itemId, itemClass.IsEmpty() ? GD::ItemClass::ExtractFromId(itemId) : itemClass);
  return amount ? *amount : 0;
}

// Points at the stored number itself, so writing through it raises no event; null for an item that
// he doesn't own. Use it at once, as Update fills the lists anew.
int* TesselUserInventory::FindAmount(const Text& itemId, const Text& itemClass) {
  if (itemClass == GD::ItemClass::CURRENCY) return &GetCurrency(GD::CurrencyFromString(itemId))->Value;
  int* amount = nullptr;
  ForEachKind([&](std::string_view kind, auto& items) {
    if (auto item = kind == itemClass ? items.Find(itemId) : nullptr) amount = &AmountOf(*item);
  });
  return amount;
}

int TesselUserInventory::CountCards(const Text& cardId) const {
  Shared<InventoryCard> card = Cards.Find(cardId);
  return card ? card->count : 0;
}

bool TesselUserInventory::ContainsResources(const List<Shared<InventoryCard>>& cards) const {
  return std::ranges::all_of(cards, [&](const auto& card) { return ContainsCards(card->id, card->count); });
}

// A price that is held is already off Coins, so the same coins can't count for two purchases.
bool TesselUserInventory::CanUpgrade(const Shared<InventoryHero>& hero) const {
  return hero && hero->IsUpgradeable() && hero->Properties() &&
         ContainsCards(hero->CardId(), hero->GetRequiredCardsForUpgrade()) &&
         Coins.Value >= hero->GetRequiredCoinsForUpgrade();
}

// ---- Advertisements

int TesselUserInventory::GetAvailableTokens(Token token) {
  if (token == Token::GE) return Gems.Value;
  if (token != Token::AD) return 0;
  // Twenty minutes in milliseconds, 1,200,000, to go with the limit per 20 minutes below.
  constexpr int64_t kWindow = 20 * 60'000;
  // Asking also drops the entries that have run out. With a limit of 5 and 2 left in the window, 3
  // remain; a limit lowered meanwhile can bring the result below zero.
  ConsumedAdTokens.Value.RemoveIf([](int64_t watched) { return TesselTime::IsOver(watched + kWindow, kWindow); });
  return Title::Settings->Ads.Value->rewardedAdLimitPer20Min - ConsumedAdTokens.Value.Count();
}

bool TesselUserInventory::TryConsumeTokenLocally(Token token, int amount) {
  if (GetAvailableTokens(token) < amount) {
    Log::Warning(Format("Out of tokens [{0} : {1}]", token, amount));
    return false;
  }
  if (token == Token::AD) {
    // Server time, as the window above is measured by it.
    ConsumedAdTokens.Value.Add(TesselTime::ServerUtc());
    ConsumedAdTokens.RaiseOnUpdated();
  } else if (token == Token::GE) {
    // The test above has shown that the gems suffice, so this debit isn't refused.
    ModifyCurrencyLocally(Currency::GE, -amount);
  }
  return true;
}

}  // namespace game
