/*
 * Plays the locally controlled hero with fingers on the interface: it finds the nearest opponent,
 * steers towards him and hits or lifts him when near. Play decides afresh at each call and keeps
 * no target. What lasts between calls is m_Held, which fingers are down, and m_Beat, which gives
 * taps and blows their rhythm. Whenever there is nothing to control, LetGo lifts the fingers, so
 * that no press outlives its reason.
 */
#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/NetworkCharacter.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "ui/core/UIElement.h"

namespace game {

// A player of flesh and blood, as far as the game can tell: he sees his screen and has two thumbs. He strikes the
// nearest opponent, and lifts whom he finds on the ground.
class Thumbs {
 public:
  // Before each frame of his world.
  void Play() {
    if (!GameUI::HasInstanceCheck()) return LetGo();
    const Ref<UIElement>& controls = GameUI::Inst()->gameplayUI->uiControllerElement;
    const NetworkCharacter *own = nullptr, *target = nullptr;
    for (const NetworkCharacter& hero : *NetworkCharacter::Spawned)
      if (hero.IsControlledLocally()) own = &hero;
    if (!own || !controls->IsVisible()) return LetGo();
    if (own->HealthState() == HealthState::Unconscious) {
      LetGo();
      const UIElement* getUp = GameUI::Inst()->gameplayUI->uiReviveElement.Get();
      // While he lies there he taps at every tenth call, not in each frame.
      if (++m_Beat % 10 == 0) Tap(*Tools::FindChild<UiRect>(getUp, {"Button"}));
      return;
    }
    Vector3 place = PlaceOf(*own);
    // The unconscious stay in the choice, since they are to be lifted; only the dead are left out.
    for (const NetworkCharacter& hero : *NetworkCharacter::Spawned)
      if (hero.TeamID() != own->TeamID() && hero.HealthState() != HealthState::Dead &&
          (!target || Length(PlaceOf(hero) - place) < Length(PlaceOf(*target) - place)))
        target = &hero;
    if (!target) return LetGo();

    Vector3 way = PlaceOf(*target) - place;
    bool isNear = Length(way) < 1.2f, isDown = target->HealthState() == HealthState::Unconscious;
    Hold("Lift", isNear && isDown, 3);
    // The beat moves on only if the conditions before it hold. Near a standing opponent the button
    // is down for 4 of 20 calls, so blows are separate presses; over one who lies there the beat
    // stands still.
    Hold("Hit", isNear && !isDown && ++m_Beat % 20 < 4, 2);
    Hold("Jump", !isNear && ++m_Beat % 100 < 4, 4);
    Steer(place, way);
  }

  static void Tap(const UiRect& button) {
    // Finger 9 isn't in m_Held, so a tap never disturbs the held buttons or the stick.
    Input::Press(9, Middle(button));
    Input::Release(9);
  }

 private:
  static Vector3 PlaceOf(const NetworkCharacter& character) {
    return character.Hero()->Syncher()->RenderRig->pelvis->Position();
  }
  static Vector2 Middle(const UiRect& rect) {
    auto corners = rect.WorldCorners();
    return Vector2((corners[0] + corners[2]) / 2);
  }
  static UiRect& Find(const char* name) { return *Tools::FindChild<UiRect>(GameUI::Inst().Get(), {name}); }

  // As the camera shows it, and around the abyss.
  void Steer(Vector3 place, Vector3 way) {
    // Looks for ground 0.8 ahead and, without any, turns by a quarter: (1, 0, 0) becomes (0, 0,
    // -1). After three turns he takes the last direction without looking.
    for (int i = 0; i < 3 && !Physics::Ray(place + Normalized(way) * 0.8f, {0, -1, 0}, 2, {"Environment"}); ++i)
      way = {way.z, 0, -way.x};
    Quaternion view = Camera::Main()->GetTransform()->Rotation();
    // The cross product with the upward axis keeps ahead level, however far the camera is tilted.
    Vector3 right = view * Vector3(1, 0, 0), ahead = Cross(right, Vector3(0, 1, 0));
    Vector2 push(Dot(way, right), Dot(way, ahead));
    Vector2 middle = Middle(Find("Stick"));
    // The stick is pressed in its middle first; the move that follows is then a push away from
    // there.
    if (!m_Held[1]) Input::Press(1, middle);
    m_Held[1] = true;
    // Brings the push to a length of 90: (3, 4) becomes (54, 72). The lower bound avoids a
    // division by zero when there is no direction.
    Input::MoveTo(1, middle + push * (90 / std::max(Length(push), 0.01f)));
  }
  void Hold(const char* button, bool isHeld, int finger) {
    // Sends only changes, so a held button gets one press and one release.
    if (m_Held[finger] == isHeld) return;
    m_Held[finger] = isHeld;
    isHeld ? Input::Press(finger, Middle(Find(button))) : Input::Release(finger);
  }
  void LetGo() {
    for (int finger = 1; finger < 5; ++finger)
      if (std::exchange(m_Held[finger], false)) Input::Release(finger);
  }

  std::array<bool, 5> m_Held{};
  int m_Beat = 0;
};

}  // namespace game
