#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Rect.h"
#include "engine/base/Shared.h"
#include "engine/base/Text.h"

namespace engine {

enum class TypingStatus { Open, Done, Canceled, LostFocus };

// The keyboard that a phone shows for one line of text. On a desktop it is that line alone: Enter, Escape or a press
// elsewhere close it.
class ScreenKeyboard {
 public:
  static constexpr int kLongest = 200;  // in Text::Units

  struct Typing {
    Text text;
    TypingStatus status = TypingStatus::Open;
    int caret = 0;            // the byte of the text before which it stands
    int composed = 0;         // so many bytes before it are still being put together
    double caretShownAt = 0;  // by the real clock, where it stands now
  };
  static Shared<Typing> Open(Text text = "");  // an older one loses its focus
  static void Submit();                        // as Enter does
  static void Close();
  static bool IsVisible();

  static Shared<Typing> Current();   // for whoever draws the line; absent when closed
  static void SetArea(Rect pixels);  // where it is drawn
};

}  // namespace engine
