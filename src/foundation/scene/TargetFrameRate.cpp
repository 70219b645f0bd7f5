/*
 * Sets the clock's frame rate once, on creation, from the field or else from the rate already in
 * force.
 */
#include "foundation/scene/TargetFrameRate.h"

#include "engine/world/Clock.h"

namespace game {

REGISTER(TargetFrameRate);

void TargetFrameRate::OnCreate() {
  int rate = setTargetFrameRate > 0 ? setTargetFrameRate : Clock::FrameRate();
  // The minimum is applied last and wins over a smaller maximum. With -1 and a clock at 120, the
  // default bounds give 60.
  Clock::SetFrameRate(std::max(std::min(rate, maxAllowedTargetFrameRate), minAllowedTargetFrameRate));
}

}  // namespace game
