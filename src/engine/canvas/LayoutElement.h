#pragma once

#include "engine/canvas/CanvasPart.h"

namespace engine {

// What its object wants of the group that it stands in.
class LayoutElement : public CanvasPart {
  DESCRIBED(LayoutElement, CanvasPart)

 public:
  FIELD(preferredWidth, float) = -1;  // negative: as it is
  FIELD(preferredHeight, float) = -1;
  FIELD(ignoresLayout, bool) = false;
};

}  // namespace engine
