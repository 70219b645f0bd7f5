#pragma once

#include "engine/canvas/LayoutPart.h"
#include "foundation/core/Engine.h"

namespace engine {
class Graphic;
}

namespace game {

// Makes the scroll view beside it as high as its content, up to a limit. Only beyond that does it scroll.
class UIGrowingScroll : public LayoutPart {
  DESCRIBED(UIGrowingScroll, LayoutPart)

 public:
  FIELD(maxHeight, float) = 600;
  FIELD(thumb, Ref<Graphic>);  // at the side; it shows which part is seen

  void Fit(Axis axis) override;

 private:
  float m_ContentHeight = 0;
};

}  // namespace game
