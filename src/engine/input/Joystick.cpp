/*
 * Turns the place of one finger into two virtual axes and a button. OnPointerDown claims the
 * pointer, OnDrag follows it, and OnPointerUp frees it and centres the stick; other pointers are
 * passed over meanwhile.
 */
#include "engine/input/Joystick.h"

#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(Joystick);

void Joystick::OnEnabled() {
  m_Horizontal.Name = horizontalAxis;
  m_Vertical.Name = verticalAxis;
  m_Button.Name = button;
  VirtualInput::Register(&m_Horizontal);
  VirtualInput::Register(&m_Vertical);
  if (!button.IsEmpty()) VirtualInput::Register(&m_Button);
  m_ShownAt = Clock::Real();
}

void Joystick::OnDisabled() {
  // Without data this cancels the button and centres the axes, while they are still registered.
  OnPointerUp(nullptr);
  VirtualInput::Unregister(&m_Horizontal);
  VirtualInput::Unregister(&m_Vertical);
  VirtualInput::Unregister(&m_Button);
}

void Joystick::OnEachFrame() {
  if (!m_Pointer && button.IsEmpty()) LayRestingPointerOn(*GetObject());
}

void Joystick::SetPush(Vector2 push) {
  m_Horizontal.Value = push.x;
  m_Vertical.Value = push.y;
  if (knob) knob->SetLocalPosition(push * radius);
}

void Joystick::OnPointerDown(const PointerData* data) {
  if (!data || m_Pointer) return;
  m_Pointer = data->id;
  m_PressedAt = Clock::Real();
  m_Button.Press();
  OnDrag(data);
}

void Joystick::OnDrag(const PointerData* data) {
  if (!data || m_Pointer != data->id) return;
  Vector3 place = GetTransform()->ToLocal(Vector3(data->position));
  // With a radius of 100, a finger 30 to the right gives 0.3 and one 150 to the right gives 1. A
  // radius of 0 gives no push instead of a division by zero.
  SetPush(radius > 0 ? ClampLength(Vector2(place) / radius, 1) : Vector2());
}

bool Joystick::IsSlip(double pressedAt) const {
  constexpr double kTap = 0.2;  // s
  // With settling at 0.5, a press 0.3 s after the stick came is a slip if it ends within 0.2 s;
  // held longer, it counts.
  return pressedAt < m_ShownAt + settling && Clock::Real() < pressedAt + kTap;
}

void Joystick::OnPointerUp(const PointerData* data) {
  if (data && m_Pointer != data->id) return;
  m_Pointer.reset();
  const bool isTap = data && Distance(data->position, data->pressPosition) <= Input::TapReach();
  const bool isMeant = data && !data->isCanceled && !(isTap && IsSlip(m_PressedAt));
  isMeant ? m_Button.Release() : m_Button.Cancel();
  SetPush({});
}

}  // namespace engine
