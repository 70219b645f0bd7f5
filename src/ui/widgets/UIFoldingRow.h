#pragma once

#include "engine/canvas/LayoutGroup.h"
#include "foundation/core/Engine.h"

namespace game {

// Three side by side. Where there is little room, the first comes to stand above the others.
class UIFoldingRow : public LayoutGroup {
  DESCRIBED(UIFoldingRow, LayoutGroup)

 public:
  FIELD(spacing, float) = 0;
  FIELD(foldsBelow, float) = 0;  // this width of what is around it

  float PreferredSize(Axis axis) const override;
  void Arrange(Axis axis) override;

 private:
  float m_Folded = 0;  // 1: wholly
};

}  // namespace game
