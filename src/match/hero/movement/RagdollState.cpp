/*
 * Holds the hero's state, passes each change on to the health status, and firms or slackens the
 * body step by step.
 */
#include "match/hero/movement/RagdollState.h"

#include "engine/base/Numbers.h"
#include "engine/world/Clock.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"

namespace game {

void RagdollState::SetState(HeroState state) {
  // Setting the same state again mustn't restart the timestamp, from which ReviveTeammatesAction
  // counts.
  if (state == m_state) return;
  prevFrameState = m_state;
  m_state = state;
  stateChangeTimestamp = Clock::Now();
  hero.Status->SetHealthState(state == HeroState::Dead          ? HealthState::Dead
                              : state == HeroState::Unconscious ? HealthState::Unconscious
                                                                : HealthState::Healthy);
}

void RagdollState::Update() {
  // From 0.1 it takes five steps to be firm: 0.3, 0.5, 0.7, 0.9, 1.
  if (m_state == HeroState::Stand || m_state == HeroState::Walk)
    appliedForce = Clamp01(appliedForce + 0.2f);
  else
    appliedForce = movement.walking->isOnGround ? 0.1f : 0.5f;
  prevFrameState = m_state;
}

}  // namespace game
