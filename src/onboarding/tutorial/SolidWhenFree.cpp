/*
 * Switches the box off when enabled, then asks Mechanism about its place until that is free, and
 * switches it on again.
 */
#include "onboarding/tutorial/SolidWhenFree.h"

#include "engine/physics/Collider.h"
#include "match/rules/arena/Mechanism.h"

namespace game {

REGISTER(SolidWhenFree);

Routine SolidWhenFree::Harden() {
  Ref<BoxCollider> box = Get<BoxCollider>();
  box->SetEnabled(false);
  // Measured once, so the object should stay where it appeared.
  const Bounds place{GetTransform()->ToWorld(box->center), box->size / 2};
  co_await Until([&] { return Mechanism::IsPlaceFree(place); });
  box->SetEnabled(true);
}

}  // namespace game
