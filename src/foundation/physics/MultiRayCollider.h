#pragma once

#include "foundation/physics/RayCollider.h"

namespace game {

// As long as the sensor's list of rays: first those that are reported, then blank ones without hits.
template <class T>
using Heap = List<T>;

// A sensor with many rays. A listener gets all that changed alike in one check.
class MultiRayCollider : public RayCollider<Heap<CRay>> {
  DESCRIBED(MultiRayCollider, RayCollider<Heap<CRay>>)

 public:
  FIELD(crays, List<CRay>);
  std::optional<LayerMask> layerMaskFilter;  // in place of layerMask, for the next check only

  void ResetHits();  // what is hit next counts as new

 protected:
  void OnCheck() override;
  virtual bool ShouldSkip(int idx) const { return false; }  // leaves that ray as it is this time

 private:
  Heap<CRay> m_Enter, m_Stay, m_Exit;  // kept for their memory
};

// Casts only every so many rays in each check (or all but those), others each time.
class MaskShuffledRayCollider : public MultiRayCollider {
  DESCRIBED(MaskShuffledRayCollider, MultiRayCollider)

 public:
  FIELD(includeEveryN, bool) = true;
  FIELD(skipEveryN, int) = 3;

 protected:
  void OnCheck() override;
  bool ShouldSkip(int idx) const override;

 private:
  int m_Offset = 0;
};

// Turns its object to aim its rays.
class RotateableRayCollider : public MultiRayCollider {
  DESCRIBED(RotateableRayCollider, MultiRayCollider)

 public:
  void SetDirection(Vector3 worldDirection);
};

}  // namespace game
