/*
 * Sees that the inventory holds an unlocked hero. Once the menu is ready, Provide opens the
 * picking scene or takes the first hero on offer, and Claim sends that choice to the backend. The
 * answer updates the inventory, which HasHero reads, so the inventory itself ends the loop, and a
 * claim that brought nothing leads to another round.
 */
#include "menu/heroes/pick/FirstHeroChoice.h"

#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Economy.h"
#include "engine/world/WorldSettings.h"
#include "menu/heroes/pick/PickHeroScene.h"
#include "menu/shared/purchase/Purchases.h"
#include "menu/shell/MenuManager.h"
#include "menu/shell/NextMatch.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(FirstHeroChoice);

namespace {

constexpr double kLongestWait = 15;  // s, for the backend's answer
constexpr double kPause = 2;         // s, before it tries again by itself

}  // namespace

bool FirstHeroChoice::HasHero() {
  return std::ranges::any_of(TesselManager::Inst()->Inventory->Heroes, &InventoryHero::IsUnlocked);
}

void FirstHeroChoice::OnFirstFrame() {
  MenuManager::IsReady->AddListener({this,
                                     [this](bool isReady) {
                                       if (isReady) Start(Provide());
                                     }},
                                    true);
}

Routine FirstHeroChoice::Provide() {
  bool asks = !NextMatch::IsOrdered() && !WorldSettings::Current->HasArgument("-anyhero");
  while (!HasHero()) {
    List<Text> offered = Title::Settings->Progress.Value->chooseInitialHero;
    co_await (asks ? Ask(offered) : Claim(offered.First()));
    // A claim can fail at once, and without this pause it would be repeated without a break. The
    // asking path waits for a new pick anyway.
    if (!asks && !HasHero()) co_await Seconds(kPause);
  }
}

Routine FirstHeroChoice::Ask(List<Text> offered) {
  // The pick of an earlier round would end the wait below at once.
  m_Picked = "";
  PickHeroScene::Create(offered, {this, [this](const Text& heroId) { m_Picked = heroId; }});
  co_await Until([this] { return !m_Picked.IsEmpty(); });
  UILoadingWindow::Inst()->Show();
  co_await Claim(m_Picked);
  UILoadingWindow::Inst()->Hide();
}

Routine FirstHeroChoice::Claim(Text heroId) {
  TesselManager& session = *TesselManager::Inst();
  // Raised before the request goes out, so that an error reported straight away can still lower
  // it.
  m_IsWaiting = true;
  session.Client->Inventory->ChooseInitialHero.Execute(
      {.heroId = heroId},
      {&session,
       [&session](const tessel::ChooseInitialHeroResponse& response) {
         session.Inventory->Update(*response.inventory);
       }},
      Purchases::RefetchOnError({this, [this] { m_IsWaiting = false; }}));
  double end = Clock::Now() + kLongestWait;
  // Ends on a hero, an error or 15 s without either. The caller isn't told which and looks at
  // HasHero again.
  co_await Until([=, this] { return HasHero() || !m_IsWaiting || Clock::Now() >= end; });
}

}  // namespace game
