/*
 * Hides the names of heroes whose bars overlap on screen, except that of the opponent nearest to
 * the local hero. Each late frame first collects the screen rectangles of all visible bars and
 * then compares each with the others. The rectangles are taken before any name changes, so the
 * outcome doesn't depend on the order of the heroes.
 */
#include "match/presentation/hud/status/NamesInHeap.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/UiRect.h"
#include "engine/graphics/Camera.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"

namespace game {

REGISTER(NamesInHeap);

namespace {

// An invisible hero has none: gaps in the others' names would tell where he is.
bool HasBar(const Hero& hero) {
  return hero.IsReady() && hero.Refs->statusCanvas && hero.Refs->statusCanvas->IsActiveAndEnabled();
}

// Larger while its name is hidden: it doesn't come and go with each step.
Rect PlaceOf(const PlayerStatusUI& status, const Camera& camera) {
  constexpr float kRoom = 0.15f;
  const auto corners = status.Get<UiRect>()->WorldCorners();
  const Vector2 low(camera.WorldToScreen(corners[0])), size = Vector2(camera.WorldToScreen(corners[2])) - low;
  // A hidden name widens the rectangle on each side: 100 by 20 becomes 130 by 26. Bars must
  // therefore move further apart to get a name back than they had to come together to lose it.
  const float room = status.IsNameHidden() ? kRoom : 0;
  return Rect(low - size * room, size * (1 + 2 * room));
}

Ref<Hero> NearestOpponent(Hero& own) {
  return Nearest(*Hero::Spawned, own.BreastPosition(), [&](Hero& hero) -> std::optional<Vector3> {
    // An empty result leaves the hero out of the search: teammates, the hero himself, and
    // opponents without a visible bar.
    if (!HasBar(hero) || hero.Character()->TeamID() == own.Character()->TeamID()) return {};
    return hero.BreastPosition();
  });
}

}  // namespace

void NamesInHeap::OnLateFrame() {
  const Ref<Camera> camera = Camera::MainOrAny();
  if (!camera) return;
  m_Bars.clear();
  for (Hero& hero : *Hero::Spawned)
    if (HasBar(hero)) m_Bars.emplace_back(&hero, PlaceOf(*hero.Refs->statusUI, *camera));
  Hero* own = HeroOf(LocalRecord());
  const Ref<Hero> opponent = own && own->IsReady() ? NearestOpponent(*own) : nullptr;
  for (const auto& [hero, place] : m_Bars) {
    const bool isCrowded = std::ranges::any_of(m_Bars, [&, hero = hero, place = place](const auto& other) {
      // Compared by pointer first, since each bar overlaps itself.
      return other.first != hero && other.second.Overlaps(place);
    });
    // Called for each bar, so a name that is free again comes back here. Without an opponent all
    // crowded names go.
    hero->Refs->statusUI->HideName(isCrowded && opponent != hero);
  }
}

}  // namespace game
