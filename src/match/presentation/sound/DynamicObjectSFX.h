#pragma once

#include "foundation/physics/SingleRayCollider.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

// What is heard when a thing runs into something.
class DynamicObjectSFX : public SingleRayCollider, public IOnHitEnter<CRay> {
  DESCRIBED(DynamicObjectSFX, SingleRayCollider)

 public:
  FIELD(checkWhenDistancePassed, float) = 0.1f;
  FIELD(onCollisionSfx, SoundIdentityReferenceArray);

  void OnHitEnter(const CRay& ray) override;
  void OnFirstFrame() override;

 protected:
  void OnCheck() override;

 private:
  std::optional<Vector3> lastCheckedPos;
};

}  // namespace game
