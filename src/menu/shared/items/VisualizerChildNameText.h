#pragma once

#include "engine/base/Text.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Writes the name of the item that the view above shows into the label beside it.
class VisualizerChildNameText : public Component {
  DESCRIBED(VisualizerChildNameText, Component)

 public:
  FIELD(describes, bool) = false;  // what it is good for, in place of its name

  static Text NameKeyOf(const Text& id);  // empty for what is no belonging

  void Refresh();
  void OnCreate() override;
};

}  // namespace game
