/*
 * Gives the steps of the onboarding chain what they share: the way back to the manager, a cleared
 * monolog box, a wait until the player is outside rooms, and the locking of menu elements. A
 * locking scenario switches the elements of its list off through the manager's FTUEDisableElements
 * and on again by the same list. An override of OnCreate has to call the one here, because locking
 * and monologs go through the manager that it looks up.
 */
#include "onboarding/steps/FTUEScenario.h"

#include "engine/canvas/UiRect.h"
#include "engine/graphics/Sprite.h"
#include "menu/heroes/showcase/ShowcaseRagdollCamera.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/rooms/RoomListUI.h"
#include "menu/social/rooms/RoomUI.h"
#include "menu/social/team/TeamMemberVisualizer.h"
#include "onboarding/steps/FTUEDisableElements.h"
#include "onboarding/steps/FTUEManager.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"
#include "onboarding/tutorial/monolog/TutorialMonologManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(FTUEScenario);
REGISTER(FTUELockingScenario);

void FTUEScenario::OnCreate() { manager = Get<FTUEManager>(); }

Text FTUEScenario::GetName() const { return Text(Info().name).Replace("FTUE", "").Replace("Scenario", ""); }

// The comparison is strict: with a bound of 15, a player with 15 trophies still gets the step and
// one with 16 skips it. Without skipCompleatedSteps the user is not even asked.
bool FTUEScenario::IsSkippedAbove(int trophies) const {
  return manager->skipCompleatedSteps && TesselManager::Inst()->User->TotalTrophies() > trophies;
}

// The reference is empty without a TutorialMonologManager, so a caller tests for that or for the
// result before it queues text.
Ref<TutorialMonolog> FTUEScenario::PrepareMonolog(const Text& boxId) const {
  if (!TutorialMonologManager::HasInstanceCheck()) return {};
  return &TutorialMonologManager::Get(boxId)->Stop().Clear().SetAvatar(manager->tutorialMonologAvatar);
}

void FTUEScenario::DespawnMonologs() {
  if (TutorialMonologManager::HasInstanceCheck()) TutorialMonologManager::Inst()->Despawn();
}

// Whoever is in a room stays with his friends. The spotlight waits until he comes home.
void FTUEScenario::ShowHome() {
  if (!MenuManager::Inst()->roomUI->uiElement->IsVisible()) MenuManager::Inst()->navigationManager.arenaElement->Show();
}

Routine FTUEScenario::SpeakOutsideRooms(Callback<> speak) {
  const MenuManager& menu = *MenuManager::Inst();
  for (int frame = 0; frame < 2; ++frame) co_await NextFrame();  // a menu that starts goes on to his room meanwhile
  co_await Until([&] { return !menu.roomUI->uiElement->IsVisible() && !menu.roomListUI->uiElement->IsVisible(); });
  // Asked again after the wait, because the goal may have been reached while he was in a room.
  // Then nothing is said.
  if (!IsFinished()) speak();
}

// ---- The lock-down

void FTUELockingScenario::HideUI() {
  if (!disableUIElements) return;
  CoverElements();
  if (!HidesTeam()) return;
  for (const auto& member : MenuManager::Inst()->teamMemberVisualizers) member->ragdoll->SetVisibility(false);
}

void FTUELockingScenario::CoverElements() {
  for (const Ref<UiRect>& element : disableUI) manager->disableElements->SetActivity(element, false);
  for (ShowcaseRagdollCamera& camera : *ShowcaseRagdollCamera::Spawned)
    for (const Ref<ShowcaseRagdollVisualizer>& stand : camera.ragdolls) stand->onTapAction.Clear();
}

// Runs whatever disableUIElements says, so elements locked by CoverElements alone are released
// too. The team's heroes are left to CheckVisability instead of being switched on outright.
void FTUELockingScenario::ShowUI() {
  for (const auto& member : MenuManager::Inst()->teamMemberVisualizers) member->CheckVisability();
  for (const Ref<UiRect>& element : disableUI) manager->disableElements->SetActivity(element, true);
}

}  // namespace game
