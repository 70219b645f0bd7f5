/*
 * Runs a bot's errand of fetching something and taking it elsewhere, as one coroutine that
 * Relocate starts or replaces. Carry walks up to the target, tries to lift it, then walks to
 * Destinition, and ends in Break or in a fresh start. Target may be gone after a wait, so
 * HoldsTarget and the loops that use it test it anew.
 */
#include "match/bots/AI_Relocate.h"

#include "engine/world/Object.h"
#include "foundation/time/OnceAMinute.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"

namespace game {
namespace {

// Nothing is wrong: a victim's body is switched off with him.
void LogInactive(const Component& target) {
  static PerWorld<OnceAMinute> s_Line;
  if (s_Line->IsDue()) Log::Info("The target relocate object is not active " + target.Name());
}

}  // namespace

void AI_Relocate::Relocate(Component* target, Vector3 destinition) {
  // An inactive target changes nothing: the errand under way goes on. Null passes through and ends
  // it.
  if (target && !target->GetObject()->IsActiveInHierarchy()) return LogInactive(*target);
  Target = target;
  Destinition = destinition;
  State = RelocateState::Idle;
  // A coroutine stopped in the middle of a lift can't release the button itself.
  if (m_Manager && m_Manager->hero) Bot().Input->Lift.Set(false);
  m_Current.Stop();
  if (target) m_Current.Start(Carry());
}

void AI_Relocate::Break() {
  // Relocate doesn't touch the movement, so the walking is ended here.
  m_Manager->Movement->SetFollowTarget(nullptr);
  m_Manager->Movement->UnsetDestination();
  Relocate(nullptr, Destinition);
}

bool AI_Relocate::HoldsTarget() const {
  if (!Target) return false;
  auto* wanted = dynamic_cast<BodyPartController*>(Target.Get());
  for (HandSide side : {HandSide::Left, HandSide::Right}) {
    BodyParts::Grip grip = Bot().Body->GripOf(side);
    if (!grip.holds) continue;
    auto* part = dynamic_cast<BodyPartController*>(grip.component.Get());
    // Any part of the same hero will do; other things are matched by transform.
    if (wanted && part && part->hero == wanted->hero) return true;
    if (grip.component && grip.component->GetTransform() == Target->GetTransform()) return true;
    if (grip.object && grip.object->GetTransform() == Target->GetTransform()) return true;
  }
  return false;
}

Routine AI_Relocate::Carry() {
  State = RelocateState::Chasing;
  co_await Approach();
  // With 0 retries it walks on without having to hold anything.
  if (m_Manager->settings->relocateLiftUpRetries > 0) {
    co_await LiftUp();
    if (!HoldsTarget()) {
      Break();
      co_return;
    }
  }
  State = RelocateState::Relocating;
  AI_Movement& movement = *m_Manager->Movement;
  movement.SetDestination(Destinition);
  while (movement.HasDestination && movement.TimeElapsed() < m_Manager->settings->relocateTimeLimit && Target &&
         Target->GetObject()->IsActiveInHierarchy()) {
    // Stuck: it lets go and begins again from Chasing, so the time limit starts anew too.
    if (movement.StuckTimeElapsed() > 1.1) {
      Bot().Input->Lift.Set(false);
      co_await Seconds(0.3);
      if (Target) Relocate(Target.Get(), Destinition);
      co_return;
    }
    co_await Seconds(0.1);
  }
  Break();
}

Routine AI_Relocate::Approach() {
  AI_Movement& movement = *m_Manager->Movement;
  if (!Target || Length(Target->GetTransform()->Position() - Breast()) <= 1) co_return;
  movement.SetFollowTarget(Target->GetTransform());
  while (movement.HasDestination && movement.DistanceSqr() > 1 &&
         movement.TimeElapsed() < m_Manager->settings->relocateTimeLimit)
    co_await NextFrame();
}

// The bot reaches for the thing a few times, each time leaning into it.
Routine AI_Relocate::LiftUp() {
  // Three failed tries take 3 * 0.3 + 2 * 0.15 = 1.2 seconds. After a success Lift stays set for
  // the way.
  for (int left = m_Manager->settings->relocateLiftUpRetries; left > 0; --left) {
    Bot().Input->Lift.Set(true);
    for (double end = Clock::Now() + 0.3; Clock::Now() < end && Target;) {
      m_Manager->Movement->Head(Target->GetTransform()->Position() - Bot().Body->AnchorSphere.Position());
      co_await NextFrame();
    }
    if (HoldsTarget()) co_return;
    Bot().Input->Lift.Set(false);
    if (left > 1) co_await Seconds(0.15);
  }
}

}  // namespace game
