#include "ui/core/Clickable.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(Clickable);

void Clickable::SetInteractable(bool value) {
  if (std::exchange(m_Interactable, value) != value) (value ? onInteractable : onUninteractable).RaiseGuarded();
}

void Clickable::OnSubmit(const PointerData*) {
  // The tap may have waited since the former frame began, and then it was for what was shown before.
  const double pressed = Clock::Real() - (intervalBetweenClicks > 0 ? Clock::RealDelta() : 0);
  if (!m_Interactable || LastClickTime() > pressed - intervalBetweenClicks) return;
  SetLastClickTime(Clock::Real());
  Press();
}

}  // namespace game
