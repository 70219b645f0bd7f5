#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class UiRect;
}

namespace game {

class LocalizedTextMesh;

// Shows what is typed on the ScreenKeyboard, while that is open.
class UITypingLine : public Component {
  DESCRIBED(UITypingLine, Component)

 public:
  FIELD(line, Ref<UiRect>);  // a press outside it closes the keyboard
  FIELD(text, Ref<LocalizedTextMesh>);

  CALLABLE(Submit) void Submit();

  void OnLateFrame() override;
};

}  // namespace game
