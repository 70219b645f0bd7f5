/*
 * Plays the manager of match servers for a single one: SetReady leads from Scheduled to Ready, and
 * a planned match then to Allocated. Change is the one place that sets the state and raises the
 * event.
 */
#include "services/LocalFleet.h"

#include "engine/base/Environment.h"
#include "engine/base/Json.h"
#include "engine/world/WorldSettings.h"

namespace services {

REGISTER(FleetAllocation);

Fleet& Fleet::Inst() { return *LocalFleet::Current; }

LocalFleet::LocalFleet() {
  // The command line comes before the environment. If the text can't be read as an allocation,
  // nothing is planned.
  Text plan = engine::WorldSettings::Current->ArgumentAfter("-allocate");
  if (plan.IsEmpty()) plan = engine::Environment("MATCH_ALLOCATION");
  if (!plan.IsEmpty()) engine::Guard("the planned match", [&] { m_Planned = engine::FromJson<FleetAllocation>(plan); });
}

void LocalFleet::Allocate(FleetAllocation allocation) {
  // Set before the state changes, since listeners read Allocation() when they hear of Allocated.
  m_Allocation = std::move(allocation);
  Change(State::Allocated);
}

void LocalFleet::SetReady() {
  Reply("SetReady", [this](const Text& error) {
    if (!error.IsAbsent() || m_State != State::Scheduled) return;
    Change(State::Ready);
    // Later, so that the event for Ready is over before the one for Allocated begins.
    if (m_Planned) Later(0, [this] { Allocate(*m_Planned); });
  });
}

void LocalFleet::Shutdown() {
  Reply("Shutdown", [this](const Text& error) {
    if (error.IsAbsent()) Change(State::Shutdown);
  });
}

void LocalFleet::Change(State state) {
  if (m_State == state) return;
  m_State = state;
  OnStateChanged.RaiseGuarded(state);
}

}  // namespace services
