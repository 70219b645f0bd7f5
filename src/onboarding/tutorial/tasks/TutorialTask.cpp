/*
 * Takes a tutorial step from Begin to Finish and sets off the steps that follow it. A plain task
 * runs while its flag is set, a CoroutineTutorialTask while it holds a handle, and both pass
 * through OnBegin and OnFinish.
 */
#include "onboarding/tutorial/tasks/TutorialTask.h"

#include "foundation/core/Flags.h"
#include "match/players/ModeEventsBase.h"
#include "onboarding/tutorial/TutorialManager.h"
#include "online/GameEvents.h"

namespace game {

REGISTER(TutorialTask);
REGISTER(CoroutineTutorialTask);

void TutorialTask::OnCreate() {
  if (IsFlagSet(whenToStart, WhenToStart::OnMatchStatusActive))
    ModeEventsBase::OnMatchStatusChange->Add(this, &TutorialTask::OnMatchStatusChange);
}

void TutorialTask::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status == MatchStatus::Active) Begin();
}

void TutorialTask::Begin() {
  if (IsStarted()) return;
  SetIsStarted(true);
  OnBegin();
}

void TutorialTask::OnBegin() {
  onStart.RaiseGuarded();
  onBeginSFX.Invoke();
}

void TutorialTask::Finish() {
  if (!IsStarted()) return;
  // The flag falls before OnFinish, so that a chain of next tasks which leads back here can begin
  // this one again.
  SetIsStarted(false);
  OnFinish();
}

void TutorialTask::OnFinish() {
  for (const Ref<TutorialTask>& task : nextTasks) task->Begin();
  onFinished.RaiseGuarded();
  if (logAnalyticsStepIndex > 0) GameEvents::OnTutorialStep->RaiseGuarded(logAnalyticsStepIndex);
  onFinishedSFX.Invoke();
  if (endTutorialWhenFinished) TutorialManager::Inst()->Finish(false);
}

// ---- With a routine

// The routine may finish the task, and even begin it anew, before its handle is known.
void CoroutineTutorialTask::Begin() {
  TutorialTask::Begin();
  if (current) return;
  // An empty handle already marks the task as started, so a Finish called by the routine during
  // Start takes effect.
  current.emplace();
  const int run = ++m_Runs;
  RoutineHandle routine = Start(Coroutine());
  // If the routine finishes and begins the task anew within Start, m_Runs has gone from 1 to 2.
  // The outer call then stops its own routine and leaves the newer handle alone.
  if (current && run == m_Runs)
    current = routine;
  else
    Stop(routine);
}

void CoroutineTutorialTask::Finish() {
  if (!current) return;
  Stop(*std::exchange(current, std::nullopt));
  OnFinish();
}

Routine CoroutineTutorialTask::Coroutine() { co_await NextFrame(); }

}  // namespace game
