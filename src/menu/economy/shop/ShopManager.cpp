/*
 * Fills the shop from the backend's storefront and keeps it current. A new storefront fills
 * shelves and packs, while changed user data or belongings draw again what is there. The end of a
 * shelf's timer, the showing of the panel and a repeating task all lead to ObsoleteCheck, which
 * fetches once stock has run out. Purchases go through static functions: a result becomes rewards
 * and opened chests, and a refusal fetches the storefront anew.
 */
#include "menu/economy/shop/ShopManager.h"

#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Economy.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardTracker.h"
#include "menu/economy/shop/StoreShelfHandler.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shared/widgets/LayoutContentSizeFitter.h"
#include "menu/shell/MenuManager.h"
#include "online/GameEvents.h"
#include "online/Session.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/TesselTime.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationEvents.h"

namespace game {

REGISTER(ShopManager);

namespace {

constexpr double kCheckInterval = 60, kBetweenChests = 1;  // s
constexpr float kScrollDelay = 0.2f;
constexpr int64_t kGrace = 999;  // ms

using Session::User;

// In the order of ShopManager::Shelves.
std::array<std::pair<std::string_view, Shared<StoreShelf>>, 5> StockOf(const ShopStorefront& storefront) {
  using namespace GD::StoreShelves;
  // The stock of a shelf can be null, so whoever walks this list must test it before use.
  return {{{DAILY_ITEMS, storefront.dailyItems},
           {BOOSTER, storefront.boosters},
           {CHESTS, storefront.chests},
           {GEMS, storefront.gems},
           {COINS, storefront.coins}}};
}

bool HasHeroOrPass(const SpecialStorefrontPack& pack) {
  return pack.items.Find([](const Shared<TheoreticalItem>& item) {
    return item->id == GD::Boosters::PREMIUM_BATTLE_PASS || item->itemClass == GD::ItemClass::HERO;
  });
}

}  // namespace

std::array<Ref<StoreShelfHandler>, 5> ShopManager::Shelves() const {
  return {dailyItemsShelf, boosterShelf, chestsShelf, gemsShelf, coinsShelf};
}

void ShopManager::OnInitialize() {
  for (const Ref<StoreShelfHandler>& shelf : Shelves()) {
    shelf->SetUp(this);
    if (shelf->validUntilTimer) shelf->validUntilTimer->OnStopped.Add(this, [this, shelf] { CheckSoon(*shelf); });
  }
  User().ShopStorefront.AddListener({this, &ShopManager::OnStorefrontUpdated}, true);
  User().Data.AddListener(Callback<>(this, &ShopManager::OnStorePurchasesUpdated), true);
  TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
  inventory.Heroes.AddListener(Callback<>(this, &ShopManager::OnBelongingsUpdated), true);
  inventory.Skins.AddListener(Callback<>(this, &ShopManager::OnBelongingsUpdated), false);
  inventory.Emotes.AddListener(Callback<>(this, &ShopManager::OnBelongingsUpdated), false);
  uiElement->onShowKadraEvents.Add(this, [this] {  // a cool-down may have ended, or a day
    OnStorePurchasesUpdated();
    ObsoleteCheck();
  });
  // The cells write some of their texts by code, so a new language needs them drawn again.
  LocalizationEvents::OnLanguageChanged->Add(this, [this](LanguagePreset*) { OnStorePurchasesUpdated(); });
  // Calls TaskInvoke, and so ObsoleteCheck, once a minute until Destroy takes it off the list.
  TaskMaster::Inst()->Listeners.AddRepeating(this, kCheckInterval);
}

void ShopManager::Destroy() {
  if (TaskMaster::HasInstance()) TaskMaster::Inst()->Listeners.Remove(Ref<ITaskListener>(this));
}

// ---- What is on offer

void ShopManager::OnStorefrontUpdated(const Shared<ShopStorefront>& storefront) {
  // Without a storefront the shop keeps what it shows.
  if (!storefront) return;
  auto shelves = Shelves();
  // The index is raised before the stock is tested, so a shelf without stock is skipped but still
  // counted. Otherwise the next stock would land on the wrong shelf.
  for (size_t i = 0; const auto& [name, stock] : StockOf(*storefront))
    if (const Ref<StoreShelfHandler>& shelf = shelves[i++]; stock)
      shelf->UpdateShelf(name, stock->item, stock->validUntil);
  ShowPacks(*storefront);
  // The cells have been switched on or off by now, so the sections can be fitted to what they
  // hold.
  for (Transform* section : scollRect->content->Children())
    if (auto fitter = section->Get<LayoutContentSizeFitter>()) fitter->Rebuild();
  OnUpdated.RaiseGuarded();
}

// Once for each end, whatever the backend answers.
void ShopManager::CheckSoon(StoreShelfHandler& shelf) {
  double end = shelf.validUntilTimer->UtcTime();
  // A timer that stopped before its end is ignored. The shelves share m_CheckedEnd, so two that
  // end at the same moment lead to one check.
  if (end > double(TesselTime::ServerUtc()) || std::exchange(m_CheckedEnd, end) == end) return;
  // (999 + 1) / 1000 makes one second. ObsoleteCheck wants the end to lie more than kGrace behind
  // the server's time, so an earlier look could find nothing to fetch.
  TaskMaster::AddDelayed({this, &ShopManager::ObsoleteCheck}, double(kGrace + 1) / 1000);
}

// Every spawned pack has been moved to the front once, so the packs hold the first places in the
// content. Count() - 1 is the last of these: with four packs a bought one goes to index 3, behind
// the other packs but still before the shelves.
void ShopManager::MoveBoughtPacksBack() {
  for (const Ref<StorefrontPackVisualizer>& cell : SpawnedPacks)
    if (cell->IsBought()) cell->GetTransform()->SetSiblingIndex(SpawnedPacks.Count() - 1);
}

// Each one goes to the front, so the last comes first.
void ShopManager::ShowPacks(ShopStorefront& storefront) {
  // Cells are hidden, not destroyed: one whose pack is no longer offered stays in SpawnedPacks,
  // where FindPack can take it up again.
  for (const Ref<StorefrontPackVisualizer>& cell : SpawnedPacks) cell->GetObject()->SetActive(false);
  // Packs with a hero or the pass go to the end of the list, and so to the front of the shop. With
  // A, B, C and a hero in B, the list becomes A, C, B and the player sees B, C, A. This reorders
  // the storefront itself; doing it again changes nothing.
  auto greatOnes = storefront.specialPacks;
  greatOnes.RemoveIf([](const auto& pack) { return !HasHeroOrPass(*pack->item); });
  storefront.specialPacks.RemoveIf([&](const auto& pack) { return greatOnes.Contains(pack); });
  storefront.specialPacks.Append(greatOnes);
  for (const auto& pack : storefront.specialPacks) {
    Ref<StorefrontPackVisualizer> cell = GetVisualizer(*pack->item);
    if (!cell) continue;
    cell->Visualize(GD::StoreShelves::SPECIAL_PACK, pack->item);
    cell->SetValidUntil(pack->validUntil);
    cell->GetTransform()->MoveToFirst();
  }
  MoveBoughtPacksBack();
}

Ref<StorefrontPackVisualizer> ShopManager::FindPack(int storeId) const {
  auto* cell = SpawnedPacks.Find([&](const auto& each) { return each->Shows(storeId); });
  return cell ? *cell : nullptr;
}

Ref<StorefrontPackVisualizer> ShopManager::GetVisualizer(const SpecialStorefrontPack& pack) {
  Ref<StorefrontPackVisualizer> cell = FindPack(pack.storeId);
  // Only a cell that was really created is added, as the loops over SpawnedPacks use their cells
  // without a null test.
  if (!cell && (cell = CreateVisualizer(pack.layoutId, scollRect->content.Get()))) SpawnedPacks.Add(cell);
  return cell;
}

Ref<StorefrontPackVisualizer> ShopManager::CreateVisualizer(const Text& layoutId, Transform* parent) {
  auto* prefab = visualizerPrefabs.Find([&](const auto& each) { return each.layoutId == layoutId; });
  if (prefab) return Clone(prefab->Value(), parent);
  Log::Error("Unable to find special pack prefab with layout: " + layoutId);
  return {};
}

void ShopManager::OnStorePurchasesUpdated() {
  for (const Ref<StoreShelfHandler>& shelf : Shelves()) shelf->Refresh();
  for (const Ref<StorefrontPackVisualizer>& cell : SpawnedPacks)
    if (cell->GetObject()->IsActive()) cell->OnUpdated();  // it would bring back one that has run out
  MoveBoughtPacksBack();
  OnUpdated.RaiseGuarded();
}

// What he gets elsewhere the shop doesn't sell him again. The lists come one by one, and are looked at together.
void ShopManager::OnBelongingsUpdated() {
  // The first call plans one look for the next frame, and those that follow before it return here.
  // Three lists in one frame thus give one redraw and at most one fetch.
  if (std::exchange(m_HasNewBelongings, true)) return;
  auto look = [this] {
    // Lowered before the work, so that belongings which change from here on plan another look.
    m_HasNewBelongings = false;
    OnStorePurchasesUpdated();
    const Shared<ShopStorefront>& storefront = User().ShopStorefront.Value;
    if (storefront && storefront->specialPacks.Find([this](const auto& pack) {
          Ref<StorefrontPackVisualizer> cell = FindPack(pack->item->storeId);
          return cell && cell->IsUseless();
        }))
      FetchStorefront();  // with other packs
  };
  TaskMaster::AddFrameDelayed({this, look}, 1);
}

void ShopManager::ObsoleteCheck() {
  if (!TesselManager::HasInstanceCheck() || !User().ShopStorefront.Value) return;
  auto isOver = [](const auto& stock) {
    // With an end at 10000 ms, stock is not yet over at 10999, since 10000 is not less than 10000,
    // but it is at 11000, where the limit is 10001.
    return stock.second && stock.second->validUntil < TesselTime::ServerUtc() - kGrace;
  };
  // Just the five shelves are asked, not the special packs. One that is over is enough, because
  // the whole storefront is fetched at once.
  if (std::ranges::any_of(StockOf(*User().ShopStorefront.Value), isOver)) FetchStorefront();
}

void ShopManager::FetchStorefront() {
  if (!TesselManager::HasInstanceCheck()) return;
  tessel::CombinedDataParams wanted;
  wanted.shopStorefront = wanted.userData = true;  // with what he has bought of it
  User().FetchCombinedData(wanted);
}

// ---- Ways to it

void ShopManager::ShowPanel() {
  if (!MenuManager::HasInstanceCheck()) return;
  NavigationManager& navigation = MenuManager::Inst()->navigationManager;
  navigation.EndProcessingAt(*navigation.shopPanel);
}

void ShopManager::EndWaiting() {
  // If the processing has ended in the meantime, a late answer doesn't pull the player back to the
  // shop.
  if (MenuManager::HasInstanceCheck() && MenuManager::Inst()->navigationManager.IsProcessing()) ShowPanel();
}

void ShopManager::ShowPack(int storeId, ScrollRectTween& tween) {
  // The shop opens even if the pack has no cell; it just doesn't scroll then.
  uiElement->Show();
  Ref<StorefrontPackVisualizer> cell = FindPack(storeId);
  if (!cell) return;
  tween.scrollRect = scollRect;
  tween.targetType = ScrollRectTween::TargetType::Pivot;
  tween.targetPivot = cell->Get<UiRect>();
  tween.Tween(kScrollDelay);
}

// ---- Buying

void ShopManager::Purchase(const Text& shelf, int storeId, const List<Shared<TheoreticalItem>>& goods,
                           const Callback<tessel::ErrorResponse>& endWaiting, const tessel::HeldPrice& price) {
  tessel::PurchaseItemRequest request{.storeShelf = shelf, .storeId = storeId};
  const Shared<UserDataModel>& user = User().Data.Value;
  for (const Shared<TheoreticalItem>& item : goods) {
    // A copy, because expire may be changed below and the shop's own item must stay as it is.
    TheoreticalItem& wanted = *request.goods.Add(Shared<TheoreticalItem>::Make(*item));
    // It is one for the season that the player sees.
    if (user && wanted.id == GD::Boosters::PREMIUM_BATTLE_PASS)
      wanted.expire = user->playerInfo->battlePass->utcValidUntil;
  }
  // Holds endWaiting by value, since the answer may come after Purchase has returned. Every
  // refusal ends the waiting and fetches the storefront; a toast is added for Forbidden alone.
  auto onRefused = [endWaiting](const tessel::ErrorResponse& error) {
    endWaiting(error);
    FetchStorefront();
    // He has it from another device, or the shop sells something else now: that is news, and no trouble.
    if (error.code == int(tessel::ErrorCode::Forbidden)) TesselManager::Inst()->Error->Toast(error);
  };
  TesselManager::Inst()->Client->Inventory->PurchaseItem.Execute(request, &ProcessStorePurchaseResult, onRefused,
                                                                 price);
}

void ShopManager::ProcessStorePurchaseResult(const tessel::PurchaseItemResponse& result) {
  List<Shared<TheoreticalItem>> others;
  List<Text> chests;
  // Chests are opened singly, so a chest item with an amount of 3 adds its id three times, and one
  // with 0 adds nothing.
  for (const Shared<TheoreticalItem>& item : result.claimedItems)
    if (item->itemClass != GD::ItemClass::CHEST)
      others.Add(item);
    else
      for (int piece = 0; piece < item->amount; ++piece) chests.Add(item->id);

  // This is the way back after the rewards when there is no menu, and ShowPanel returns at once in
  // that case.
  Callback<> back = &ShowPanel;
  if (MenuManager::HasInstanceCheck()) {
    NavigationManager& navigation = MenuManager::Inst()->navigationManager;
    back = navigation.WayBack(navigation.shopPanel);
  }
  if (!others.IsEmpty()) RewardDescription::Create(others).SetSkipSummary(true).SetCallback(back).Reward();
  // Each chest gets a later start than the one before: three of them get 0, 1 and 2 s.
  for (int i = 0; i < chests.Count(); ++i)
    RewardTracker::OpenNewChest(chests[i], kBetweenChests * i, &ShowPanel, &EndWaiting);
  // With nothing to present, no callback would lead out of the processing screen, so it is ended
  // here.
  if (others.IsEmpty() && chests.IsEmpty()) EndWaiting();
  GameEvents::OnItemPurchased->RaiseGuarded(&result);
}

}  // namespace game
