#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class UiRect;
}

namespace game {

class LocalizedText;
struct UITutorialStep;

// What the guide says about the spotlight's step: above or below it, and within this rectangle.
class UITutorialCaption : public Component {
  DESCRIBED(UITutorialCaption, Component)

 public:
  FIELD(box, Ref<UiRect>);  // anchored in the middle
  FIELD(text, Ref<LocalizedText>);
  FIELD(gap, float) = 40;  // to the opening and to the edges

  void OnLateFrame() override;

 private:
  void PlaceBeside(const UITutorialStep& step);

  const UITutorialStep* m_Shown = nullptr;  // only to compare
};

}  // namespace game
