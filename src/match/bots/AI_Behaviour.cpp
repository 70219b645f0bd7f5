/*
 * Runs a bot's decisions as a state machine: SetState finishes one state and starts the next, and
 * null stands for idle. An action from outside gets a state of its own, which lasts as long as the
 * action runs.
 */
#include "match/bots/AI_Behaviour.h"

#include "match/bots/AI_Actions.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"

namespace game {

void AI_BehaviourBase::StartAction(Routine action) { m_Manager->Actions->StartAction(std::move(action)); }

AI_Controller& AI_State::Manager() const { return *Behaviour.Manager(); }
void AI_State::Enter() { Behaviour.SetState(this); }
void AI_State::Leave() { Behaviour.SetState(nullptr); }
void AI_State::StandStill() {
  Manager().Movement->SetFollowTarget(nullptr);
  Manager().Movement->UnsetDestination();
}

void AI_CoroutineAction::Update() {
  if (!Manager().Actions->IsRunning()) Leave();
}
void AI_CoroutineAction::Finish() { Manager().Actions->StopAction(); }

void AI_Behaviour::OnInitialize() {
  updateFrequency = 1 / 15.0;
  SetState(nullptr);
}

// A state's start may lead to the next one at once.
void AI_Behaviour::SetState(AI_State* state) {
  if (!state) state = &Idle();
  if (state == m_State) return;
  if (m_State) m_State->Finish();
  // Set before Start, because Start may call SetState itself, and that must finish the right
  // state.
  m_State = state;
  state->Start();
}

void AI_Behaviour::StartAction(Routine action) {
  if (!m_Manager->IsHealthy()) return;  // first it gets up
  // The state comes first: the old state's Finish could otherwise disturb the new action.
  SetState(&m_CoroutineAction);
  AI_BehaviourBase::StartAction(std::move(action));
}

}  // namespace game
