/*
 * Plays a hero by touch: Play looks at the world in each frame, chooses between racing, fighting
 * and lifting the fingers, and the choice ends in presses, moves and releases. Fight and Race set
 * the buttons and give a direction to Steer, which looks for ground and passes it to Push, where
 * it becomes a place on the stick; a leap goes to Push directly. m_Held knows which fingers are
 * down, so input is sent when that changes. m_Beat counts frames and times the taps, so their
 * rhythm follows the frame rate.
 */
#include "devtools/selfplay/Thumbs.h"

#include "devtools/selfplay/Finger.h"
#include "engine/canvas/UiRect.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/world/Scenes.h"
#include "foundation/core/SceneTools.h"
#include "match/bots/race/AI_RaceDoor.h"
#include "match/bots/race/AI_RacePath.h"
#include "match/hero/Constants.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "net/NetworkTime.h"
#include "ui/core/UIElement.h"

namespace game {
namespace {

// The values index m_Held, whose five entries cover 0 to 4; a further finger needs a longer array.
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
    // Two heroes without a team are no mates, or a match without teams would offer no opponent.
    bool isMate = &hero == &own || (own.TeamID() != Team::UNSET && hero.TeamID() == own.TeamID());
    // The unconscious stay in the choice, as Fight lifts and throws them.
    if (isMate || hero.HealthState() == HealthState::Dead) continue;
    if (!nearest || distance(hero) < distance(*nearest)) nearest = &hero;
  }
  return nearest;
}

Vector3 Flat(Vector3 way) { return {way.x, 0, way.z}; }

bool HasGroundAhead(Vector3 place, Vector3 way, float distance = 0.8f) {
  // Looks 2 m down from the height of `place`, at a point `distance` ahead. The way is flattened
  // first, so a target higher up or lower down doesn't shift that point.
  return Physics::Ray(place + Normalized(Flat(way)) * distance, -Vector3::Up(), 2, Constants::Layers->WALKABLE_SHIFTED);
}

}  // namespace

void Thumbs::Play() {
  const NetworkCharacter* own = OwnHero();
  if (!own || !GameUI::HasInstanceCheck()) return LetGo();
  const GameplayUI& hud = *GameUI::Inst()->gameplayUI;
  // With the controls hidden the stick stays held; without a hero or a hud, above, it is let go
  // too.
  if (!hud.uiControllerElement->IsVisible()) return LiftRight();
  if (own->HealthState() == HealthState::Unconscious) {
    LiftRight();
    if (++m_Beat % 10 == 0) Finger::Tap(*Tools::FindChild<UiRect>(hud.uiReviveElement.Get(), {"Button"}));
    return;
  }
  const NetworkCharacter* target = NearestOpponent(*own);
  // A path near him is what makes it a race; the opponent is then just someone to strike in
  // passing.
  if (Ref<AI_RacePath> track = AI_RacePath::GetNearestPath(PlaceOf(*own))) return Race(*own, *track, target);
  target ? Fight(*own, *target) : LiftRight();
}

void Thumbs::Fight(const NetworkCharacter& own, const NetworkCharacter& target) {
  Vector3 way = PlaceOf(target) - PlaceOf(own);
  bool isNear = Length(way) < 1.2f, isDown = target.HealthState() == HealthState::Unconscious;
  ++m_Beat;
  Hold("Lift", isNear && isDown, kLift);
  // Down for 4 frames of each 20, so that every cycle brings a new press. Over someone on the
  // ground the cycle is 100 frames, which leaves Lift 96 of them alone.
  Hold("Hit", isNear && m_Beat % (isDown ? 100 : 20) < 4, kHit);  // whom he carries he throws
  Hold("Jump", !isNear && m_Beat % 100 < 4, kJump);
  Steer(PlaceOf(own), way);
}

