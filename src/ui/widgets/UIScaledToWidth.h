#pragma once

#include "engine/canvas/LayoutPart.h"
#include "foundation/core/Engine.h"

namespace game {

// Drawn smaller or larger, with all that it holds, until it is as wide as what is around it.
class UIScaledToWidth : public LayoutPart {
  DESCRIBED(UIScaledToWidth, LayoutPart)

 public:
  FIELD(margin, float) = 0;   // that stays free on both sides
  FIELD(largest, float) = 1;  // times its own size

  void Arrange(Axis axis) override;
};

}  // namespace game
