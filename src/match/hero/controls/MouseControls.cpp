/*
 * Feeds the mouse into virtual buttons and axes, which other code reads by their names. Button
 * events press and release as they come in, while the aim is worked out anew each frame from the
 * pointer's place and the camera. With the right button up, both axes rest at zero.
 */
#include "match/hero/controls/MouseControls.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Graphic.h"
#include "engine/graphics/Camera.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"

namespace game {

REGISTER(MouseControls);

namespace {

constexpr int kMouse = 0;
constexpr float kFullAim = 8;  // from the hero: as far as the strongest strike's path leads

Vector2 Flat(Vector3 v) { return Normalized(Vector2(v.x, v.z)); }

}  // namespace

void MouseControls::OnCreate() {
  for (VirtualButton* button : {&m_Hit, &m_Aims}) VirtualInput::Register(button);
  for (VirtualAxis* axis : {&m_Right, &m_Ahead}) VirtualInput::Register(axis);
  Input::OnPointer->Add(this, &MouseControls::OnPointer);
  Input::OnKey->Add(this, &MouseControls::OnKey);
}

void MouseControls::OnPointer(const PointerEvent& event) {
  if (event.id != kMouse || event.kind == PointerEvent::Move) return;
  // Releasing counts wherever the pointer is, or a hit begun beside a graphic and ended on it
  // would stay pressed.
  if (event.kind != PointerEvent::Down)
    m_Hit.Release();
  else if (!Canvas::GraphicAt(event.position))
    m_Hit.Press();
}

void MouseControls::OnKey(Key key, bool isDown) {
  if (key != Key::RightMouse) return;
  // Input that was taken cancels the aim, and NetworkInput::FollowAim then centres it instead of
  // shooting.
  if (isDown)
    m_Aims.Press();
  else
    Input::WasTaken() ? m_Aims.Cancel() : m_Aims.Release();
}

void MouseControls::OnEachFrame() {
  const Vector2 aim = m_Aims.IsPressed ? Aim() : Vector2();
  m_Right.Value = aim.x;
  m_Ahead.Value = aim.y;
}

Vector2 MouseControls::Aim() const {
  Ref<Camera> camera = Camera::MainOrAny();
  Ref<PlayerData> record = Get<NetworkPlayer>()->Data();
  Ref<NetworkCharacter> character = record ? record->Character() : nullptr;
  if (!camera || !character) return {};
  const Vector3 hero = character->Hero()->Syncher()->RenderRig->pelvis->Position();
  const Ray ray = camera->ScreenRay(Input::Primary().position);
  float distance = 0;
  if (!Plane{.point = hero}.Hit(ray, distance)) return {};
  const Vector3 offset = ray.At(distance) - hero;
  // The strength grows with the distance: 4 units away gives 0.5, and 8 or more give 1.
  const Vector2 way = Flat(offset) * std::min(Length(offset) / kFullAim, 1.0f);
  // Measured along the camera's level directions, so pushing ahead means away from the viewer.
  // Both are normalized, so the camera's tilt doesn't weaken the aim.
  return {Dot(way, Flat(camera->GetTransform()->Right())), Dot(way, Flat(camera->GetTransform()->Forward()))};
}

}  // namespace game
