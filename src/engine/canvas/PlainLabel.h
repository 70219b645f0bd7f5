#pragma once

#include "engine/canvas/TextGraphic.h"

namespace engine {

// By rows from the upper left.
enum class Anchor {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};
ENUM_NAMES(Anchor, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter,
           LowerRight)

// A text as it stands, without mark-up.
class PlainLabel : public TextGraphic {
  DESCRIBED(PlainLabel, TextGraphic)

 public:
  FIELD(anchor, Anchor) = Anchor::UpperLeft;

 protected:
  TextStyle Style() const override;
};

}  // namespace engine
