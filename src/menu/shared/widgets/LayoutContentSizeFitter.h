#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

// Makes its rectangle as large as some children side by side, when it is told to. ContentFitter does so in each frame.
class LayoutContentSizeFitter : public Component {
  DESCRIBED(LayoutContentSizeFitter, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(horizontalFit, bool) = false;
  FIELD(verticalFit, bool) = false;
  FIELD(childElements, List<Ref<UiRect>>);

  CALLABLE(Rebuild) void Rebuild();
  CALLABLE(FindChildElements) void FindChildElements();

 private:
  void Fit(Axis axis);
};

}  // namespace game
