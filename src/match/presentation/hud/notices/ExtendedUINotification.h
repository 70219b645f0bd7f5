#pragma once

#include "engine/base/Color.h"
#include "ui/windows/UINotification.h"

namespace game {

// A banner with parts that take a colour each time.
class ExtendedUINotification : public UINotification {
  DESCRIBED(ExtendedUINotification, UINotification)

 public:
  FIELD(graphicElements, List<Ref<Image>>) = List<Ref<Image>>::Empty();

  ExtendedUINotification& SetElementColor(Color color, int index);
  void Clear() override;

  void OnCreate() override;

 private:
  List<Color> defaultGraphicColors;
};

}  // namespace game
