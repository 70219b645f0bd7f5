#include "online/TesselUserInventory.h"

#include "models/TitleSettings.h"
#include "online/data/Title.h"

namespace game {
namespace {

int& AmountOf(InventoryHero& hero) { return hero.lvl; }
template <class T>
int& AmountOf(owned::InventoryItem<T>& item) {
  return item.count;
}

}  // namespace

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
  UpdateCurrency(inventory.currency);
  Heroes.UpdateValues(inventory.heroes);
  Cards.UpdateValues(inventory.cards);
  Chests.UpdateValues(inventory.chests);
  Boosters.UpdateValues(inventory.boosters);
  Emotes.UpdateValues(inventory.emotes);
  Skins.UpdateValues(inventory.skins);
  ExpiredItems.UpdateValue(inventory.expiredItems);
  m_IsFetched = true;
}

void TesselUserInventory::UpdateCurrency(const Map<Text, int>& currency) {
  for (Currency kind : {Currency::CO, Currency::GE, Currency::KE})
    if (const int* balance = currency.Find(EnumText(kind))) SetCurrencyLocally(kind, *balance);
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
  if (amount < 0 && balance->Value + amount < 0) return balance->Value;
  SetCurrencyLocally(currency, balance->Value + amount);
  OnLocalItemAmountChanged.RaiseGuarded(EnumText(currency), GD::ItemClass::CURRENCY, amount);
  return balance->Value;
}

int TesselUserInventory::SetCurrencyLocally(Currency currency, int value) {
  if (DataContainer<int>* balance = GetCurrency(currency)) balance->TryUpdateValue(value);
  return value;
}

void TesselUserInventory::SetCurrencyLocally(const Map<Text, int>& currency) {
  for (const auto& [id, balance] : currency)
    if (!GD::IDs::CURRENCY_IDS.Contains(id)) Log::Error("Unknown currency " + id);
  UpdateCurrency(currency);
}

// ---- Items

void TesselUserInventory::ModifyItemAmountLocally(const Text& id, const Text& itemClass, int addAmount,
                                                  int64_t setExpire) {
  if (itemClass == GD::ItemClass::CURRENCY) return void(ModifyCurrencyLocally(GD::CurrencyFromString(id), addAmount));
  ForEachKind([&](std::string_view kind, auto& items) {
    auto item = kind == itemClass ? items.Find(id) : nullptr;
    if (!item) return;
    int& amount = AmountOf(*item) += addAmount;
    if (kind == GD::ItemClass::HERO) amount = std::min(amount, GD::CONST::MAX_HERO_LVL);
    item->expire = setExpire;
    items.RaiseOnUpdated();
  });
  OnLocalItemAmountChanged.RaiseGuarded(id, itemClass, addAmount);
}

void TesselUserInventory::ModifyItemAmountsLocally(const List<Shared<TheoreticalItem>>& items) {
  for (const Shared<TheoreticalItem>& item : items)
    if (item) ModifyItemAmountLocally(item->id, item->itemClass, item->amount, item->expire);
}

bool TesselUserInventory::ConsumeCardsLocally(const Text& cardId, int count) {
  Shared<InventoryCard> card = Cards.Find(cardId);
  if (!card || card->count < count) return false;
  card->count -= count;
  Cards.RaiseOnUpdated();
  return true;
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
  Text wanted = itemClass.IsEmpty() ? GD::ItemClass::ExtractFromId(itemId) : itemClass;
  if (wanted == GD::ItemClass::CURRENCY) return GetCurrency(GD::CurrencyFromString(itemId))->Value;
  int amount = 0;
  ForEachKind([&](std::string_view kind, auto& items) {
    if (auto item = kind == wanted ? items.Find(itemId) : nullptr) amount = AmountOf(*item);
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

bool TesselUserInventory::CanUpgrade(const Shared<InventoryHero>& hero) const {
  return hero && hero->IsUpgradeable() && hero->Properties() &&
         ContainsCards(hero->CardId(), hero->GetRequiredCardsForUpgrade()) &&
         Coins.Value >= hero->GetRequiredCoinsForUpgrade();
}

// ---- Advertisements

int TesselUserInventory::GetAvailableTokens(Token token) {
  if (token == Token::GE) return Gems.Value;
  if (token != Token::AD) return 0;
  constexpr int64_t kWindow = 20 * 60'000;
  int64_t since = TesselTime::ServerUtc() - kWindow;
  ConsumedAdTokens.Value.RemoveIf([&](int64_t watched) { return watched <= since; });
  return Title::Settings->Ads.Value->rewardedAdLimitPer20Min - ConsumedAdTokens.Value.Count();
}

bool TesselUserInventory::TryConsumeTokenLocally(Token token, int amount) {
  if (GetAvailableTokens(token) < amount) {
    Log::Warning(Format("Out of tokens [{0} : {1}]", token, amount));
    return false;
  }
  if (token == Token::AD) {
    ConsumedAdTokens.Value.Add(TesselTime::ServerUtc());
    ConsumedAdTokens.RaiseOnUpdated();
  } else if (token == Token::GE) {
    ModifyCurrencyLocally(Currency::GE, -amount);
  }
  return true;
}

}  // namespace game
