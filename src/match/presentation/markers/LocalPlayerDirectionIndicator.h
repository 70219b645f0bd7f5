#pragma once

#include "match/presentation/markers/FollowHeroBone.h"

namespace game {

class SpriteShadowProjector;

// An arrow on the ground, on the side of the hero to which the stick steers it.
class LocalPlayerDirectionIndicator : public FollowHeroBone {
  DESCRIBED(LocalPlayerDirectionIndicator, FollowHeroBone)

 public:
  void OnFirstFrame() override;
  void OnLateFrame() override;

 private:
  Vector3 Steering() const;

  FIELD(pointerDistance, float) = 0.5f;
  Ref<Transform> cameraTrans;
  Ref<SpriteShadowProjector> projector;
};

}  // namespace game
