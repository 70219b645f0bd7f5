/*
 * Follows the crown or ball that appeared last and, while it lies outside the bordered area, puts
 * an icon with an arrow at the edge. Spawn and destroy events set or clear the target; the frame
 * update then projects its position about every 0.03 s, clamps it and moves it off the controls.
 * Without a target both images are off.
 */
#include "match/presentation/hud/OffScreenIndicator.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/graphics/Camera.h"
#include "engine/world/Clock.h"
#include "engine/world/Scenes.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "match/rules/modes/football/BallTransform.h"

namespace game {

REGISTER(OffScreenIndicator);

void OffScreenIndicator::OnCreate() {
  mainCamera = Camera::MainOrAny();
  // This comes before Watch, which may find a prize already present; afterwards it would drop that
  // target again.
  SetTarget(nullptr);
  Watch<CrownObject>(crownSprite);
  Watch<BallTransform>(footballSprite);
}

template <class Prize>
void OffScreenIndicator::Watch(const Ref<Sprite>& icon) {
  auto follow = [this, icon](Prize* prize) {
    itemImage->sprite = icon;
    SetTarget(prize->GetTransform());
  };
  Prize::OnSpawned->Add(this, follow);
  Prize::OnDestroyed->Add(this, [this](Prize* prize) {
    // If another prize has become the target since, the end of this one leaves it in place.
    if (target == prize->GetTransform()) SetTarget(nullptr);
  });
  if (Ref<Prize> present = Scenes::Find<Prize>()) follow(present.Get());
}

void OffScreenIndicator::SetTarget(const Ref<Transform>& value) {
  target = value;
  if (!target) SetVisability(false);
}

void OffScreenIndicator::SetVisability(bool visible) {
  itemImage->GetObject()->SetActive(visible);
  arrowImage->GetObject()->SetActive(visible);
}

void OffScreenIndicator::OnEachFrame() {
  if (!target || !mainCamera || Clock::Now() <= nextUpdateTime) return;
  nextUpdateTime = Clock::Now() + 0.03;
  UpdateProjection();
}

void OffScreenIndicator::UpdateProjection() {
  // What lies behind the camera is brought before it, or it would show on the wrong side.
  Vector3 point = target->Position(), forward = mainCamera->GetTransform()->Forward();
  float depth = Dot(forward, point - mainCamera->GetTransform()->Position());
  // At depth -10 the point moves forward by 10.101 and ends 0.101 before the camera. The small
  // constant gives a depth above zero even where it was exactly 0.
  if (depth <= 0) point -= forward * (1.01f * depth - 0.001f);
  Vector3 onScreen = mainCamera->WorldToScreen(point);

  UiRect& area = *Get<UiRect>();
  // A point that can't be placed counts as the middle, which is inside, so nothing is shown.
  Vector2 place = Canvas::PointOn(area, {onScreen.x, onScreen.y}).value_or(Vector2());
  // An area 1000 wide with a border of 50 reaches 450 to each side. The floor of zero keeps
  // clamp's lower bound from exceeding its upper one in a small area.
  Vector2 reach = Max(area.Size() / 2 - Vector2(horizontalBorder, verticalBorder), Vector2());
  Vector2 inside(std::clamp(place.x, -reach.x, reach.x), std::clamp(place.y, -reach.y, reach.y));
  SetVisability(inside != place);
  if (inside == place) return;
  const Vector2 direction = Normalized(inside), shown = BesideControls(inside, reach);
  itemImage->GetRect()->SetAnchoredPosition(shown);
  arrowImage->GetRect()->SetAnchoredPosition(shown + direction * arrowDistance);
  // The arrow's picture must point up when unrotated: direction (0, 1) gives 0 degrees and (1, 0)
  // gives -90.
  arrowImage->GetRect()->SetLocalEulerAngles({0, 0, std::atan2(-direction.x, direction.y) * kRadToDeg});
}

// The nearest place at the edge that is free.
Vector2 OffScreenIndicator::BesideControls(Vector2 place, Vector2 reach) const {
  std::vector<Rect> taken;
  for (const Ref<UiRect>& control : controls) {
    const auto corners = control->WorldCorners();
    const Vector2 low(GetTransform()->ToLocal(corners[0])), high(GetTransform()->ToLocal(corners[2]));
    // Grown by arrowDistance on each side, so that the arrow clears the control too. With 90, a
    // control from (100, 100) to (300, 200) becomes (10, 10) to (390, 290).
    taken.emplace_back(low - Vector2(arrowDistance), high - low + Vector2(2 * arrowDistance));
  }
  auto isFree = [&](Vector2 at) {
    return std::ranges::none_of(taken, [&](const Rect& rect) { return rect.Contains(at); });
  };
  if (isFree(place)) return place;
  std::optional<Vector2> nearest;
  auto offer = [&](Vector2 at) {
    const bool isAtEdge = std::abs(at.x) <= reach.x && std::abs(at.y) <= reach.y;
    if (isAtEdge && isFree(at) && (!nearest || Distance(at, place) < Distance(*nearest, place))) nearest = at;
  };
  // The candidates lie where the edge meets a rectangle's sides, just outside it. If none of them
  // is free, the icon stays at the wanted place, over the control.
  for (const Rect& rect : taken)
    for (float side : {-1.0f, 1.0f}) {
      for (float x : {rect.Min().x - 1, rect.Max().x}) offer({x, side * reach.y});
      for (float y : {rect.Min().y - 1, rect.Max().y}) offer({side * reach.x, y});
    }
  return nearest.value_or(place);
}

}  // namespace game
