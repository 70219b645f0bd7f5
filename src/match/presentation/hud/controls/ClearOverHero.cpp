#include "match/presentation/hud/controls/ClearOverHero.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/graphics/Camera.h"
#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/players/Players.h"

namespace game {

REGISTER(ClearOverHero);

namespace {

// What the local player's hero takes of the screen, from his feet to his ears.
std::optional<Rect> PlaceOfHero() {
  constexpr float kHalfWidth = 0.4f;  // metres
  Hero* hero = HeroOf(LocalRecord());
  const Ref<Camera> camera = Camera::MainOrAny();
  if (!hero || !camera) return {};
  const Vector3 breast = hero->BreastPosition(), middle = camera->WorldToScreen(breast);
  if (middle.z <= 0) return {};
  const float half = camera->WorldToScreen(breast + camera->GetTransform()->Right() * kHalfWidth).x - middle.x;
  return Rect(middle.x - half, middle.y - 2 * half, 2 * half, 3.5f * half);
}

}  // namespace

void ClearOverHero::OnLateFrame() {
  const std::optional<Rect> hero = PlaceOfHero();
  const float goal = hero && IsOver(*hero) ? clearAlpha : 1;
  CanvasGroup& group = *Get<CanvasGroup>();
  group.alpha = MoveTowards(group.alpha, goal, Clock::RealDelta() / fadeDuration);
}

bool ClearOverHero::IsOver(const Rect& hero) const {
  const auto corners = (shape ? shape.Get() : Get<UiRect>().Get())->WorldCorners();
  const Vector2 low(corners[0]), high(corners[2]), centre = (low + high) / 2;
  if (!isRound) return Rect(low, high - low).Overlaps(hero);
  return Distance(Min(Max(centre, hero.Min()), hero.Max()), centre) < (high.y - low.y) / 2;
}

}  // namespace game
