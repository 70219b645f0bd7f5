#pragma once

#include "engine/base/Curve.h"
#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class BananagunFX;

// A banana as it is seen to fly: after its victim's head, or up to what is in the way. The host decides what it does.
class BananagunProjectile : public Component {
  DESCRIBED(BananagunProjectile, Component)

 public:
  void Init(BananagunFX* fx);
  void Shoot(Vector3 startPosition, const Ref<Transform>& target);

  void OnLateFrame() override;

 private:
  void UpdateTransform(float t);
  void Finish();

  FIELD(scaleOverTime, Curve) = Curve::Constant(1);
  FIELD(ricochetSfx, SoundIdentityReferenceArray);

  Ref<BananagunFX> superFX;
  Vector3 startPos, endPos;
  Ref<Transform> endPosTarget;  // none when it is blocked
  double shotTime = 0;          // game time
  float flightDuration = 0;
  Vector3 initialScale{1};
};

}  // namespace game
