#pragma once

#include "engine/input/Input.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// The cap of the key that does what a control does. Whoever has a touch screen sees it once he uses a key.
class KeyHint : public Component {
  DESCRIBED(KeyHint, Component)

 public:
  FIELD(letter, Text);  // without one, its label has a key of its own

  static Text AppendTo(const Text& text, const Text& keys);  // a line that names them, where it is needed

  void OnCreate() override;

 private:
  void ShowOnceUseful(Key key, bool isDown);
};

}  // namespace game
