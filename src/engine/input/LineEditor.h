#pragma once

#include "engine/base/Text.h"
#include "engine/input/Input.h"

namespace engine {

// What keys do to a line that somebody types, letter by letter as he sees them.
class LineEditor {
 public:
  int limit = 0;             // in Text::Units; 0: none
  int caret = 0;             // the byte before which it stands
  int composed = 0;          // so many bytes behind it are still being put together by an input method
  bool isSuggested = false;  // the text, which gives way to the first letter

  void Hear(Key key, bool isDown);
  bool Edits(Key key) const;  // would change a text that has letters

  // Whether the text has changed.
  bool Press(Key key, Text& text);
  bool Type(std::string_view letters, Text& text);
  bool Paste(Text& text);  // on one line
  bool Compose(std::string_view letters, Text& text);
  void Keep() { caret = End(), composed = 0; }  // what was put together, as it is

  int End() const { return caret + composed; }  // where he sees the caret

 private:
  bool Pastes(Key key) const { return key == Key('v') && m_IsControlHeld; }
  bool Erase(int from, int to, Text& text);
  int Insert(std::string_view letters, Text& text);  // behind the caret; how many bytes

  bool m_IsControlHeld = false;
};

}  // namespace engine
