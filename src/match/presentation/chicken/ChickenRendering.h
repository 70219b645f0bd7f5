#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Renderer;
}

namespace game {

class ChickenObject;
class SingleRayCollider;

// A ring on the ground below a chicken that is to be had.
class ChickenRendering : public Component {
  DESCRIBED(ChickenRendering, Component)

 public:
  FIELD(highlightCircle, Ref<Renderer>);
  FIELD(shadow, Ref<SingleRayCollider>);
  FIELD(chicken, Ref<ChickenObject>);

  bool IsNearGround() const;

  void OnEachFrame() override;
};

}  // namespace game
