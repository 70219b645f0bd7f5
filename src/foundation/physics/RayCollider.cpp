/*
 * Paces a sensor's checks by frame time while it is active and not idle.
 */
#include "foundation/physics/RayCollider.h"

#include "engine/world/Random.h"

namespace game {

REGISTER(CRay);
REGISTER(SRay);
REGISTER(RaySensor);

void RaySensor::OnCreate() { m_TimeRandomOffset = Random::Float(0, 1 / float(updateRate)); }

void RaySensor::OnEachFrame() {
  if (!isActive) return;
  if (m_IdleTime > 0) {
    m_IdleTime -= Clock::Delta();
    return;
  }
  double now = Clock::Now() - m_TimeRandomOffset;
  if (m_LastCheckTime >= now - 1.0 / updateRate) return;
  OnCheck();
  // Counting from now means a long frame causes one check, with none made up later.
  m_LastCheckTime = now;
}

}  // namespace game
