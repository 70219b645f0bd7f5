#include "ui/core/Clickable.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(Clickable);

void Clickable::SetInteractable(bool value) {
  if (std::exchange(m_Interactable, value) != value) (value ? onInteractable : onUninteractable).RaiseGuarded();
}

void Clickable::OnSubmit(const PointerData*) {
  if (!m_Interactable || LastClickTime() > Clock::Real() - intervalBetweenClicks) return;
  SetLastClickTime(Clock::Real());
  Press();
}

}  // namespace game
