#pragma once

#include "engine/canvas/LayoutPart.h"

namespace engine {

// Makes its object as large as what it holds: a group's members, a text, a picture.
class ContentFitter : public LayoutPart {
  DESCRIBED(ContentFitter, LayoutPart)

 public:
  FIELD(horizontal, bool) = false;
  FIELD(vertical, bool) = false;

  void Fit(Axis axis) override;
};

}  // namespace engine
