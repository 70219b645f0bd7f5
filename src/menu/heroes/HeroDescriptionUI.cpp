/*
 * Fills the window of a single hero and carries out what its buttons ask for. Show draws
 * everything from the inventory by the id it keeps in m_HeroId, and either OfferUpgrade or
 * OfferUnlock sets up the one purchase button. A click sends a request and blocks the button; a
 * failure releases it at once, a success goes through Present, whose closing callback releases it
 * and shows the hero again. Changes of the inventory redraw the window while it is visible. Code
 * that may run after the menu has been left looks the menu up anew instead of keeping a pointer to
 * it.
 */
#include "menu/heroes/HeroDescriptionUI.h"

#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Economy.h"
#include "match/session/PracticeRoomManager.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/economy/rewards/RewardStages.h"
#include "menu/heroes/HeroManager.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/heroes/views/HeroVisualizerUpgradeExtended.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shell/MenuManager.h"
#include "models/ShopStorefront.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(HeroDescriptionUI);

namespace {

constexpr const char* kOutOfCards = "#OutOfCards";

using Session::Inventory;
bool IsSelected(const Text& heroId) { return heroId == LocalPlayerInfo::GetSelectedCharacter(""); }

// In whichever menu there is by then.
Callback<> Reopening(const Text& heroId) {
  // Only the id is copied, for the window that asks may be gone with its scene once the practice
  // ends.
  return [heroId] {
    if (!MenuManager::HasInstanceCheck()) return;
    MenuManager::Inst()->heroDescription->EndWaiting();
    MenuManager::Inst()->heroDescription->Show(heroId);
  };
}

List<Shared<TheoreticalItem>> Gain(const Text& heroId) {
  return {Shared<TheoreticalItem>::Make(heroId, GD::ItemClass::HERO, 1)};
}

// The hero shows his level when the presentation ends, and jumps for joy: if the player has waited for it, and doesn't
// look at another one.
void Present(const Text& heroId) {
  if (!MenuManager::HasInstanceCheck()) return;
  MenuManager& menu = *MenuManager::Inst();
  const Ref<UIElement>& screen = menu.heroDescription->uiElement;
  // Taken when the answer comes, before the presentation covers the window; afterwards it would no
  // longer tell whether the player had waited.
  const bool isThere = screen->IsVisible() || menu.rewardManager->Current;
  // shownId is the hero on view when the answer comes, not always the one bought: if the player
  // buys A and turns to B meanwhile, A is presented, then B's window returns without a jump.
  auto show = [=, back = menu.navigationManager.WayBack(screen), shownId = menu.heroDescription->HeroId()] {
    if (!MenuManager::HasInstanceCheck()) return;
    HeroDescriptionUI& description = *MenuManager::Inst()->heroDescription;
    description.EndWaiting();
    if (!isThere) return back();
    description.Show(shownId);
    if (shownId == heroId) description.ragdoll->Jump();
  };
  RewardDescription::Create(Gain(heroId)).SetSkipSummary(true).SetCallback(show).Reward();
}

}  // namespace

void HeroDescriptionUI::OnInitialize() {
  upgradeButton->intervalBetweenClicks = 1;
  upgradeButton->SetCallback({this, &HeroDescriptionUI::OnUpgradeClicked});
  selectButton->onClickKadraEvent.Add(this, &HeroDescriptionUI::OnSelectClicked);
  tryButton->onClickKadraEvent.Add(this, &HeroDescriptionUI::OnTryClicked);
  nextButton->onClickKadraEvent.Add(this, &HeroDescriptionUI::OnNextClicked);
  prevButton->onClickKadraEvent.Add(this, &HeroDescriptionUI::OnPrevClicked);
  uiElement->onShowKadraEvents.Add(this, &HeroDescriptionUI::OnShow);
  uiElement->onHideKadraEvents.Add(this, &HeroDescriptionUI::OnHide);
  Inventory().Heroes.OnUpdated.Add(this, &HeroDescriptionUI::Redraw);
  Inventory().Cards.OnUpdated.Add(this, &HeroDescriptionUI::Redraw);
}

// ---- What it shows

void HeroDescriptionUI::OnShow() {
  ragdoll->Create(m_HeroId);
  ragdoll->SetVisibility(true);
}

void HeroDescriptionUI::OnHide() {
  ragdoll->Destroy();
  ragdoll->SetVisibility(false);
}

void HeroDescriptionUI::Show(const Text& heroId) {
  if (heroId.IsEmpty()) return Log::Error("heroId is null");
  Shared<InventoryHero> hero = Inventory().Heroes.Find(heroId);
  visualizer->Visualize(hero);
  // Set before the last line, since OnShow builds the ragdoll from this id.
  m_HeroId = heroId;
  visualizer->trophyText->GetObject()->SetActive(hero->IsUnlocked());
  selectButton->SetInteractable(hero->IsUnlocked() && !IsSelected(heroId));
  selectButtonLabel->SetKey(!hero->IsUnlocked() ? locked : IsSelected(heroId) ? selectedKey : selectKey);
  hero->IsUnlocked() ? OfferUpgrade(*hero) : OfferUnlock(*hero);
  if (Inventory().CanUpgrade(hero)) Manager()->rewardManager->item->Prepare(Gain(heroId));
  // A visible window needs only a new ragdoll; a hidden one gets it from OnShow when its show
  // event comes.
  uiElement->IsVisible() ? OnShow() : uiElement->Show();
}

// What a lost answer has bought comes with the inventory, while he looks.
void HeroDescriptionUI::Redraw() {
  // Show needs a hero whom the inventory knows; before the first Show there is no id, and nothing
  // to redraw.
  if (uiElement->IsVisible() && Inventory().Heroes.Find(m_HeroId)) Show(m_HeroId);
}

