#pragma once

#include "engine/input/Input.h"
#include "match/presentation/hud/controls/DigitalButtonExtended.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class Image;
}

namespace game {

class SpriteContainer;
class Superpower;
class UIElement;
class UIMaterialSwapper;

// It shows whether the local hero's power can be used, and behaves as that power wants.
class DigitalSuperpowerButton : public DigitalButtonExtended {
  DESCRIBED(DigitalSuperpowerButton, DigitalButtonExtended)

 public:
  FIELD(onClickSound, SoundIdentityReference);
  FIELD(refusalSound, SoundIdentityReference);  // when a press has done nothing
  FIELD(grayMaterial, Ref<UIMaterialSwapper>);
  FIELD(readyUIElement, Ref<UIElement>);
  FIELD(energyFill, Ref<Image>);
  FIELD(icon, Ref<Image>);
  FIELD(pictures, Ref<SpriteContainer>);  // "power_" and its id
  FIELD(readyEnergyColor, Color) = Color::White();
  FIELD(notReadyEnergyColor, Color) = Color::White();

  void UpdateInitialState(Superpower* super);  // either may be none
  void UpdateState(Superpower* super);
  bool Release() override;  // not while it is locked
  void ForceRelease();
  void UpdateColors();
  void OnPressed();

  void OnCreate() override;
  void OnPointerDown(const PointerData* data) override;

 private:
  static constexpr double kNever = std::numeric_limits<double>::max();

  void OnKey(Key key, bool isDown);
  void AwaitAnswer(Superpower& super);
  void Refuse();

  double hideReadyUIElementTime = kNever;
  bool isReady = true;  // as last shown
  bool releaseLocked = false;
  bool isTouched = false;     // since the last update
  double answerDue = kNever;  // real time; by then a touch has cost energy, or has done nothing
  float mostEnergy = 0;       // since before the touch: hits may bring some meanwhile
  Tween shake;
};

}  // namespace game
