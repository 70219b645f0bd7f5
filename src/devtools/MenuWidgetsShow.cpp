/*
 * Shows the menu's widgets with sample data in a scene of their own. The first frame starts Fill,
 * which waits for the session and then fills items, offers, advertisement buttons, timer, lists
 * and packs in turn. The session has to come first, because the packs are read from the user's
 * storefront and a watched advertisement pays into the inventory.
 */
#include "engine/world/Scenes.h"
#include "menu/economy/shop/StoreShelfHandler.h"
#include "menu/shared/dropdown/DropdownIntegerUI.h"
#include "menu/shared/dropdown/DropdownSceneUI.h"
#include "menu/shared/items/TheoreticalItemVisualizer.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "menu/shared/scroll/UIScrollRectPullToRefresh.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UICanvas.h"

namespace game {

// Fills the scene MenuWidgets as the menu's screens would. What it sells changes nothing at the backend.
class MenuWidgetsShow : public Component {
  DESCRIBED(MenuWidgetsShow, Component)

 public:
  struct Offer {
    DESCRIBED(Offer)
    FIELD(button, Ref<UIPurchaseButton>);
    FIELD(currency, Currency) = Currency::CO;
    FIELD(price, float) = 0;
  };
  FIELD(cell, Ref<UniversalTheoreticalItemVisualizer>);
  FIELD(items, Map<Text, int>);
  FIELD(chest, Ref<UniversalTheoreticalItemVisualizer>);
  // The key is the item's id, and ShowItems looks up its amount in items.
  FIELD(previews, Map<Text, Ref<TheoreticalItemVisualizer>>);  // by what they show
  FIELD(offers, List<Offer>);
  FIELD(timer, Ref<TimeVisualizer>);
  FIELD(modes, Ref<DropdownEventUI>);
  FIELD(arenas, Ref<DropdownSceneUI>);
  FIELD(numbers, List<Ref<DropdownIntegerUI>>);
  FIELD(texts, Ref<DropdownStringUI>);
  FIELD(list, Ref<UIScrollRectPullToRefresh>);
  FIELD(shelf, Ref<StoreSpecialShelfHandler>);

  void OnFirstFrame() override { Start(Fill()); }

 private:
  static Shared<TheoreticalItem> Some(const Text& id, int amount) { return Shared<TheoreticalItem>::Make(id, amount); }
  // What an advertisement button calls: it spends the price it is handed and then adds 10 GE to
  // the local inventory.
  static void Reward(const tessel::HeldPrice& price) {
    TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
    inventory.Spend(price);
    inventory.ModifyCurrencyLocally(Currency::GE, 10);
  }

  Routine Fill() {
    // The check for an instance comes first, as && stops there and Inst() isn't asked before there
    // is one.
    co_await Until([] { return TesselManager::HasInstanceCheck() && TesselManager::Inst()->IsReady.Value; });
    MenuManager::IsReady->UpdateValue(true);  // for the advertisements
    UICanvas::ShowElement("Items");
    ShowItems();
    // The callback is empty on purpose: the buttons show currency and price, and a press buys
    // nothing.
    for (const Offer& offer : offers)
      offer.button->SetCurrency(offer.currency).SetPrice(offer.price).SetCallback([](const tessel::HeldPrice&) {});
    for (const auto& button : GetAllInChildren<UIWatchAdButton>()) button->SetCallback(&Reward);
    // 5 * 3600 is 18000, five hours in seconds.
    timer->SetTimer(5 * 3600).StartTask();
    FillLists();
    ShowPacks();
  }

  void ShowItems() {
    UniversalTheoreticalItemVisualizerPool pool(cell);
    for (const auto& [id, amount] : items) pool.Pop()->SetTarget(Some(id, amount));
    chest->SetTarget(Some(GD::Chests::GOLDEN, 1));
    for (const auto& [id, preview] : previews) {
      // A preview whose id isn't among the items shows an amount of 1.
      Shared<TheoreticalItem> item = Some(id, items.Get(id, 1));
      // Only emotes get an end, 30 hours from now in milliseconds, and they get it before the
      // preview is drawn.
      if (item->itemClass == GD::ItemClass::EMOTE) item->expire = TesselTime::ServerUtc() + 30 * 3'600'000;
      preview->Visualize(item);
    }
  }

  void ShowPacks() {
    // Stays empty when there is no storefront. The shelf is updated all the same, with no packs.
    List<Shared<SpecialStorefrontPack>> packs;
    if (const Shared<ShopStorefront>& storefront = TesselManager::Inst()->User->ShopStorefront.Value)
      for (const auto& pack : storefront->specialPacks) packs.Add(pack->item);
    shelf->UpdateShelf(GD::StoreShelves::SPECIAL_PACK, packs, 0);
  }

  void FillLists() {
    modes->SetOptions(GD::Modes::IDs);
    // Here and below the options are set before one of them is selected.
    modes->Select("brawl");
    arenas->SetOptions({"Rooftop", "PracticeRoom"});
    arenas->Select("Rooftop");
    for (const Ref<DropdownIntegerUI>& dropdown : numbers) {
      dropdown->SetOptions({0, 1});
      dropdown->Select(1);
    }
    texts->SetOptions({"Kim", "Robin"});
    texts->Select("Kim");
    // Each pull starts a new Fetch, which has to end the refreshing itself.
    list->onPullToRefresh.Add(this, [this] { Start(Fetch()); });
  }

  Routine Fetch() {
    // Nothing is fetched: the wait only lets the refreshing be seen for a second and a half.
    co_await Seconds(1.5);
    list->EndRefreshing();
  }
};
REGISTER(MenuWidgetsShow);
// The nested type is registered by itself, as the offers field holds a list of it.
REGISTER(MenuWidgetsShow::Offer);

}  // namespace game
