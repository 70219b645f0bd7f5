/*
 * Runs one sinking as a routine: wait, go down, lose the collider, wait until the place is free,
 * come back. A contact on one of the target layers starts it, unless it has started already.
 */
#include "match/rules/arena/traps/WaterCollider.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/world/Object.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(WaterCollider);

void WaterCollider::OnCreate() {
  defaultPosition = GetTransform()->Position();
  rigid = Get<RigidBody>();
  coll = Get<Collider>();
}

void WaterCollider::OnContactBegin(const Contact& contact) {
  if (enumerator.IsStarted() || Mechanism::IsShownOnly()) return;
  if (targetLayers.Has(contact.otherObject->GetObject()->Layer())) enumerator.Start(Drown());
}

Routine WaterCollider::Drown() {
  // Taken while it still floats, since this is the place that must be free before it returns.
  const Bounds place = coll->Bounds();
  const double sinksAt = Clock::Now() + delay;
  co_await Seconds(delay);
  Mechanism::PlayForAll(drownSfx, defaultPosition);
  while (Clock::Now() < sinksAt + drownDuration) {
    // With the defaults, 1 s after sinking began the share is 0.5 and the platform is 0.5 lower.
    rigid->MoveTo(defaultPosition + drownedPosition * Clamp01(float(Clock::Now() - sinksAt) / drownDuration));
    co_await NextStep();
  }
  coll->SetEnabled(false);
  co_await Seconds(disabledDuration);
  while (!Mechanism::IsPlaceFree(place)) co_await NextFrame();
  rigid->MoveTo(defaultPosition);
  co_await NextStep();  // solid on its way up, it would throw whoever is above it
  coll->SetEnabled(true);
}

}  // namespace game
