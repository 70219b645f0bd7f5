/*
 * Leads the player to a hero he can upgrade, and is finished once some hero's level is above 0.
 * OnBegin picks the hero, points the spotlight scenario at his cell and switches the purchase
 * confirmation off. After a monolog outside rooms the walk starts, and its end makes the manager
 * check. OnFinish switches the confirmation on again and unlocks the menu by the tutorial
 * scenario's list.
 */
#include "onboarding/steps/scenarios/FTUEUpgradeFirstCharacter.h"

#include "menu/heroes/HeroDescriptionUI.h"
#include "menu/heroes/HeroManager.h"
#include "menu/heroes/views/HeroVisualizerLvlSlider.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shell/MenuManager.h"
#include "onboarding/steps/FTUEManager.h"
#include "onboarding/steps/scenarios/FirstHeroScenarios.h"
#include "onboarding/steps/spotlight/UITutorialManager.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"
#include "online/Session.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(FTUEUpgradeFirstCharacter);

namespace {

using Session::Inventory;
void AskBeforeUpgrades(bool asks) { MenuManager::Inst()->heroDescription->upgradeButton->useConfirmPopUp = asks; }

}  // namespace

void FTUEUpgradeFirstCharacter::OnCreate() {
  // The base looks up the manager, which the handlers added below need.
  FTUEScenario::OnCreate();
  scenario->onStart.Add(this, &FTUEUpgradeFirstCharacter::OnUITutorialStarted);
  scenario->onFinish.Add(this, &FTUEUpgradeFirstCharacter::OnUITutorialFinished);
}

bool FTUEUpgradeFirstCharacter::IsFinished() const {
  return Inventory().Heroes.Value.Find([](const Shared<InventoryHero>& hero) { return hero->lvl > 0; });
}

void FTUEUpgradeFirstCharacter::OnBegin() {
  auto hero = Inventory().Heroes.Value.Find([](const auto& one) { return Inventory().CanUpgrade(one); });
  // Leaves before the confirmation is switched off, so a menu in which nothing can be upgraded
  // keeps asking before purchases.
  if (!hero) return Log::Error("FTUE Error: Unable to find a hero to upgrade");
  const HeroVisualizerListElement& cell = *MenuManager::Inst()->heroManager->Find((*hero)->id);
  scenario->PointAtCell(cell.Get<UiRect>(), cell.GetInChildren<Clickable>());
  scenario->PointAtPartsOfCell(cell.lvlSlider->Get<UiRect>(), cell.enableOnUpgrade.First());
  AskBeforeUpgrades(false);
  Start(SpeakOutsideRooms({this, &FTUEUpgradeFirstCharacter::Announce}));
  OnUpdate();
}

void FTUEUpgradeFirstCharacter::Announce() {
  Ref<TutorialMonolog> box = PrepareMonolog(TutorialMonolog::TOP_RIGHT_CORNER_ID);
  // The walk starts from the box's callback, so without a box neither the text nor the walk comes.
  if (!box) return;
  box->AddCallback({this, [this] { UITutorialManager::Inst()->Replace(scenario); }}).AddCallback(&DespawnMonologs);
  for (const LocalizedKey& key : beforeUpgradeMonolog) box->QueueText(key.Value());
  box->Play();
}

// The end of the walk does not finish the step by itself, since IsFinished goes by the heroes'
// levels.
void FTUEUpgradeFirstCharacter::OnUITutorialFinished() { manager->Check(); }

void FTUEUpgradeFirstCharacter::OnFinish() {
  AskBeforeUpgrades(true);
  manager->tutorialScenario->ShowUI();
}

}  // namespace game
