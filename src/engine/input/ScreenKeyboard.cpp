#include "engine/input/ScreenKeyboard.h"

#include "engine/input/Input.h"
#include "engine/world/Frame.h"

namespace engine {
namespace {

// Listens only while it is open: the press that opens it doesn't close it.
struct Line : Tracked {
  Shared<ScreenKeyboard::Typing> typing;
  Rect area;

  void Open(Text text) {
    Close(TypingStatus::LostFocus);
    typing = Shared<ScreenKeyboard::Typing>::Make(std::move(text));
    Input::BeginTyping(this);
    Input::OnTyped->Add(this, &Line::OnTyped);
    Input::OnKey->Add(this, &Line::OnKey);
    Input::OnKeyAgain->Add(this, &Line::Erase);
    Input::OnPointer->Add(this, &Line::OnPointer);
  }
  void Close(TypingStatus status) {
    if (!typing) return;
    typing->status = status;
    typing = {};
    Input::EndTyping(this);
    Input::OnTyped->Remove(this, &Line::OnTyped);
    Input::OnKey->Remove(this, &Line::OnKey);
    Input::OnKeyAgain->Remove(this, &Line::Erase);
    Input::OnPointer->Remove(this, &Line::OnPointer);
  }

  void OnTyped(const Text& text) { typing->text = (typing->text + text).Cut(ScreenKeyboard::kLongest); }
  void Erase(Key key) {
    if (key == Key::Backspace && !typing->text.IsEmpty()) typing->text = typing->text.Cut(typing->text.Units() - 1);
  }
  void OnKey(Key key, bool isDown) {
    if (!isDown) return;
    Erase(key);
    if (key == Key::Enter) Close(TypingStatus::Done);
    if (key == Key::Escape) Close(TypingStatus::Canceled);
  }
  void OnPointer(const PointerEvent& event) {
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
