/*
 * Shifts and fades what is drawn, from the time set on enabling until the duration has passed.
 */
#include "ui/widgets/UIEntrance.h"

#include "engine/motion/Ease.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(UIEntrance);

namespace {

constexpr float kLongestDelay = 0.3f;  // s, however long the list

}  // namespace

void UIEntrance::OnEnabled() {
  CanvasPart::OnEnabled();
  // With a stagger of 0.05, index 3 waits 0.15 s, and index 10 waits 0.3 s instead of 0.5.
  m_Start = Clock::Real() + std::min(stagger * float(GetTransform()->SiblingIndex()), kLongestDelay);
}

void UIEntrance::Enter(CanvasState& state) const {
  if (Clock::Real() >= m_Start + duration) return;
  float part = std::max(float(Clock::Real() - m_Start) / duration, 0.0f);
  Vector2 way = from * (1 - Evaluate(Ease::OutBack, part));
  const auto& pose = GetRect()->WorldMatrix();
  state.shift += Vector3(pose.x) * way.x + Vector3(pose.y) * way.y;
  // Fully opaque after 40% of the duration.
  state.tint.a *= std::min(part * 2.5f, 1.0f);
}

}  // namespace game
