#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
}

namespace game {

class DigitalButton;

// Fills an image while a button is held, as a punch is drawn back.
class DigitalButtonFillImageOnPressed : public Component {
  DESCRIBED(DigitalButtonFillImageOnPressed, Component)

 public:
  FIELD(button, Ref<DigitalButton>);
  FIELD(fillImage, Ref<Image>);
  FIELD(fillDelay, float) = 0.15f;  // seconds, as all of these
  FIELD(fillDuration, float) = 0.4f;
  FIELD(unFillDelay, float) = 0.05f;
  FIELD(unFillDuration, float) = 0.1f;

  void OnEachFrame() override;

 private:
  bool isPressed = false;
  double isPressedChangeTimestamp = 0;  // game time
};

}  // namespace game
