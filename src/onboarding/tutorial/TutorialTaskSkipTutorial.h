#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class UIButton;

// The button for those who know it all. It comes after a while, and asks first.
class TutorialTaskSkipTutorial : public Component {
  DESCRIBED(TutorialTaskSkipTutorial, Component)

 public:
  static inline const LocalizedKey skipTutorialText{"#confirm_skip_tutorial"}, skipText{"Skip"};

  FIELD(tutorialSkipButton, Ref<UIButton>);
  FIELD(enableSkippingDelay, float) = 20;  // seconds of game time

  void OnSkipTutorialClicked();

  void OnFirstFrame() override;
};

}  // namespace game
