/*
 * Fades a control while a hero is behind it on the screen. Every late frame the hero's body is
 * turned into a screen rectangle and tested against the control's circle or rectangle, and the
 * group's alpha takes a step towards the result.
 */
#include "match/presentation/hud/controls/ClearOverHero.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/graphics/Camera.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "match/hero/Hero.h"
#include "match/players/Players.h"

namespace game {

REGISTER(ClearOverHero);

namespace {

// What a hero takes of the screen, from his feet to his ears.
std::optional<Rect> PlaceOf(Hero& hero) {
  constexpr float kHalfWidth = 0.4f;  // metres
  const Ref<Camera> camera = Camera::MainOrAny();
  if (!camera) return {};
  const Vector3 breast = hero.BreastPosition(), middle = camera->WorldToScreen(breast);
  // A point behind the camera has no useful place on the screen.
  if (middle.z <= 0) return {};
  // Projecting a second point beside the breast gives the hero's size in pixels at his distance.
  // With the breast at (500, 300) and a half of 40, the rectangle starts at (460, 220) and
  // measures 80 by 140.
  const float half = camera->WorldToScreen(breast + camera->GetTransform()->Right() * kHalfWidth).x - middle.x;
  return Rect(middle.x - half, middle.y - 2 * half, 2 * half, 3.5f * half);
}

}  // namespace

void ClearOverHero::OnLateFrame() {
  CanvasGroup& group = *Get<CanvasGroup>();
  // fadeDuration is the time for a whole step of 1, so by default going from 1 to 0.33 takes about
  // 0.1 real seconds.
  group.alpha = MoveTowards(group.alpha, IsOverAny() ? clearAlpha : 1, Clock::RealDelta() / fadeDuration);
}

bool ClearOverHero::IsOverAny() const {
  if (isForAll) return Tools::Exists(*Hero::Spawned, [this](Hero& hero) { return IsOver(hero); });
  Hero* own = HeroOf(LocalRecord());
  return own && IsOver(*own);
}

bool ClearOverHero::IsOver(Hero& hero) const {
  const std::optional<Rect> place = PlaceOf(hero);
  if (!place) return false;
  const auto corners = (shape ? shape.Get() : Get<UiRect>().Get())->WorldCorners();
  const Vector2 low(corners[0]), high(corners[2]), centre = (low + high) / 2;
  if (!isRound) return Rect(low, high - low).Overlaps(*place);
  // Clamping the centre into the hero's rectangle gives its nearest point, which is the centre
  // itself if that lies inside. The radius is half the control's height.
  return Distance(Min(Max(centre, place->Min()), place->Max()), centre) < (high.y - low.y) / 2;
}

}  // namespace game
