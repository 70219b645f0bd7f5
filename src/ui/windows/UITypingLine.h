#pragma once

#include "engine/input/ScreenKeyboard.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Label;
class UiRect;
}  // namespace engine

namespace game {

// Shows what is typed on the ScreenKeyboard, while that is open.
class UITypingLine : public Component {
  DESCRIBED(UITypingLine, Component)

 public:
  FIELD(line, Ref<UiRect>);  // a press outside it closes the keyboard
  FIELD(text, Ref<Label>);
  FIELD(caret, Ref<UiRect>);  // below the text

  CALLABLE(Submit) void Submit();

  void OnLateFrame() override;

 private:
  void ShowCaret(const ScreenKeyboard::Typing& typing);
};

}  // namespace game
