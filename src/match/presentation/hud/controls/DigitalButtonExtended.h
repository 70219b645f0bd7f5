#pragma once

#include "engine/motion/Tween.h"
#include "match/presentation/hud/controls/DigitalButton.h"

namespace game {

// It grows under the thumb.
class DigitalButtonExtended : public DigitalButton {
  DESCRIBED(DigitalButtonExtended, DigitalButton)

 public:
  FIELD(secondaryGraphic, Ref<Graphic>);
  FIELD(secondaryNormalColor, Color) = Color(1, 1, 1, 0.4f);
  FIELD(secondaryPressedColor, Color) = Color::White();
  FIELD(tweenDuration, float) = 0.1f;
  FIELD(tweenScale, float) = 0.15f;

  void Init();  // once; may come before its first frame
  bool Press() override;
  bool Release() override;

  void OnFirstFrame() override { Init(); }

 private:
  Tween pressTween, releaseTween;
};

}  // namespace game
