/*
 * Edits a text that the caller owns and keeps only places in it, counted in bytes. Compose
 * replaces the bytes between caret and End(), and Type does the same and then settles them with
 * Keep. A mere move of the caret returns false, as the text is the same.
 */
#include "engine/input/LineEditor.h"

#include "engine/base/Letters.h"
#include "engine/world/Clipboard.h"

namespace engine {

void LineEditor::Hear(Key key, bool isDown) {
  if (key == Key::Control) m_IsControlHeld = isDown;
}

bool LineEditor::Edits(Key key) const { return Pastes(key) || key == Key::Backspace || key == Key::Delete; }

bool LineEditor::Press(Key key, Text& text) {
  if (Pastes(key)) return Paste(text);
  const bool isMove = key >= Key::Home && key <= Key::Right;
  if (!isMove && key != Key::Backspace && key != Key::Delete) return false;
  isSuggested = false;
  // Comes before Keep: it erases in front of the caret, and what is being composed behind it stays
  // so.
  if (key == Key::Backspace) return Erase(SignStart(text, caret), caret, text);
  Keep();
  const int before = LetterStart(text, caret), after = LetterEnd(text, caret);
  const bool runsBack = BeginsFromRight(text);
  switch (key) {
    case Key::Delete:
      return Erase(caret, after, text);
    case Key::Left:
      caret = runsBack ? after : before;
      return false;
    case Key::Right:
      caret = runsBack ? before : after;
      return false;
    case Key::Home:
      caret = 0;
      return false;
    case Key::End:
      caret = text.Size();
      return false;
    default:
      return false;
  }
}

bool LineEditor::Erase(int from, int to, Text& text) {
  if (from == to) return false;
  text = text.Str().substr(0, size_t(from)) + text.Str().substr(size_t(to));
  caret = from;
  return true;
}

bool LineEditor::Type(std::string_view letters, Text& text) {
  const bool hasChanged = Compose(letters, text);
  Keep();
  return hasChanged;
}

bool LineEditor::Compose(std::string_view letters, Text& text) {
  // A suggested text is treated as if all of it were being composed, so the Erase below removes it
  // whole. Empty letters leave it alone.
  if (!letters.empty() && std::exchange(isSuggested, false)) caret = 0, composed = text.Size();
  // Erasing first gives the old letters' room back before Insert measures against the limit.
  const bool hasErased = Erase(caret, End(), text);
  composed = Insert(letters, text);
  return hasErased || composed > 0;
}

int LineEditor::Insert(std::string_view letters, Text& text) {
  Text fitting = limit > 0 ? Text(letters).Cut(std::max(limit - text.Units(), 0)) : Text(letters);
  int size = fitting.Size();
  // LetterStart looks for the letter before a place, as for Key::Left; with size + 1 a letter that
  // just fits is kept.
  if (size < int(letters.size())) size = LetterStart(letters, size + 1);  // no half of an emoji
  if (size > 0) text = std::string(text.Str()).insert(size_t(caret), letters.substr(0, size_t(size)));
  return size;
}

bool LineEditor::Paste(Text& text) {
  std::string pasted = Clipboard::Get().Trim().Replace("\r\n", "\n").Str();
  // Compared as uint8_t, since bytes of UTF-8 above 127 would be negative in a signed char and
  // turn into spaces.
  std::ranges::replace_if(
      pasted, [](char byte) { return uint8_t(byte) < ' '; }, ' ');
  // Without this, Type would replace the letters being composed.
  Keep();
  return Type(pasted, text);
}

}  // namespace engine
