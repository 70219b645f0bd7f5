#pragma once

#include "engine/base/Curve.h"
#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class TurretGunController;

// A turret's shot as it is seen to fly. The host decides what it does.
class TurretGunProjectile : public Component {
  DESCRIBED(TurretGunProjectile, Component)

 public:
  void Init(TurretGunController* gun);
  void Fire(Vector3 worldPosition, Vector3 directionNormalized);  // a miss: on until scenery is in the way
  void Fire(Vector3 worldPosition, const Ref<Transform>& target);

  void OnLateFrame() override;

 private:
  void Launch(Vector3 from, Vector3 to);
  void UpdateTransform(float t);
  void Finish();

  FIELD(scaleOverTime, Curve) = Curve::Constant(1);
  FIELD(fireSfx, SoundIdentityReferenceArray);

  Ref<TurretGunController> manager;
  Vector3 startPos, endPos;
  Ref<Transform> endPosTarget;
  struct {
    double launch = 0, arrival = 0;
  } timeline;  // game time
};

}  // namespace game
