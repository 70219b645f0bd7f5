#include "engine/canvas/InputField.h"

#include "engine/canvas/Canvas.h"
#include "engine/world/Clock.h"
#include "engine/world/Device.h"
#include "engine/world/Object.h"

namespace engine {

REGISTER(InputField);

void InputField::OnCreate() {
  if (caret) caret->GetObject()->SetActive(false);
  SetTextSilently(text);
}

void InputField::SetTextSilently(Text value) {
  text = characterLimit > 0 ? value.Cut(characterLimit) : std::move(value);
  m_Caret = text.Size();
  Show();
}

void InputField::SetText(Text value) {
  Text before = text;
  SetTextSilently(std::move(value));
  if (text != before) OnEdited.RaiseGuarded(text);
}

void InputField::Activate() {
  if (m_HasFocus || !IsActiveAndEnabled()) return;
  m_HasFocus = true;
  m_Caret = text.Size();
  m_ShownSince = Clock::Real();
  Input::BeginTyping(this);
  Input::OnPointer->Add(this, &InputField::OnPointer);
  Listen(true);
  Show();
}

void InputField::Deactivate() {
  if (!m_HasFocus) return;
  m_HasFocus = m_IsControlHeld = false;
  Input::EndTyping(this);
  Input::OnPointer->Remove(this, &InputField::OnPointer);
  Listen(takesAnyKey);
  if (caret) caret->GetObject()->SetActive(false);
  Show();
}

void InputField::OnDisabled() {
  Deactivate();
  Listen(false);
}

void InputField::Listen(bool isWanted) {
  if (std::exchange(m_IsListening, isWanted) == isWanted) return;
  if (isWanted) {
    Input::OnTyped->Add(this, &InputField::OnTyped);
    Input::OnKey->Add(this, &InputField::OnKey);
    Input::OnKeyAgain->Add(this, &InputField::OnKeyAgain);
  } else {
    Input::OnTyped->Remove(this, &InputField::OnTyped);
    Input::OnKey->Remove(this, &InputField::OnKey);
    Input::OnKeyAgain->Remove(this, &InputField::OnKeyAgain);
  }
}

// ---- Typing

bool InputField::TryWake() {
  if (m_HasFocus) return true;
  if (Input::IsTyping() || !IsActiveAndEnabled()) return false;
  auto corners = Get<UiRect>()->WorldCorners();
  Ref<Graphic> top = Canvas::GraphicAt(Vector2((corners[0] + corners[2]) / 2));
  if (top && top->GetTransform()->IsBelow(GetTransform())) Activate();
  return m_HasFocus;
}

int InputField::Step(int from, int way) const {
  auto isInside = [&](int byte) { return byte > 0 && byte < text.Size() && (text.Str()[size_t(byte)] & 0xC0) == 0x80; };
  do from += way;
  while (isInside(from));
  return std::clamp(from, 0, text.Size());
}

void InputField::Replace(int from, int to, std::string_view with) {
  std::string changed = text.Str();
  changed.erase(size_t(from), size_t(to - from));
  Text fitting = characterLimit > 0 ? Text(with).Cut(std::max(characterLimit - Text(changed).Units(), 0)) : Text(with);
  if (from == to && fitting.IsEmpty()) return;
  text = changed.insert(size_t(from), fitting.View());
  m_Caret = from + fitting.Size();
  m_ShownSince = Clock::Real();
  Show();
  OnEdited.RaiseGuarded(text);
}

void InputField::OnTyped(const Text& typed) {
  if (TryWake()) Replace(m_Caret, m_Caret, typed);
}

void InputField::Paste() {
  std::string pasted = Device::Clipboard().Trim().Str();
  std::ranges::replace_if(
      pasted, [](char byte) { return uint8_t(byte) < ' '; }, ' ');
  Replace(m_Caret, m_Caret, pasted);
}

void InputField::OnPointerDown(const PointerData*) { m_PressedSince = Clock::Real(); }

void InputField::OnPointerClick(const PointerData* data) {
  constexpr double kLongPress = 0.5;  // s
  Activate();
  if (data && Clock::Real() - m_PressedSince >= kLongPress) Paste();
}

void InputField::OnKey(Key key, bool isDown) {
  if (key == Key::Control) m_IsControlHeld = isDown;
  if (!isDown) return;
  const bool pastes = key == Key('v') && m_IsControlHeld, edits = key == Key::Backspace || key == Key::Delete;
  if (!m_HasFocus && !((pastes || edits) && TryWake())) return;
  if (pastes) return Paste();
  m_ShownSince = Clock::Real();
  switch (key) {
    case Key::Backspace:
      if (m_Caret > 0) Replace(Step(m_Caret, -1), m_Caret, "");
      return;
    case Key::Delete:
      if (int to = Step(m_Caret, 1); to > m_Caret) Replace(m_Caret, to, "");
      return;
    case Key::Left:
      m_Caret = Step(m_Caret, -1);
      return;
    case Key::Right:
      m_Caret = Step(m_Caret, 1);
      return;
    case Key::Home:
      m_Caret = 0;
      return;
    case Key::End:
      m_Caret = text.Size();
      return;
    case Key::Enter:
      Deactivate();
      OnEntered.RaiseGuarded(text);
      return;
    case Key::Escape:
      return Deactivate();
    default:
      return;
  }
}

void InputField::OnKeyAgain(Key key) {
  for (Key repeated : {Key::Backspace, Key::Delete, Key::Left, Key::Right})
    if (key == repeated) OnKey(key, true);
}

void InputField::OnPointer(const PointerEvent& event) {
  if (event.kind != PointerEvent::Down) return;
  Ref<Graphic> pressed = Canvas::GraphicAt(event.position);
  if (!pressed || !pressed->GetTransform()->IsBelow(GetTransform())) Deactivate();
}

// ---- What is seen

void InputField::Show() {
  if (label) label->text = text;
  if (placeholder) placeholder->GetObject()->SetActive(text.IsEmpty() && !m_HasFocus);
}

// To the side on which the player's language begins.
void InputField::FollowPlaceholder() {
  Ref<Label> typed = label->Get<Label>(), hint = placeholder ? placeholder->Get<Label>() : nullptr;
  if (typed && hint) typed->alignment = hint->ShownAlignment();
}

void InputField::OnLateFrame() {
  if (!label) return;
  FollowPlaceholder();
  UiRect& place = *label->GetRect();
  Rect rect = place.LocalRect();
  Vector2 at = label->Layout().PlaceOf(m_Caret);
  // A text that is too long moves until the caret is in sight.
  Vector2 shift = place.AnchoredPosition();
  if (label->wraps)
    shift.y = m_HasFocus ? std::max({std::min(shift.y, -at.y - label->fontSize * 1.1f),
                                     label->fontSize * 0.4f - at.y - rect.height, 0.0f})
                         : 0;
  else
    shift.x = m_HasFocus ? std::clamp(shift.x, -at.x, rect.width - at.x) : 0;
  place.SetAnchoredPosition(shift);
  if (!caret || !m_HasFocus) return;
  float y = rect.Max().y + at.y + label->fontSize * 0.36f;
  if (text.IsEmpty())
    y = label->wraps ? rect.Max().y - label->fontSize * 0.7f : rect.Center().y;  // there is no line yet
  caret->SetLocalPosition(Vector3(rect.x + at.x, y, 0));
  caret->GetObject()->SetActive(std::fmod(Clock::Real() - m_ShownSince, 1.0) < 0.5);
}

}  // namespace engine
