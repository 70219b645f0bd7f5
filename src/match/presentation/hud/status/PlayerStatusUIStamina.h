#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/sound/SoundClipAction.h"

namespace engine {
class Image;
class UiRect;
}  // namespace engine

namespace game {

class Hero;
class NetworkCharacter;

// The stamina of the local player's hero. It ends itself on others, and on heroes whose actions cost none.
class PlayerStatusUIStamina : public Component {
  DESCRIBED(PlayerStatusUIStamina, Component)

 public:
  bool CanPlayWhooshSFX() const;                // there is enough for an action, or one has just used it up
  static bool CanPlayWhoosh(const Hero& hero);  // also without such a bar

  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  Routine SetUp();
  void ShowBar();
  void OnStaminaChanged(NetworkCharacter* character, uint8_t stamina, int delta);

  FIELD(staminaSlider, Ref<UiRect>);
  FIELD(staminaFill, Ref<Image>);
  FIELD(onEmptyStaminaSFX, SoundClipAction);

  Tween staminaEmptyBlinkTween, staminaEmptyPunchTween;
  Ref<NetworkCharacter> character;
  float consumption = 0;
  double allowWhooshUntil = 0;  // game time
};

}  // namespace game
