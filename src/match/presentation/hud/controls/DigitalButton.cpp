/*
 * Passes touches on to a virtual button. Press and Release set the colour each time, but raise
 * their events only if the virtual button says that something changed. Enabling registers it and
 * starts from the released state; disabling lets go and unregisters it.
 */
#include "match/presentation/hud/controls/DigitalButton.h"

namespace game {

REGISTER(DigitalButton);

void DigitalButton::OnPointerDown(const PointerData*) {
  if (isToggle && IsPressed())
    Release();
  else
    Press();
}

void DigitalButton::OnPointerUp(const PointerData*) {
  if (!isToggle) Release();
}

bool DigitalButton::Press() {
  if (graphic) graphic->color = pressedColor;
  if (!VirtualButton || !VirtualButton->Press()) return false;
  onPressed.RaiseGuarded();
  return true;
}

bool DigitalButton::Release() {
  if (graphic) graphic->color = normalColor;
  if (!VirtualButton || !VirtualButton->Release()) return false;
  onReleased.RaiseGuarded();
  return true;
}

void DigitalButton::OnEnabled() {
  // Made once and kept, so the address given to VirtualInput stays the same through later
  // enablings.
  if (!VirtualButton) VirtualButton.emplace(button);
  VirtualInput::Register(&*VirtualButton);
  if (!graphic) graphic = Get<Graphic>();
  Release();
}

void DigitalButton::OnDisabled() {
  // Goes straight to the virtual button: neither onReleased nor an override of Release runs. The
  // colour is reset at the next enabling.
  VirtualButton->Release();
  VirtualInput::Unregister(&*VirtualButton);
}

}  // namespace game
