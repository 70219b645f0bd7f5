/*
 * Plays a random sound where its ray meets something new, casting again only once the thing has
 * moved far enough.
 */
#include "match/presentation/sound/DynamicObjectSFX.h"

#include "match/net/Headless.h"

namespace game {

REGISTER(DynamicObjectSFX);

void DynamicObjectSFX::OnFirstFrame() {
  if (!EndsOnHeadless(this)) AddOnEnterListener(this);
}

void DynamicObjectSFX::OnCheck() {
  Vector3 place = GetTransform()->Position();
  // Squares are compared, 0.01 for a distance of 0.1. The first check passes, as no place is
  // stored yet.
  if (lastCheckedPos && LengthSquared(place - *lastCheckedPos) < checkWhenDistancePassed * checkWhenDistancePassed)
    return;
  lastCheckedPos = place;
  SingleRayCollider::OnCheck();
}

void DynamicObjectSFX::OnHitEnter(const CRay&) {
  constexpr double kSettling = 5;  // seconds in which an arena's things come to rest
  if (Clock::SinceSceneLoaded() > kSettling) onCollisionSfx.PlayRandom(GetTransform()->Position());
}

}  // namespace game
