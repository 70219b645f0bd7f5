/*
 * Carries a handle from one end of a path to the other and lets it rest there. A hero's entry or a
 * long idle time leads to Play, which picks the direction; each physics step then calls Advance
 * until the end is reached and the state is Idle again.
 */
#include "match/rules/arena/rides/ZiplineCarriage.h"

#include "engine/physics/Path.h"
#include "engine/physics/RigidBody.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/rules/Hero_VolumeTrigger.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(ZiplineCarriage);

void ZiplineCarriage::OnCreate() {
  stateChangeTimestamp = Clock::Now();
  targetPoint = carriagePath->Point(timeNormalized, Path::Unit::Normalized);
  Get<Hero_VolumeTrigger>()->OnEnter.Add(this, [this](Hero*) {
    if (m_state != ZiplineState::Idle) return;
    if (delay < 0.05f) return Play();
    // Several heroes can enter during the delay and each schedules a call; Play checks the state
    // again, so the later ones do nothing while the handle runs.
    TaskMaster::AddDelayed({this, &ZiplineCarriage::Play}, delay);
  });
}

void ZiplineCarriage::SetState(ZiplineState state) {
  if (std::exchange(m_state, state) != state) stateChangeTimestamp = Clock::Now();
}

void ZiplineCarriage::Play() {
  if (m_state != ZiplineState::Idle) return;
  SetState(timeNormalized > 0.5f ? ZiplineState::PlayingBackwards : ZiplineState::PlayingForward);
  Mechanism::PlayForAll(runSfx, targetPoint);
}

void ZiplineCarriage::OnPhysicsStep() {
  if (Mechanism::IsShownOnly()) return;
  if (m_state != ZiplineState::Idle)
    Advance();
  else if (Clock::Now() - stateChangeTimestamp > maxIdleDuration)
    Play();
  handleRigid->MoveTo(targetPoint);
}

void ZiplineCarriage::Advance() {
  const float end = m_state == ZiplineState::PlayingForward ? 1 : 0;
  timeNormalized = MoveTowards(timeNormalized, end, float(kStep) / duration);
  if (Approximately(timeNormalized, end)) SetState(ZiplineState::Idle);
  // On the way back the curve is read from 1 down to 0, so the handle passes the same places in
  // reverse.
  targetPoint = carriagePath->Point(speedOverTime.Evaluate(timeNormalized), Path::Unit::Normalized);
}

}  // namespace game
