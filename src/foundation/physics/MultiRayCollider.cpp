/*
 * Casts a sensor's rays, sorts them by whether a hit began, lasts or ended, and tells listeners
 * once for each group that has rays.
 */
#include "foundation/physics/MultiRayCollider.h"

namespace game {

REGISTER(MultiRayCollider);
REGISTER(MaskShuffledRayCollider);
REGISTER(RotateableRayCollider);

void MultiRayCollider::ResetHits() {
  for (CRay& ray : crays) ray.Clean();
}

void MultiRayCollider::OnCheck() {
  const Transform& own = *GetTransform();
  for (Heap<CRay>* heap : {&m_Enter, &m_Stay, &m_Exit}) heap->Clear();
  for (int i = 0; i < crays.Count(); ++i) {
    // A skipped ray keeps its hit state and is in no group, so its last change isn't reported
    // twice.
    if (ShouldSkip(i)) continue;
    CRay& ray = crays[i];
    ray.Raycast(own.ToWorld(ray.origin), own.DirectionToWorld(ray.direction), layerMaskFilter.value_or(layerMask),
                triggerInteraction);
    if (ray.HitEnter()) m_Enter.Add(ray);
    if (ray.HitStay()) m_Stay.Add(ray);
    if (ray.HitExit()) m_Exit.Add(ray);
  }
  layerMaskFilter.reset();

  auto fill = [this](Heap<CRay>& heap) {
    // Pads the group with blank rays to the sensor's count, but leaves an empty one empty so that
    // nobody is told.
    if (!heap.IsEmpty()) heap.Resize(crays.Count());
    return !heap.IsEmpty();
  };
  if (fill(m_Enter)) TellEnter(m_Enter);
  if (fill(m_Stay)) TellStay(m_Stay);
  if (fill(m_Exit)) TellExit(m_Exit);
}

// With skipEveryN at 3 and includeEveryN set, offset 0 casts rays 0, 3 and 6, and offset 1 casts
// 2, 5 and 8.
bool MaskShuffledRayCollider::ShouldSkip(int idx) const {
  bool isTurn = (idx + m_Offset) % std::max(skipEveryN, 1) == 0;
  return isTurn != includeEveryN;
}

void MaskShuffledRayCollider::OnCheck() {
  MultiRayCollider::OnCheck();
  m_Offset = (m_Offset + 1) % std::max(crays.Count(), 1);
}

void RotateableRayCollider::SetDirection(Vector3 worldDirection) {
  GetTransform()->LookAt(GetTransform()->Position() + worldDirection);
}

}  // namespace game
