#pragma once

#include "engine/canvas/Graphic.h"
#include "foundation/core/Engine.h"

namespace game {

// Gives several graphics another look at once.
class UIMaterialSwapper : public Component {
  DESCRIBED(UIMaterialSwapper, Component)

 public:
  FIELD(swapGraphics, List<Ref<Graphic>>);
  FIELD(materials, List<Ref<Material>>);

  CALLABLE(SwapMaterial, int) void SwapMaterial(int idx);  // negative: their usual one
};

// The first of them while the button beside it can't be pressed.
class UIUnclickableMaterialSwapper : public UIMaterialSwapper {
  DESCRIBED(UIUnclickableMaterialSwapper, UIMaterialSwapper)

 public:
  void OnCreate() override;
};

}  // namespace game
