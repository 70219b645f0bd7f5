/*
 * Keeps the touch controls in step with the local hero. Superpower::OnInitialized stores his
 * power, and RefreshUI then sets up the power button, the power punch and the ball controls;
 * showing the element or changing the mode runs it again. Between these, OnEachFrame feeds the
 * power button its current state. Powers of other players' heroes are dropped, so Superpower stays
 * unset here until the local one arrives.
 */
#include "match/presentation/hud/controls/UIInputController.h"

#include "engine/input/Joystick.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/power/Superpower.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/controls/DigitalButtonFillImageOnPressed.h"
#include "match/presentation/hud/controls/DigitalSuperpowerButton.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "models/GD.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(UIInputController);

void UIInputController::OnInitialize() {
  uiElement->onShowKadraEvents.Add(this, &UIInputController::RefreshUI);
  Superpower::OnInitialized->Add(this, &UIInputController::OnSuperpowerInitialized);
  ModeEventsBase::OnGameplayModeChanged->Add(this, &UIInputController::OnGameplayModeChanged);
  FootballModeEvents::OnBallOwnerChanged->Add(this, &UIInputController::OnBallOwnerChanged);
  // The ball may have found its owner before these subscriptions, so he is asked for once now.
  AskForBallOwner();
}

void UIInputController::OnEachFrame() {
  if (VirtualInput::WentDown("hit")) ReleaseLift();  // who hits drops what he holds
  // Runs on each third frame, also while Superpower is still null, which the button has to bear.
  if (Clock::Frames() % 3 == 0 && superButton->VirtualButton) superButton->UpdateState(Superpower.Get());
}

void UIInputController::ReleaseLift() {
  lift->Release();
  VirtualInput::Release("lift");
}

void UIInputController::RefreshUI() {
  superButton->UpdateInitialState(Superpower.Get());
  bool hasPowerPunch = false;
  for (PlayerData& record : *PlayerData::Created)
    if (record.IsControlledLocally()) {
      hasPowerPunch = record.ragdollActions.Contains(GD::RagdollActions::ACTION_POWER_PUNCH);
      break;
    }
  hitPower->GetObject()->SetActive(hasPowerPunch);
  AskForBallOwner();
}

// Whoever comes back to the match has the ball before he is known as himself.
void UIInputController::AskForBallOwner() {
  if (Ref<FootballModeManager> football = FootballModeManager::Instance())
    OnBallOwnerChanged(nullptr, PlayerData::FindByController(football->BallOwnerControllerId()));
}

void UIInputController::OnSuperpowerInitialized(game::Superpower* sup) {
  Ref<Hero> hero = sup->Hero();
  if (!hero || !hero->Character()->IsControlledLocally()) return;
  Superpower = sup;
  RefreshUI();
}

void UIInputController::OnBallOwnerChanged(Ref<PlayerData>, Ref<PlayerData> player) {
  // With no owner, or with another player as owner, the aim stick goes and jump, hit and lift come
  // back; this method never leaves both sets shown.
  bool isOwner = player && player->IsControlledLocally();
  aimJoystick->GetObject()->SetActive(isOwner);
  for (const Ref<DigitalButton>& button : {jump, hit, lift}) button->GetObject()->SetActive(!isOwner);
}

}  // namespace game
