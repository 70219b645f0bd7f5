/*
 * Plays the tutorial with fingers on the screen, one decision per frame. PlayUntil calls Act,
 * which fights the nearest healthy enemy or else follows the tutorial's path, and both end in Hold
 * and Steer. Those turn wishes into presses and releases through m_Fingers, which remembers from
 * frame to frame what is held down. Someone who stops calling PlayUntil must therefore call LetGo,
 * or the fingers stay down.
 */
#include "support/menu/Pupil.h"

#include "engine/canvas/UiRect.h"
#include "engine/input/Input.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/players/Players.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "onboarding/tutorial/TutorialPlayerPath.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"
#include "onboarding/tutorial/monolog/TutorialMonologManager.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"

namespace game {
namespace {

Vector2 Middle(const UiRect& rect) {
  auto corners = rect.WorldCorners();
  return Vector2((corners[0] + corners[2]) / 2);
}

Ref<UiRect> Control(std::string_view name) {
  if (name == "Next") {
    for (const Ref<TutorialMonolog>& box : TutorialMonologManager::Inst()->Monologs)
      if (box->IsPlaying()) return box->nextButton->Get<UiRect>();
    return {};
  }
  const GameplayUI& hud = *GameUI::Inst()->gameplayUI;
  if (name == "Revive") return Tools::FindChild<UiRect>(hud.uiReviveElement.Get(), {"Button"});
  return Tools::FindChild<UiRect>(hud.uiControllerElement.Get(), {Text(name)});
}

// Over the bridge, where the goal lies on the other island.
Vector3 WayTo(Vector3 goal) {
  // The bridge lies along x between -10.8 and -5.4, at z = 0. From (0, 3) to a goal at x = -15 he
  // first makes for its start at -5.4, as z is more than 1.3 off. From there the goal is 9.6 away
  // and the far end 5.4, so he walks to -10.8. That is past -10.3, so he then goes straight. The
  // half unit between the limits and the ends lets him count as across on arrival.
  const Vector3 place = Pupil::PlaceOf(Pupil::OwnHero());
  const float end = goal.x < place.x ? -10.8f : -5.4f, start = goal.x < place.x ? -5.4f : -10.8f;
  if ((place.x < -10.3f && goal.x < -10.3f) || (place.x > -5.9f && goal.x > -5.9f)) return goal - place;
  if (std::abs(place.z) > 1.3f) return Vector3(start, place.y, 0) - place;
  return (std::abs(goal.x - place.x) < std::abs(end - place.x) ? goal : Vector3(end, place.y, 0)) - place;
}

}  // namespace

Hero* Pupil::OwnHero() { return HeroOf(LocalRecord()); }
Vector3 Pupil::PlaceOf(Hero* hero) { return ShownPelvis(hero)->Position(); }

std::vector<Hero*> Pupil::Enemies() {
  std::vector<Hero*> enemies;
  for (Hero& hero : *Hero::Spawned)
    if (&hero != OwnHero()) enemies.push_back(&hero);
  return enemies;
}

// Running out of time isn't a failure here; the caller has to check the result.
bool Pupil::PlayUntil(const std::function<bool()>& test, double seconds) {
  for (long frames = std::lround(seconds / kStep); frames > 0 && !test(); --frames) {
    Act();
    m_Test.Frame();
  }
  return test();
}

// ---- His thumbs

bool Pupil::Sees(const char* control) {
  Ref<UiRect> rect = Control(control);
  return rect && rect->GetObject()->IsActiveInHierarchy();
}

void Pupil::Hold(const char* control, bool isHeld) {
  // A control that has vanished counts as let go, so its finger is lifted even if the caller still
  // wants it held.
  isHeld = isHeld && Sees(control);
  if (isHeld == m_Fingers.contains(control)) return;
  if (isHeld) return Input::Press(m_Fingers[control] = m_NextFinger++, Middle(*Control(control)));
  Input::Release(m_Fingers[control]);
  m_Fingers.erase(control);
}

void Pupil::LetGo() {
  for (auto [control, finger] : std::exchange(m_Fingers, {})) Input::Release(finger);
}

// The camera looks along z.
void Pupil::Steer(Vector3 way) {
  Hold("Stick", way != Vector3());
  // The stick is pushed fully however near the goal is: a way of 3 in x and 4 in z moves the
  // finger by (54, 72).
  if (m_Fingers.contains("Stick"))
    Input::MoveTo(m_Fingers["Stick"], Middle(*Control("Stick")) + Normalized(Vector2(way.x, way.z)) * 90);
}

// ---- His head

void Pupil::Act() {
  ++m_Frames;
  if (!GameUI::HasInstanceCheck() || !ShownPelvis(OwnHero())) return LetGo();
  Hold("Next", Beat(25));
  Hold("Revive", Beat(7));
  if (Sees("Highlight")) {
    for (const char* button : {"Hit", "Lift", "Super"}) Hold(button, Beat(25));
    return Steer({});
  }
  const Vector3 place = PlaceOf(OwnHero());
  Hero* nearest = nullptr;
  for (Hero* enemy : Enemies())
    if (enemy->Status->HealthState() == HealthState::Healthy &&
        (!nearest || Distance(PlaceOf(enemy), place) < Distance(PlaceOf(nearest), place)))
      nearest = enemy;
  nearest ? Fight(*nearest) : FollowLine();
}

void Pupil::Fight(Hero& enemy) {
  const Vector3 way = PlaceOf(&enemy) - PlaceOf(OwnHero());
  Hold("Lift", false);
  Hold("Super", usesSuperpower && Beat(50));
  Hold("Hit", Length(way) < 1.3f && Beat(20));
  Steer(WayTo(PlaceOf(&enemy)));
}

// He lifts the body at its end.
void Pupil::FollowLine() {
  for (const char* button : {"Hit", "Super"}) Hold(button, false);
  const Ref<Transform>& target = TutorialPlayerPath::Inst()->target;
  if (target && target->Name() == "Drop Spot") return CarryTo(target->Position());
  // Any other target ends the run-up, so the next body needs a new one.
  m_HasRunUp = false;
  const Vector3 way = target ? target->Position() - PlaceOf(OwnHero()) : Vector3();
  Hold("Lift", target && target->GetInParents<Hero>() && Length(way) < 1.3f && !Beat(150));
  Steer(target ? WayTo(target->Position()) : Vector3());
}

// Only a body in both hands flies, and only after a run straight at the gate. He lets go a step before the edge.
void Pupil::CarryTo(Vector3 spot) {
  const BodyParts& own = *OwnHero()->Body;
  if (!own.leftGrabObject || !own.rightGrabObject) {
    Hold("Lift", !Beat(150));
    return Steer({});
  }
  const Vector3 place = PlaceOf(OwnHero()), start = spot - Vector3(6, 0, 0);
  // Once reached, the run-up stays valid while he runs on. With the spot at x = 10 he backs off
  // towards 4, and being below 5 and within 1 in z is enough. Then he turns to the spot and lets
  // go when 3.2 away, near x = 6.8.
  m_HasRunUp |= place.x < start.x + 1 && std::abs(place.z - start.z) < 1;
  Hold("Lift", !m_HasRunUp || Distance(place, spot) > 3.2f);
  Steer(WayTo(m_HasRunUp ? spot : start));
}

}  // namespace game
