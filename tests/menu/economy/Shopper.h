/*
 * Plays the buying side of the menu as taps on the screen: it buys in the shop, watches
 * advertisements and taps through the presentations that follow. A purchase scrolls its cell into
 * reach, taps the button and confirms; Collect then taps until no presentation is left, and
 * ExpectTrueBalances compares the client with the backend. It has no fields of its own but asks
 * the live managers anew, so its methods must be called in the order of play.
 */
#pragma once

#include "../heroes/Collector.h"
#include "engine/canvas/ScrollView.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/economy/shop/ShopManager.h"
#include "telemetry/ads/AdManager.h"
#include "ui/windows/UIPopup.h"

namespace game {

// A player who buys things and taps his way through what he gets.
struct Shopper : Collector {
  ShopManager& Shop() { return *MenuManager::Inst()->shopManager; }
  bool IsPresenting() { return bool(MenuManager::Inst()->rewardManager->Current); }

  void Touch(double pause = 0.2) {  // where no button is
    Input::Press(1, Vector2(100, 360));
    Frame();
    Input::Release(1);
    Run(pause);
  }
  void TakeHero() {
    Run(0.4);
    Tap("PresentBoxScene/Ok");
  }
  void TapUntil(const std::function<bool()>& test) {
    // The test is asked before each tap, so nothing is tapped if it holds already. Sixty taps are
    // the limit, which makes a stuck presentation fail instead of hanging.
    for (int taps = 0; taps < 60 && !test(); ++taps) Find("PresentBoxScene/Ok") ? TakeHero() : Touch();
    EXPECT_TRUE(test());
  }
  void OpenUpToBonus() {
    Await([&] { return bool(Find("MenuBoxScene/TapHint")); });
    TapUntil([&] { return bool(Find("ChestBonus/Skip")); });
    Run(0.5);  // until the price can be tapped
  }
  // Through the next presentation and those that wait behind it, without a bonus.
  void Collect() {
    Await([&] { return IsPresenting(); });
    if (IsPresenting() && MenuManager::Inst()->rewardManager->Current->chestId.IsEmpty()) {
      // The flag is shared and captured by copy, so it outlives this method however late the
      // answer comes.
      auto isHeard = std::make_shared<bool>();  // and so is the answer for a chest that was bought with it
      Session().User->FetchCombinedData(tessel::CombinedDataParams(),
                                        [=](const tessel::GetCombinedDataResponse&) { *isHeard = true; });
      Await([&] { return *isHeard; });
    }
    // The order matters: an open popup is answered first, then a hero's box, then a chest's bonus.
    // A blind touch is left for the reward screen; elsewhere time merely passes.
    for (int taps = 0; taps < 300 && IsPresenting(); ++taps) {
      if (UIPopup::Main()->IsOpen())
        TapText("Ok");
      else if (Find("PresentBoxScene/Ok"))
        TakeHero();
      else if (Find("ChestBonus/Skip"))
        Tap("ChestBonus/Skip");
      else
        CurrentScreen() == "Reward" ? Touch(0.1) : Run(0.1);
    }
    EXPECT_FALSE(IsPresenting());
  }

  static bool IsInView(const UiRect& rect) {
    // Only left and right are compared, so a cell above or below the screen still counts as in
    // view.
    auto corners = rect.WorldCorners();
    return corners[0].x >= 0 && corners[2].x <= Screen::Size().x;
  }
  void ScrollTo(const std::string& cell) {
    Ref<UiRect> rect = Find(cell);
    ASSERT_TRUE(rect) << cell;
    ScrollView& view = *Shop().scollRect;
    // A cell 300 to the right of the view's origin moves the content 300 to the left. The clamp
    // then keeps the first and last cells from pulling the content past its ends.
    float way = view.GetRect()->ToLocal(rect->Position()).x;
    view.content->SetAnchoredPosition(view.content->AnchoredPosition() - Vector2(way, 0));
    view.SetNormalizedPosition({std::clamp(view.NormalizedPosition().x, 0.f, 1.f), 1});
    Frame();
  }
  void Buy(const std::string& cell) {
    ScrollTo(cell);
    Tap(cell + "/Buy");
    TapText("Buy");
  }
  void Watch(const std::string& button) {
    Await([] { return AdManager::Inst()->Service->Rewarded().IsAvailable.Value(); });
    Tap(button);
  }

  // Of all that the catalogue knows, he has as much here as at the backend.
  void ExpectTrueBalances() {
    // The list starts with the ids to compare and loses those whose amounts agree. Heroes are
    // added afterwards, since for them only owned or not owned counts. What is left differs, and
    // is reported by id.
    auto differences = [&] {
      List<Text> ids = {"CO", "GE", "b_key_doubler"};
      auto add = [&](const auto& items) {
        for (const auto& item : items) ids.Add(item->id);
      };
      add(Inventory().Cards), add(Inventory().Chests), add(Inventory().Skins), add(Inventory().Emotes);
      ids.RemoveIf([&](const Text& id) {
        return Inventory().GetItemAmount(id, "") == tessel::Belongings::Count(AtBackend(), id);
      });
      for (const Shared<InventoryHero>& hero : Inventory().Heroes)
        if (hero->IsUnlocked() != (tessel::Belongings::Count(AtBackend(), hero->id) > 0)) ids.Add(hero->id);
      return ids;
    };
    Await([&] { return differences().IsEmpty(); });
    for (const Text& id : differences()) ADD_FAILURE() << id.Str();
  }
};

}  // namespace game
