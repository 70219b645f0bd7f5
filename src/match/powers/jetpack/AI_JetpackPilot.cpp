#include "match/powers/jetpack/AI_JetpackPilot.h"

#include "engine/physics/Physics.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"
#include "match/powers/PowerTools.h"
#include "match/powers/jetpack/Jetpack.h"

namespace game {

AI_JetpackPilot::AI_JetpackPilot(Jetpack& jetpack) : m_Jetpack(&jetpack) {
  updateFrequency = 0;  // each frame, as it holds the stick against its feet's will
  m_LastGround = jetpack.Hero()->LiveBreastPosition();
}

Vector3 AI_JetpackPilot::Way() const { return Normalized(Vector3(Bot().Input->Horizontal, 0, Bot().Input->Vertical)); }

bool AI_JetpackPilot::HasGround(Vector3 below, RayHit& ground) const {
  constexpr float kDeepestStep = 3;
  const float depth = below.y - m_LastGround.y + kDeepestStep;
  return depth > 0 && PowerTools::FindGround(below, depth, ground);
}

void AI_JetpackPilot::Use() {
  RayHit ground;
  for (float ahead : {1, 2, 3})
    if (!HasGround(Breast() + Way() * ahead, ground)) return;
  AI_SuperpowerPerSecond::Use();
}

void AI_JetpackPilot::OnUpdate() {
  constexpr float kAhead = 1;
  AI_SuperpowerPerSecond::OnUpdate();
  RayHit ground;
  const bool isOverGround = HasGround(Breast(), ground);
  if (isOverGround) m_LastGround = ground.point;
  if (!m_Jetpack || !m_Jetpack->Ignited() || (isOverGround && HasGround(Breast() + Way() * kAhead, ground))) {
    if (std::exchange(m_HoldsStick, false)) Steer({});  // its feet touch it only when they have somewhere to go
    return;
  }
  // It sinks where it is, or from where it has come.
  m_HoldsStick = true;
  Steer(isOverGround ? Vector3() : Normalized((m_LastGround - Breast()) * Vector3(1, 0, 1)));
  if (isOverGround) Bot().Input->Super.Set(false);
}

void AI_JetpackPilot::Steer(Vector3 way) {
  Bot().Input->Horizontal = way.x;
  Bot().Input->Vertical = way.z;
}

}  // namespace game
