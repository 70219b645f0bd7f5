/*
 * Lets a key work the virtual aim stick. Key down presses the aim button, Push then writes the two
 * axes every frame from the way the player runs, and key up either releases the button, which
 * counts as meant, or cancels it. Disabling cancels too.
 */
#include "match/presentation/hud/controls/AimKey.h"

#include "engine/input/Joystick.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(AimKey);

namespace {

constexpr float kReach = 0.55f;  // of the stick's: beyond it the ball flies over the goal

}  // namespace

void AimKey::OnCreate() {
  VirtualInput::Register(&m_Aims);
  for (VirtualAxis* axis : {&m_Right, &m_Ahead}) VirtualInput::Register(axis);
  Input::OnKey->Add(this, &AimKey::OnKey);
}

void AimKey::OnKey(Key key, bool isDown) {
  if (key != Key('j') || !IsActiveAndEnabled()) return;
  // Handled before the test for typing, so a key pressed in play is let go even if a text field
  // has the keyboard by then.
  if (!isDown) return Release(!Input::WasTaken() && !Get<Joystick>()->IsSlip(m_PressedAt));
  if (Input::IsTyping()) return;
  m_PressedAt = Clock::Real();
  m_Aims.Press();
  Push();
}

void AimKey::Push() {
  const Vector2 run(VirtualInput::Axis("horizontal"), VirtualInput::Axis("vertical"));
  // Standing still keeps the last way. Running at (0, 0.5) gives the way (0, 1) and, while the
  // button is pressed, the aim (0, 0.55).
  if (run != Vector2()) m_Way = Normalized(run);
  const Vector2 aim = m_Aims.IsPressed ? m_Way * kReach : Vector2();
  m_Right.Value = aim.x;
  m_Ahead.Value = aim.y;
}

void AimKey::Release(bool isMeant) {
  isMeant ? m_Aims.Release() : m_Aims.Cancel();
  m_Right.Value = m_Ahead.Value = 0;
}

}  // namespace game
