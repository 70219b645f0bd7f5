#pragma once

#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/ScrollView.h"
#include "foundation/math/EasingFunctions.h"
#include "foundation/time/CoroutineX.h"

namespace game {

// Moves a scroll view to a place in it. Of the tweens of one view, the last one that starts or snaps wins.
//   tween->targetPivot = cell;  tween->Tween(0.2f);
class ScrollRectTween : public Component {
  DESCRIBED(ScrollRectTween, Component)

 public:
  enum class TargetType { NormalizedPosition, Pivot };

  FIELD(scrollRect, Ref<ScrollView>);
  FIELD(targetType, TargetType) = TargetType::NormalizedPosition;
  FIELD(targetNormalizedPosition, Vector2);
  FIELD(targetPivot, Ref<UiRect>);
  FIELD(contentPadding, Padding);     // half the view at both ends brings a pivot into the middle
  FIELD(centersPivot, bool) = false;  // that, for a view of any size
  FIELD(positionOffset, Vector2);     // in the content's units
  FIELD(animationDuration, float) = 0.4f;
  FIELD(easing, Easing) = Easing::Linear;

  CALLABLE(Tween) void Tween();
  void Tween(float delay);
  CALLABLE(Snap) void Snap();
  void Snap(float x, float y);
  void Stop() { currentTween.Stop(); }

  Vector2 GetTargetNormalizedPosition() const;
  Vector2 WorldToNormalizedPosition(Vector3 point) const;
  Vector2 NormalizedPosition() const { return scrollRect->NormalizedPosition(); }
  void SetNormalizedPosition(Vector2 value);  // along the axes in which it scrolls

  void OnDisabled() override { Stop(); }

 private:
  void TakeOver();
  Vector2 Offset() const;
  static Routine Move(Ref<ScrollRectTween> tween, Vector2 target);

  static inline PerWorld<List<Ref<ScrollRectTween>>> Groups;  // of each scroll view, the one that took it last
  CoroutineX currentTween;
};
ENUM_NAMES(ScrollRectTween::TargetType, NormalizedPosition, Pivot)

}  // namespace game
