/*
 * Runs one line of typing per world. Open makes a Typing that the caller shares, and subscribes to
 * the input; the handlers let the LineEditor change its text, and ShowCaret copies the caret over.
 * Close writes the status and unsubscribes. The handlers use typing without a check, which holds
 * because they listen only between Open and Close.
 */
#include "engine/input/ScreenKeyboard.h"

#include "engine/input/LineEditor.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"

namespace engine {
namespace {

// Listens only while it is open: the press that opens it doesn't close it.
struct Line : Tracked {
  Shared<ScreenKeyboard::Typing> typing;
  LineEditor editor;
  Rect area;

  void Open(Text text) {
    // Whoever holds the earlier Typing learns that it is over, and no handler is added twice.
    Close(TypingStatus::LostFocus);
    editor = {};
    editor.limit = ScreenKeyboard::kLongest;
    editor.caret = text.Size();
    typing = Shared<ScreenKeyboard::Typing>::Make(std::move(text));
    ShowCaret();
    Input::BeginTyping(this);
    Input::OnTyped->Add(this, &Line::OnTyped);
    Input::OnComposed->Add(this, &Line::OnComposed);
    Input::OnKey->Add(this, &Line::OnKey);
    // Repeats go to Edit and not to OnKey, so an Enter still held from before doesn't close the
    // line.
    Input::OnKeyAgain->Add(this, &Line::Edit);
    Input::OnPointer->Add(this, &Line::OnPointer);
  }
  void Close(TypingStatus status) {
    // The first status stands: a Submit after Escape finds nothing open and changes nothing.
    if (!typing) return;
    typing->status = status;
    typing = {};
    Input::EndTyping(this);
    Input::OnTyped->Remove(this, &Line::OnTyped);
    Input::OnComposed->Remove(this, &Line::OnComposed);
    Input::OnKey->Remove(this, &Line::OnKey);
    Input::OnKeyAgain->Remove(this, &Line::Edit);
    Input::OnPointer->Remove(this, &Line::OnPointer);
  }

  void OnTyped(const Text& text) {
    editor.Type(text, typing->text);
    ShowCaret();
  }
  void OnComposed(const Text& text) {
    editor.Compose(text, typing->text);
    ShowCaret();
  }
  void Edit(Key key) {
    editor.Press(key, typing->text);
    ShowCaret();
  }
  // With the editor's caret at 4 and 3 bytes composed, the caret is shown at 7. The time is
  // renewed even if a key changed nothing.
  void ShowCaret() {
    typing->caret = editor.End();
    typing->composed = editor.composed;
    typing->caretShownAt = Clock::Real();
  }
  void OnKey(Key key, bool isDown) {
    editor.Hear(key, isDown);
    if (!isDown) return;
    // Has to come before Close, which empties typing.
    Edit(key);
    if (key == Key::Enter) Close(TypingStatus::Done);
    if (key == Key::Escape) Close(TypingStatus::Canceled);
  }
  void OnPointer(const PointerEvent& event) {
    // Only a press outside the area closes the line; a finger that slides out of it doesn't.
    if (event.kind == PointerEvent::Down && !area.Contains(event.position)) Close(TypingStatus::LostFocus);
  }
};
PerWorld<Line> s_Line;

}  // namespace

Shared<ScreenKeyboard::Typing> ScreenKeyboard::Open(Text text) {
  s_Line->Open(std::move(text));
  return s_Line->typing;
}
void ScreenKeyboard::Submit() { s_Line->Close(TypingStatus::Done); }
void ScreenKeyboard::Close() { s_Line->Close(TypingStatus::Canceled); }
bool ScreenKeyboard::IsVisible() { return bool(s_Line->typing); }
Shared<ScreenKeyboard::Typing> ScreenKeyboard::Current() { return s_Line->typing; }
void ScreenKeyboard::SetArea(Rect pixels) { s_Line->area = pixels; }

}  // namespace engine
