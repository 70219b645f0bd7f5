#pragma once

#include "foundation/core/AutorefMono.h"

namespace engine {
class Renderer;
}

namespace game {

class ChickenObject;
class SingleRayCollider;

// A ring on the ground below a chicken that is to be had.
class ChickenRendering : public AutorefMono {
  DESCRIBED(ChickenRendering, AutorefMono)

 public:
  FIELD(highlightCircle, Ref<Renderer>);
  FIELD(shadow, Ref<SingleRayCollider>);
  FIELD(chicken, Ref<ChickenObject>);

  bool IsNearGround() const;

  void OnEachFrame() override;
};

}  // namespace game
