/*
 * Brings a scroll view to a normalized position or to a pivot, either at once or eased by a
 * coroutine that writes the position once a frame. Both ways go through TakeOver first, so that
 * two tweens don't pull at the same view.
 */
#include "menu/shared/scroll/ScrollRectTween.h"

#include "engine/canvas/UiRect.h"
#include "engine/world/Clock.h"
#include "foundation/time/TaskMaster.h"

namespace game {

REGISTER(ScrollRectTween);

Vector2 ScrollRectTween::Offset() const {
  Vector2 size = scrollRect->content->Size();
  // An offset of 50 on a content 1000 long is a share of 0.05. An axis without length gets 0
  // instead of a division by zero.
  return {size.x != 0 ? positionOffset.x / size.x : 0, size.y != 0 ? positionOffset.y / size.y : 0};
}

Vector2 ScrollRectTween::GetTargetNormalizedPosition() const {
  if (targetType == TargetType::Pivot) return WorldToNormalizedPosition(targetPivot->Position());
  return targetNormalizedPosition + Offset();
}

Vector2 ScrollRectTween::WorldToNormalizedPosition(Vector3 point) const {
  const UiRect& content = *scrollRect->content;
  // With a view of 200 on a content of 1000 the ends move in to 100 and 900. A pivot at 300 gives
  // 200 / 800 = 0.25, which shows 200 to 400 with the pivot in the middle.
  Vector2 half = centersPivot ? scrollRect->Get<UiRect>()->Size() / 2 : Vector2();
  Vector3 min = content.ToWorld(content.LocalRect().Min() + Vector2(contentPadding.left, contentPadding.bottom) + half);
  Vector3 max = content.ToWorld(content.LocalRect().Max() - Vector2(contentPadding.right, contentPadding.top) - half);
  return Vector2(InverseLerp(min.x, max.x, point.x), InverseLerp(min.y, max.y, point.y)) + Offset();
}

void ScrollRectTween::SetNormalizedPosition(Vector2 value) {
  Vector2 now = NormalizedPosition();
  scrollRect->SetNormalizedPosition({scrollRect->horizontal ? value.x : now.x, scrollRect->vertical ? value.y : now.y});
}

void ScrollRectTween::TakeOver() {
  // Also drops entries whose tween is gone, and this tween's own, so that it isn't listed twice.
  Groups->RemoveIf([&](const Ref<ScrollRectTween>& other) {
    if (other && other->scrollRect != scrollRect) return false;
    if (other) other->Stop();
    return true;
  });
  Groups->Add(this);
  scrollRect->velocity = {};  // a fling would carry it past the target
}

void ScrollRectTween::Snap() {
  Vector2 target = GetTargetNormalizedPosition();
  Snap(target.x, target.y);
}

void ScrollRectTween::Snap(float x, float y) {
  TakeOver();
  SetNormalizedPosition({x, y});
}

void ScrollRectTween::Tween(float delay) {
  auto begin = [this] {
    if (targetType != TargetType::Pivot || targetPivot) Tween();  // the cell may have gone by then
  };
  TaskMaster::AddDelayed({this, begin}, delay);
}

void ScrollRectTween::Tween() {
  constexpr float kThere = 0.001f;
  TakeOver();
  // Read once, at the start: a pivot that moves later isn't followed.
  Vector2 target = GetTargetNormalizedPosition(), way = target - NormalizedPosition();
  // A duration of 0 has to end here, as Move divides by it.
  if (animationDuration <= 0 || (std::abs(way.x) < kThere && std::abs(way.y) < kThere))
    SetNormalizedPosition(target);
  else
    currentTween.Start(Move(this, target));
}

// On a host that outlives the tween and its view.
Routine ScrollRectTween::Move(Ref<ScrollRectTween> tween, Vector2 target) {
  Vector2 from = tween->NormalizedPosition();
  double start = Clock::Now();
  // Tested again after each wait, since either may have been destroyed between frames.
  for (float duration = tween->animationDuration; tween && tween->scrollRect;) {
    float share = float(Clock::Now() - start) / duration;
    tween->SetNormalizedPosition(share < 1 ? LerpUnclamped(from, target, Evaluate(tween->easing, share)) : target);
    if (share >= 1) break;
    co_await NextFrame();
  }
}

}  // namespace game