// From waypoint to waypoint, as bots find the way; where they know none, straight on. What holds him up he strikes, or
// jumps over.
void Thumbs::Race(const NetworkCharacter& own, const AI_RacePath& track, const NetworkCharacter* rival) {
  constexpr float kReached = 1.5f, kSlow = 0.5f, kThere = 0.4f, kEdge = 0.5f, kLeap = 1.9f;  // m
  constexpr float kSpeed = 4;                                                                // m/s
  constexpr int kWhile = 40, kFlight = 30;                                                   // frames
  const Vector3 place = PlaceOf(own);
  int next = track.CalculateClosestPointOnPathData(place).nextIdx;
  // A waypoint within 1.5 m counts as reached. The cap keeps him heading for the last one at the
  // end.
  if (Length(track.points[next] - place) < kReached) next = std::min(next + 1, track.points.Count() - 1);
  m_Way.SetPosition(place);
  m_Way.SetDestination(track.points[next]);
  const bool isLed = m_Way.HasPath() && m_Way.Path.TotalDistance - m_Way.Distance > kThere;
  const Vector3 way = Flat((isLed ? m_Way.NextPosition : track.points[next]) - place);
  // With a round trip of 0.1 s this is 0.4 m: the edge is looked for 0.9 m ahead and the landing
  // 2.3 m ahead.
  const float late = kSpeed * float(net::NetworkTime::Rtt());  // his hero is farther than he sees
  const bool isAtEdge = !isLed && !HasGroundAhead(place, way, kEdge + late);
  // A leap lasts its 30 frames even when the edge is no longer seen. An edge with no ground beyond
  // it starts none, and he waits.
  if (m_Flight > 0)
    --m_Flight;
  else if (isAtEdge && HasGroundAhead(place, way, kLeap + late))
    m_Flight = kFlight;
  const bool leaps = m_Flight > 0, isWaiting = isAtEdge && !leaps;  // for a ferry
  // Every 40 frames the ground covered is measured. Less than 0.5 m raises m_HeldUp: at 1 he
  // strikes and jumps, from 2 on LeaveDoor is tried as well. Waiting at an edge doesn't count.
  if (++m_Beat % kWhile == 0) {
    bool isSlow = Length(std::exchange(m_LastPlace, place) - place) < kSlow && !isWaiting;
    m_HeldUp = isSlow ? m_HeldUp + 1 : 0;
    if (m_HeldUp > 1) LeaveDoor(place);
    // After LeaveDoor, so that the new path is asked for with the door already marked.
    m_Way.RecalculatePath();
  }
  bool isMet = rival && Length(PlaceOf(*rival) - place) < 1.2f;
  Hold("Lift", false, kLift);
  Hold("Hit", (isMet || m_HeldUp > 0) && m_Beat % 20 < 4, kHit);
  // In a leap the button is down while m_Flight goes from 30 to 16; when held up, in the last 4
  // frames of each 40.
  Hold("Jump", m_Flight > kFlight / 2 || (m_HeldUp > 0 && m_Beat % kWhile > kWhile - 5), kJump);
  // Past Steer, which could find no ground over the gap and turn him aside.
  if (leaps) return Push(way);
  isWaiting ? Hold("Stick", false, kStick) : Steer(place, way);
}

// Only the host knows which ones are locked.
void Thumbs::LeaveDoor(Vector3 place) {
  constexpr float kAtDoor = 1.3f;
  auto distance = [=](const Ref<AI_RaceDoor>& door) { return Length(Flat(door->GetTransform()->Position() - place)); };
  List<Ref<AI_RaceDoor>> doors = Scenes::FindAll<AI_RaceDoor>();
  auto nearest = std::ranges::min_element(doors, {}, distance);
  // An empty list gives end(), which must be ruled out before the distance is taken.
  if (nearest == doors.end() || distance(*nearest) > kAtDoor) return;
  (*nearest)->SetIsLocked(true);
  (*nearest)->Reveal();
}

// Around the abyss.
void Thumbs::Steer(Vector3 place, Vector3 way) {
  // Straight on first, then wider and wider to either side. If ground lies only to the left and
  // right at 60 degrees, 60 is taken before -60.
  for (float aside : {0, 30, -30, 60, -60, 90, -90, 135, -135})
    if (Vector3 turned = AngleAxis(aside, Vector3::Up()) * way; HasGroundAhead(place, turned)) return Push(turned);
  Push(way);
}

// As the camera shows it.
void Thumbs::Push(Vector3 way) {
  Quaternion view = Camera::MainOrAny()->GetTransform()->Rotation();
  // The cross product with the vertical is level however far the camera tilts. An unturned camera
  // has right (1, 0, 0), which gives ahead (0, 0, 1).
  Vector3 right = view * Vector3(1, 0, 0), ahead = Cross(right, Vector3(0, 1, 0));
  Vector2 push(Dot(way, right), Dot(way, ahead));
  Hold("Stick", true, kStick);
  // The finger goes 90 from the stick's middle however long the way is: (3, 4) has length 5 and
  // becomes (54, 72). The lower bound keeps a way of zero from dividing by zero.
  Input::MoveTo(kStick, MiddleOf("Stick") + push * (90 / std::max(Length(push), 0.01f)));
}

void Thumbs::Hold(const char* button, bool isHeld, int finger) {
  // A button that stays down sends no second press, so callers may ask for the same state in each
  // frame.
  if (m_Held[finger] == isHeld) return;
  m_Held[finger] = isHeld;
  isHeld ? Input::Press(finger, MiddleOf(button)) : Input::Release(finger);
}

void Thumbs::LetGo() {
  LiftRight();
  if (std::exchange(m_Held[kStick], false)) Input::Release(kStick);
}

void Thumbs::LiftRight() {
  for (int finger : {kHit, kLift, kJump})
    if (std::exchange(m_Held[finger], false)) Input::Release(finger);
}

}  // namespace game
