/*
 * Sweeps the sensor's two balls one after the other and tells of the first hit outside its own
 * root, or of a miss.
 */
#include "foundation/physics/SphereCastCollider.h"

namespace game {

REGISTER(SphereCastCollider);

void SphereCastCollider::OnCheck() {
  CheckSray(sray);
  CheckSray(srayOpposite);
  layerMaskFilter.reset();
}

void SphereCastCollider::CheckSray(SRay& ray) {
  if (ray.maxDistance <= 0) return;
  constexpr int kMostCasts = 32;
  constexpr float kLeastStep = 0.001f;
  const Transform& own = *GetTransform();
  Vector3 from = own.ToWorld(ray.origin), direction = Normalized(own.DirectionToWorld(ray.direction));
  for (int i = 0; i < kMostCasts; ++i) {
    if (!ray.SphereCast(from, direction, layerMaskFilter.value_or(layerMask), triggerInteraction) ||
        ray.hit.transform->Root() != own.Root())
      return Tell(ray);
    // Restarts just behind the own part: a hit at 10 moves on by 10.01, one at 0 still by 0.001.
    from += direction * std::max(ray.hit.distance * 1.001f, ray.hit.distance + kLeastStep);
  }
}

}  // namespace game
