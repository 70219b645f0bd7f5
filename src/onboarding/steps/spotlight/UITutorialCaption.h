#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class UiRect;
}

namespace game {

class LocalizedText;
struct UITutorialStep;

// What the guide says about the spotlight's step: above or below it. It and his finger stay within this rectangle.
class UITutorialCaption : public Component {
  DESCRIBED(UITutorialCaption, Component)

 public:
  FIELD(box, Ref<UiRect>);  // anchored in the middle
  FIELD(text, Ref<LocalizedText>);
  FIELD(finger, Ref<UiRect>);  // that taps into the opening
  FIELD(gap, float) = 40;      // to the opening and to the edges

  void OnLateFrame() override;

 private:
  void PlaceBeside(const UITutorialStep& step);
  void KeepFingerInSight();

  const UITutorialStep* m_Shown = nullptr;  // only to compare
};

}  // namespace game
