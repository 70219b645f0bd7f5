#pragma once

#include "match/presentation/hud/UIModule.h"
#include "online/records/MatchTypes.h"

namespace engine {
class Joystick;
}

namespace game {

class DigitalButton;
class DigitalButtonFillImageOnPressed;
class DigitalSuperpowerButton;
class GameUI;
class PlayerData;
class Superpower;
class UIElement;

// Fits the touch controls to the local hero: its power, its punch, the ball at its feet.
class UIInputController : public UIModule<GameUI> {
  DESCRIBED(UIInputController, UIModule<GameUI>)
  ORDER(1)  // after the player's input is read: only who still lifts can throw

 public:
  FIELD(uiElement, Ref<UIElement>);
  FIELD(lift, Ref<DigitalButton>);
  FIELD(jump, Ref<DigitalButton>);
  FIELD(hit, Ref<DigitalButton>);
  FIELD(aimJoystick, Ref<Joystick>);
  FIELD(superButton, Ref<DigitalSuperpowerButton>);
  FIELD(hitPower, Ref<DigitalButtonFillImageOnPressed>);
  Ref<game::Superpower> Superpower;  // the local hero's

  void RefreshUI();
  void ReleaseLift();  // by thumb or key

  void OnEachFrame() override;

 protected:
  void OnInitialize() override;

 private:
  void OnGameplayModeChanged(GameplayMode) { RefreshUI(); }
  void OnSuperpowerInitialized(game::Superpower* sup);
  void OnBallOwnerChanged(Ref<PlayerData> old, Ref<PlayerData> player);
  void AskForBallOwner();
};

}  // namespace game
