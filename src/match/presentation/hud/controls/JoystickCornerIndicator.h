#pragma once

#include "engine/base/Color.h"
#include "engine/world/Component.h"
#include "models/MinMax.h"

namespace engine {
class Image;
}  // namespace engine

namespace game {

// A part of the movement stick that lights up as the stick is pushed its way.
class JoystickCornerIndicator : public Component {
  DESCRIBED(JoystickCornerIndicator, Component)

 public:
  void OnCreate() override;
  void OnEachFrame() override;

 private:
  FIELD(horizontalRange, MinMaxFloat) = {-1, 1};
  FIELD(verticalRange, MinMaxFloat) = {-1, 1};
  FIELD(alpha, Color) = Color(1, 1, 1, 0);  // at rest
  Ref<Image> image;
};

}  // namespace game
