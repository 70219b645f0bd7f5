#pragma once

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/ScrollView.h"
#include "foundation/core/Engine.h"

namespace game {

// Shows, and can be pressed, while its target has been scrolled past it.
class TrophyRoadOffscreenTarget : public Component {
  DESCRIBED(TrophyRoadOffscreenTarget, Component)

 public:
  enum class DisplayWhen { TargetIsOnLeft, TargetIsOnRight, TargetIsOnTop, TargetIsOnBottom };

  FIELD(displayWhen, DisplayWhen) = DisplayWhen::TargetIsOnLeft;
  FIELD(scrollRect, Ref<ScrollView>);
  FIELD(target, Ref<Transform>);

  void Refresh();
  void OnFirstFrame() override;

 private:
  Ref<CanvasGroup> canvasGroup;
};
ENUM_NAMES(TrophyRoadOffscreenTarget::DisplayWhen, TargetIsOnLeft, TargetIsOnRight, TargetIsOnTop, TargetIsOnBottom)

}  // namespace game
