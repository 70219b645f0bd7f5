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

 private:
  static constexpr double kNever = std::numeric_limits<double>::max();

  void OnKey(Key key, bool isDown);

  double hideReadyUIElementTime = kNever;
  bool isReady = true;  // as last shown
  bool releaseLocked = false;
};

}  // namespace game
