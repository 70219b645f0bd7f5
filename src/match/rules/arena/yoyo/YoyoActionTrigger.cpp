/*
 * Turns the cycle of a YoyoRigidbody into an in-range flag that can open links, and lets heroes
 * drive such a mechanism. State and normalized time arrive by event, while elapsed time is polled
 * per frame; the three handlers end in SetInRange, which passes on changes only. YoyoVolumeTrigger
 * works the other way round: heroes who enter or leave make it call the mechanism.
 */
#include "match/rules/arena/yoyo/YoyoActionTrigger.h"

#include "engine/navigation/NavLink.h"
#include "engine/world/Object.h"
#include "foundation/core/Flags.h"
#include "match/hero/Hero.h"
#include "match/rules/Hero_VolumeTrigger.h"
#include "match/rules/arena/yoyo/YoyoRigidbody.h"

namespace game {

REGISTER(YoyoActionTrigger);
REGISTER(YoyoMeshLink);
REGISTER(YoyoVolumeTrigger);

namespace {

bool IsWithin(Vector2 range, float value) { return range.x <= value && value <= range.y; }

}  // namespace

void YoyoActionTrigger::OnCreate() {
  if (!controller) controller = GetInChildren<YoyoRigidbody>();
  if (targetMethod == TargetMethod::YoYoState) controller->OnStateChanged.Add(this, &YoyoActionTrigger::OnStateChanged);
  if (targetMethod == TargetMethod::NormalizedTime)
    controller->OnNomalizedTimeChanged.Add(this, &YoyoActionTrigger::OnNormalizedTimeChanged);
}

void YoyoActionTrigger::OnEachFrame() {
  // A server that stops takes the mechanism away, and leaves what lies beside it.
  if (targetMethod == TargetMethod::ElapsedTime && controller) OnElapsedTimeChanged(controller->ElapsedTime());
}

// Comparing with reversed flips the result: a state among the targets gives true, but with
// reversed set, true != true gives false.
void YoyoActionTrigger::OnStateChanged(YoYoState state) { SetInRange(IsFlagSet(targetStates, state) != reversed); }
void YoyoActionTrigger::OnNormalizedTimeChanged(float time) { SetInRange(IsWithin(normalizedTime, time) != reversed); }
void YoyoActionTrigger::OnElapsedTimeChanged(float time) { SetInRange(IsWithin(elapsedTime, time) != reversed); }

void YoyoActionTrigger::SetInRange(bool value) {
  if (std::exchange(m_inRange, value) != value) OnInRangeChanged(value);
}

void YoyoMeshLink::OnCreate() {
  YoyoActionTrigger::OnCreate();
  // SetInRange reports only changes, so without this call the links would keep their own settings
  // until the first one.
  OnInRangeChanged(InRange());
}

void YoyoMeshLink::OnInRangeChanged(bool inRange) {
  for (const Ref<NavLink>& link : offLinks) link->activated = inRange;
  for (const Ref<NavLink>& link : navLinks) link->SetEnabled(inRange);
}

// With two heroes inside, the first to leave already performs the exit action.
void YoyoVolumeTrigger::OnCreate() {
  trigger->OnEnter.Add(this, [this](Hero*) { Perform(onEnterAction); });
  trigger->OnExit.Add(this, [this](Hero*) { Perform(onExitAction); });
}

void YoyoVolumeTrigger::Perform(TriggerAction action) {
  if (action == TriggerAction::Play) yoyo->Play();
  if (action == TriggerAction::Stop) yoyo->Stop();
  if (action == TriggerAction::StopDeferred) yoyo->StopDeferred();
}

}  // namespace game