void HeroDescriptionUI::OfferUpgrade(const InventoryHero& hero) {
  upgradeButton->GetObject()->SetActive(hero.IsUpgradeable());
  if (!hero.IsUpgradeable()) return;
  upgradeButtonLabel->SetTextValue(HeroVisualizerExtended::UpgradeCaption(hero));
  upgradeButton->confirmQuestion = "#confirm_upgrade";
  upgradeButton->SetCurrency(Currency::CO).SetPrice(float(hero.GetRequiredCoinsForUpgrade()));
  upgradeButton->SetClickable(HeroVisualizerExtended::HasCardsForUpgrade(hero), kOutOfCards);
  OnUpdated.RaiseGuarded();
}

void HeroDescriptionUI::OfferUnlock(const InventoryHero& hero) {
  float price = 0;
  // GetPrice fills in the price and returns whether the hero is for sale; if he isn't, the button
  // is hidden and the zero is never shown.
  bool isSold = Title::PriceBook->Value->GetPrice(hero.id, StoreCurrency::GE, price, 0);
  upgradeButton->GetObject()->SetActive(isSold);
  if (!isSold) return;
  upgradeButtonLabel->SetKey(unlockKey);
  upgradeButton->confirmQuestion = "#confirm_hero";
  upgradeButton->SetCurrency(Currency::GE).SetPrice(price);
}

// ---- Buying

void HeroDescriptionUI::OnUpgradeClicked(const tessel::HeldPrice& price) {
  Shared<InventoryHero> hero = Inventory().Heroes.Find(m_HeroId);
  if (!hero->IsUnlocked()) return Unlock(*hero, price);
  if (HeroVisualizerExtended::HasCardsForUpgrade(*hero)) return Upgrade(*hero, price);
  UIPopup::Notification()->Clear().SetTitle(kOutOfCards).SetCloseTimer(5).Open();
}

// Until the hero has his level, a second tap would pay the old price again. The result is the request's way back.
Callback<tessel::ErrorResponse> HeroDescriptionUI::BeginWaiting() {
  upgradeButton->SetInteractable(false);
  // Only a failure ends the waiting here. After a success the button stays blocked until the
  // callback in Present calls EndWaiting.
  return {this, [this](const tessel::ErrorResponse&) { EndWaiting(); }};
}

void HeroDescriptionUI::EndWaiting() { upgradeButton->SetInteractable(true); }

void HeroDescriptionUI::Unlock(const InventoryHero& hero, const tessel::HeldPrice& price) {
  TesselManager& session = *TesselManager::Inst();
  auto onUnlocked = [id = hero.id](const tessel::UnlockHeroResponse&) {
    Present(id);
    if (!MenuManager::HasInstanceCheck()) GameEvents::OnHeroUnlocked->RaiseGuarded(id);  // else the presentation has
  };
  // Success is bound to the session and not to this window, because the answer may come after the
  // menu is left. BeginWaiting runs while the arguments are made, so the button is blocked before
  // the request goes out.
  session.Client->Inventory->UnlockHero.Execute({.heroId = hero.id}, {&session, onUnlocked}, BeginWaiting(), price);
}

void HeroDescriptionUI::Upgrade(const InventoryHero& hero, const tessel::HeldPrice& price) {
  TesselManager& session = *TesselManager::Inst();
  // The new level is worked out at sending, since the inventory may hold it already when the
  // answer comes: from level 4 the request says 4 and the event says 5.
  auto onUpgraded = [id = hero.id, level = hero.lvl + 1](const tessel::UpgradeHeroResponse&) {
    Present(id);
    GameEvents::OnHeroUpgraded->RaiseGuarded(id, level);
  };
  session.Client->Inventory->UpgradeHero.Execute({.heroId = hero.id, .level = hero.lvl}, {&session, onUpgraded},
                                                 BeginWaiting(), price);
}

// ---- The other buttons

void HeroDescriptionUI::OnSelectClicked() {
  Shared<InventoryHero> hero = Inventory().Heroes.Find(m_HeroId);
  if (!hero->IsUnlocked()) return UIPopup::Notification()->Clear().SetTitle(locked).Open();
  if (IsSelected(m_HeroId)) return;
  LocalPlayerInfo::SetSelectedCharacter(hero);
  Show(hero->id);
  Manager()->navigationManager.arenaElement->Show();
  if (const auto& atHome = Manager()->heroManager->mainRagdoll) atHome->Jump();
}

void HeroDescriptionUI::OnTryClicked() {
  *PracticeRoomManager::SelectedHero = m_HeroId;
  PracticeRoomManager::LoadScene(Reopening(m_HeroId));
}

int HeroDescriptionUI::IndexInCollection() const {
  const HeroManager& collection = *Manager()->heroManager;
  return collection.List.IndexOf(collection.Find(m_HeroId));
}

void HeroDescriptionUI::ShowCell(int index) {
  const auto& cells = Manager()->heroManager->List;
  // Takes an index from -1 to the count and wraps it: of 5 cells, -1 gives (-1 + 5) % 5 = 4, and 5
  // gives 0.
  if (!cells.IsEmpty()) Show(cells[(index + cells.Count()) % cells.Count()]->ItemId());
}

// A hero without a cell has index -1, so this goes to the first cell.
void HeroDescriptionUI::OnNextClicked() { ShowCell(IndexInCollection() + 1); }

void HeroDescriptionUI::OnPrevClicked() {
  // Without a cell the index would be -2, and wrapping would land on the last but one; so nothing
  // happens instead.
  if (int index = IndexInCollection(); index >= 0) ShowCell(index - 1);
}

}  // namespace game
