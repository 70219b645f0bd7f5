#pragma once

#include "foundation/core/ModuleBase.h"
#include "foundation/time/TaskContainer.h"
#include "menu/economy/shop/StorefrontPackVisualizer.h"

namespace engine {
class ScrollView;
}

namespace game {

class MenuManager;
class ScrollRectTween;
class StoreShelfHandler;
class UIElement;
namespace tessel {
struct ErrorResponse;
struct PurchaseItemResponse;
}  // namespace tessel

// The shop: the special packs, then five shelves.
class ShopManager : public MonoModuleBase<MenuManager>, public ITaskListener {
  DESCRIBED(ShopManager, Component)

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(scollRect, Ref<ScrollView>);
  FIELD(dailyItemsShelf, Ref<StoreShelfHandler>);
  FIELD(boosterShelf, Ref<StoreShelfHandler>);
  FIELD(chestsShelf, Ref<StoreShelfHandler>);
  FIELD(gemsShelf, Ref<StoreShelfHandler>);
  FIELD(coinsShelf, Ref<StoreShelfHandler>);
  FIELD(dailyRectTween, Ref<ScrollRectTween>);
  FIELD(chestRectTween, Ref<ScrollRectTween>);
  // To the shelves where a player is sent who can't pay.
  FIELD(gemsRectTween, Ref<ScrollRectTween>);
  FIELD(coinsRectTween, Ref<ScrollRectTween>);
  FIELD(visualizerPrefabs, List<StorefrontPackVisualizerResource>);

  List<Ref<StorefrontPackVisualizer>> SpawnedPacks;  // those that are no longer on offer are inactive
  Event<> OnUpdated;

  // Buys these goods, or nothing if they are others by now. None of these functions needs a menu.
  static void Purchase(const Text& shelf, int storeId, const List<Shared<TheoreticalItem>>& goods,
                       const Callback<tessel::ErrorResponse>& endWaiting, const tessel::HeldPrice& price);
  // For any purchase: presents what was bought, opens its chests and ends in the shop.
  static void ProcessStorePurchaseResult(const tessel::PurchaseItemResponse& result);
  static void EndWaiting();  // from "processing" back to the shop
  static void ShowPanel();
  static void FetchStorefront();

  Ref<StorefrontPackVisualizer> GetVisualizer(const SpecialStorefrontPack& pack);
  Ref<StorefrontPackVisualizer> CreateVisualizer(const Text& layoutId,
                                                 Transform* parent);  // none for an unknown layout
  void ShowPack(int storeId, ScrollRectTween& tween);                 // opens the shop and scrolls there

  void ObsoleteCheck();
  void TaskInvoke() override { ObsoleteCheck(); }
  void Destroy() override;

 protected:
  void OnInitialize() override;

 private:
  std::array<Ref<StoreShelfHandler>, 5> Shelves() const;
  Ref<StorefrontPackVisualizer> FindPack(int storeId) const;
  void OnStorefrontUpdated(const Shared<ShopStorefront>& storefront);
  void MoveBoughtPacksBack();
  void CheckSoon(StoreShelfHandler& shelf);
  void ShowPacks(ShopStorefront& storefront);
  void OnStorePurchasesUpdated();
  void OnBelongingsUpdated();

  double m_CheckedEnd = 0;
  bool m_HasNewBelongings = false;
};

}  // namespace game
