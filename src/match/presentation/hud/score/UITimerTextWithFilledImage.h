#pragma once

#include "ui/numbers/UITimerText.h"

namespace engine {
class Image;
}

namespace game {

class UITimerTextWithFilledImage : public UITimerText {
  DESCRIBED(UITimerTextWithFilledImage, UITimerText)

 public:
  FIELD(filledImage, Ref<Image>);  // full when the time is over

 protected:
  void Tick() override;
};

}  // namespace game
