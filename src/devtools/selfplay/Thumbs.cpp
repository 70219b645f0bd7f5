#include "devtools/selfplay/Thumbs.h"

#include "devtools/selfplay/Finger.h"
#include "engine/canvas/UiRect.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "foundation/core/SceneTools.h"
#include "match/bots/race/AI_RacePath.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "ui/core/UIElement.h"

namespace game {
namespace {

enum { kStick = 1, kHit, kLift, kJump };  // his fingers

Vector3 PlaceOf(const NetworkCharacter& character) {
  return character.Hero()->Syncher()->RenderRig->pelvis->Position();
}

Vector2 MiddleOf(const char* control) {
  return Finger::Middle(*Tools::FindChild<UiRect>(GameUI::Inst().Get(), {control}));
}

const NetworkCharacter* OwnHero() {
  for (const NetworkCharacter& hero : *NetworkCharacter::Spawned)
    if (hero.IsControlledLocally()) return &hero;
  return nullptr;
}

const NetworkCharacter* NearestOpponent(const NetworkCharacter& own) {
  const NetworkCharacter* nearest = nullptr;
  auto distance = [&](const NetworkCharacter& hero) { return Length(PlaceOf(hero) - PlaceOf(own)); };
  for (const NetworkCharacter& hero : *NetworkCharacter::Spawned) {
    bool isMate = &hero == &own || (own.TeamID() != Team::UNSET && hero.TeamID() == own.TeamID());
    if (isMate || hero.HealthState() == HealthState::Dead) continue;
    if (!nearest || distance(hero) < distance(*nearest)) nearest = &hero;
  }
  return nearest;
}

}  // namespace

void Thumbs::Play() {
  const NetworkCharacter* own = OwnHero();
  if (!own || !GameUI::HasInstanceCheck()) return LetGo();
  const GameplayUI& hud = *GameUI::Inst()->gameplayUI;
  if (!hud.uiControllerElement->IsVisible()) return LetGo();
  if (own->HealthState() == HealthState::Unconscious) {
    LetGo();
    if (++m_Beat % 10 == 0) Finger::Tap(*Tools::FindChild<UiRect>(hud.uiReviveElement.Get(), {"Button"}));
    return;
  }
  const NetworkCharacter* target = NearestOpponent(*own);
  if (Ref<AI_RacePath> track = AI_RacePath::GetNearestPath(PlaceOf(*own))) return Race(*own, *track, target);
  target ? Fight(*own, *target) : LetGo();
}

void Thumbs::Fight(const NetworkCharacter& own, const NetworkCharacter& target) {
  Vector3 way = PlaceOf(target) - PlaceOf(own);
  bool isNear = Length(way) < 1.2f, isDown = target.HealthState() == HealthState::Unconscious;
  Hold("Lift", isNear && isDown, kLift);
  Hold("Hit", isNear && !isDown && ++m_Beat % 20 < 4, kHit);
  Hold("Jump", !isNear && ++m_Beat % 100 < 4, kJump);
  Steer(PlaceOf(own), way);
}

// From waypoint to waypoint. What holds him up he strikes, or jumps over.
void Thumbs::Race(const NetworkCharacter& own, const AI_RacePath& track, const NetworkCharacter* rival) {
  constexpr float kReached = 1.5f, kSlow = 0.5f;  // m
  constexpr int kWhile = 40;                      // frames
  const Vector3 place = PlaceOf(own);
  int next = track.CalculateClosestPointOnPathData(place).nextIdx;
  if (Length(track.points[next] - place) < kReached) next = std::min(next + 1, track.points.Count() - 1);
  if (++m_Beat % kWhile == 0) m_IsHeldUp = Length(std::exchange(m_LastPlace, place) - place) < kSlow;
  bool isMet = rival && Length(PlaceOf(*rival) - place) < 1.2f;
  Hold("Lift", false, kLift);
  Hold("Hit", (isMet || m_IsHeldUp) && m_Beat % 20 < 4, kHit);
  Hold("Jump", m_IsHeldUp && m_Beat % kWhile > kWhile - 5, kJump);
  Steer(place, track.points[next] - place);
}

// As the camera shows it, and around the abyss.
void Thumbs::Steer(Vector3 place, Vector3 way) {
  for (int i = 0; i < 3 && !Physics::Ray(place + Normalized(way) * 0.8f, {0, -1, 0}, 2, {"Environment"}); ++i)
    way = {way.z, 0, -way.x};
  Quaternion view = Camera::MainOrAny()->GetTransform()->Rotation();
  Vector3 right = view * Vector3(1, 0, 0), ahead = Cross(right, Vector3(0, 1, 0));
  Vector2 push(Dot(way, right), Dot(way, ahead));
  Hold("Stick", true, kStick);
  Input::MoveTo(kStick, MiddleOf("Stick") + push * (90 / std::max(Length(push), 0.01f)));
}

void Thumbs::Hold(const char* button, bool isHeld, int finger) {
  if (m_Held[finger] == isHeld) return;
  m_Held[finger] = isHeld;
  isHeld ? Input::Press(finger, MiddleOf(button)) : Input::Release(finger);
}

void Thumbs::LetGo() {
  for (int finger = kStick; finger <= kJump; ++finger)
    if (std::exchange(m_Held[finger], false)) Input::Release(finger);
}

}  // namespace game
