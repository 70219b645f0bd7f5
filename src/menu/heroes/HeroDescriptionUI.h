/*
 * Declares the window in which a hero is looked at and bought. The state it keeps itself is the
 * shown id; the hero's data are looked up in the inventory whenever they are needed, so Show must
 * come first, with an id the inventory knows. The upgrade button's callback hands over the price
 * to pay, and EndWaiting is public because the callbacks that reopen the window must release the
 * button, too.
 */
#pragma once

#include "backend/client/modules/Price.h"
#include "foundation/core/ModuleBase.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class HeroVisualizerUpgradeExtended;
class InventoryHero;
class LocalizedText;
class MenuManager;
class ShowcaseRagdollVisualizer;
class UIButton;
class UIElement;
class UIPurchaseButton;
namespace tessel {
struct ErrorResponse;
}

// One hero: here he is tried, unlocked, upgraded and chosen.
class HeroDescriptionUI : public MonoModuleBase<MenuManager> {
  DESCRIBED(HeroDescriptionUI, Component)

 public:
  static inline const LocalizedKey unlockKey = "Unlock", selectKey = "Select", selectedKey = "Selected",
                                   locked = "Locked";

  FIELD(uiElement, Ref<UIElement>);
  FIELD(visualizer, Ref<HeroVisualizerUpgradeExtended>);
  FIELD(upgradeButton, Ref<UIPurchaseButton>);  // unlocks, too
  FIELD(upgradeButtonLabel, Ref<LocalizedText>);
  FIELD(nextButton, Ref<UIButton>);
  FIELD(prevButton, Ref<UIButton>);
  FIELD(selectButton, Ref<UIButton>);
  FIELD(tryButton, Ref<UIButton>);
  FIELD(selectButtonLabel, Ref<LocalizedText>);
  FIELD(ragdoll, Ref<ShowcaseRagdollVisualizer>);
  Event<> OnUpdated;  // it shows a hero who has a next level

  const Text& HeroId() const { return m_HeroId; }
  void Show(const Text& heroId);

  void OnUpgradeClicked(const tessel::HeldPrice& price);
  void OnSelectClicked();
  void OnTryClicked();
  void OnNextClicked();
  void OnPrevClicked();
  void EndWaiting();  // for the answer to a purchase

 protected:
  void OnInitialize() override;

 private:
  void OnShow();
  void OnHide();
  void Redraw();
  void OfferUpgrade(const InventoryHero& hero);
  void OfferUnlock(const InventoryHero& hero);
  Callback<tessel::ErrorResponse> BeginWaiting();
  void Unlock(const InventoryHero& hero, const tessel::HeldPrice& price);
  void Upgrade(const InventoryHero& hero, const tessel::HeldPrice& price);
  int IndexInCollection() const;  // -1 when he has no cell
  void ShowCell(int index);

  // Not set before the first Show, and kept when the window hides, so that it can open again with
  // the same hero.
  Text m_HeroId;
};

}  // namespace game
