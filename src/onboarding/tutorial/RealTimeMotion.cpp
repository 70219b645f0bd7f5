/*
 * Sets the scale from the real time since it was enabled: first a pop up to full size, with a sine
 * wave on top.
 */
#include "onboarding/tutorial/RealTimeMotion.h"

#include "engine/motion/Ease.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(RealTimeMotion);

void RealTimeMotion::OnEnabled() {
  m_Since = Clock::Real();
  // Sets the starting scale at once, before a frame can show the old one.
  OnLateFrame();
}

void RealTimeMotion::OnLateFrame() {
  const float elapsed = float(Clock::Real() - m_Since);
  // With the defaults it starts at 0.6, overshoots and settles at 1 after 0.25 s. A duration of 0
  // skips the division.
  const float pop = elapsed < popDuration ? std::lerp(popFrom, 1.f, Evaluate(Ease::OutBack, elapsed / popDuration)) : 1;
  const float swell = beat * std::sin(2 * std::numbers::pi_v<float> * beatsPerSecond * elapsed);
  GetTransform()->SetLocalScale(Vector3(pop + swell));
}

}  // namespace game
