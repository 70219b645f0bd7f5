/*
 * Turns keys, typed text and presses into edits of one text through a LineEditor, and shows the
 * result in a label, a placeholder and a caret. Hearing keys and having the focus are separate
 * states: with takesAnyKey it listens without the focus, and TryWake decides whether input may
 * bring that back. Edits by the player end in Edit, which refreshes what is seen and raises
 * OnEdited on a change.
 */
#include "engine/canvas/InputField.h"

#include "engine/canvas/Canvas.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"

namespace engine {

REGISTER(InputField);

void InputField::OnCreate() {
  if (caret) caret->GetObject()->SetActive(false);
  SetTextSilently(text);
}

void InputField::SetTextSilently(Text value) {
  text = characterLimit > 0 ? value.Cut(characterLimit) : std::move(value);
  // The caret and the composition belonged to the former text, so both start anew at its end.
  m_Editor.caret = text.Size(), m_Editor.composed = 0, m_Editor.isSuggested = false;
  Show();
}

void InputField::SetText(Text value) {
  Text before = text;
  SetTextSilently(std::move(value));
  if (text != before) OnEdited.RaiseGuarded(text);
}

void InputField::Suggest(Text value) {
  SetText(std::move(value));
  // Comes after SetText, which clears this mark on its way.
  m_Editor.isSuggested = true;
}

void InputField::Activate() {
  if (m_HasFocus || !IsActiveAndEnabled()) return;
  m_HasFocus = true;
  m_Editor.caret = text.Size();
  m_ShownSince = Clock::Real();
  Input::BeginTyping(this);
  Input::OnPointer->Add(this, &InputField::OnPointer);
  Listen(true);
  Show();
}

void InputField::Deactivate() {
  if (!m_HasFocus) return;
  m_HasFocus = false;
  // The release of Control may go unheard once listening ends, so the editor is told of it here,
  // or the key would seem held at the next focus.
  m_Editor.Hear(Key::Control, false);
  m_Editor.Keep();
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
  // Handlers are added or removed on a real change only, so none is registered twice.
  if (std::exchange(m_IsListening, isWanted) == isWanted) return;
  if (isWanted) {
    Input::OnTyped->Add(this, &InputField::OnTyped);
    Input::OnComposed->Add(this, &InputField::OnComposed);
    Input::OnKey->Add(this, &InputField::OnKey);
    Input::OnKeyAgain->Add(this, &InputField::OnKeyAgain);
  } else {
    Input::OnTyped->Remove(this, &InputField::OnTyped);
    Input::OnComposed->Remove(this, &InputField::OnComposed);
    Input::OnKey->Remove(this, &InputField::OnKey);
    Input::OnKeyAgain->Remove(this, &InputField::OnKeyAgain);
  }
}

// ---- Typing

bool InputField::TryWake() {
  if (m_HasFocus) return true;
  if (Input::IsTyping() || !IsActiveAndEnabled()) return false;
  // The middle of the field stands for where a finger would press. If the topmost graphic there is
  // not below this object, something covers the field and the input is ignored.
  auto corners = Get<UiRect>()->WorldCorners();
  Ref<Graphic> top = Canvas::GraphicAt(Vector2((corners[0] + corners[2]) / 2));
  if (top && top->GetTransform()->IsBelow(GetTransform())) Activate();
  return m_HasFocus;
}

LineEditor& InputField::Editor() {
  m_Editor.limit = characterLimit;
  return m_Editor;
}

void InputField::Edit(bool hasChanged) {
  // Restarts the blinking even without a change, so the caret is seen right after an arrow key
  // moves it.
  m_ShownSince = Clock::Real();
  if (!hasChanged) return;
  Show();
  OnEdited.RaiseGuarded(text);
}

void InputField::OnTyped(const Text& typed) {
  if (TryWake()) Edit(Editor().Type(typed, text));
}

void InputField::OnComposed(const Text& composed) {
  if (m_HasFocus || (!composed.IsEmpty() && TryWake())) Edit(Editor().Compose(composed, text));
}

void InputField::Paste() { Edit(Editor().Paste(text)); }

void InputField::OnPointerDown(const PointerData*) { m_PressedSince = Clock::Real(); }

void InputField::OnPointerClick(const PointerData* data) {
  constexpr double kLongPress = 0.5;  // s
  Activate();
  if (data && Clock::Real() - m_PressedSince >= kLongPress) Paste();
}

void InputField::OnKey(Key key, bool isDown) {
  m_Editor.Hear(key, isDown);
  if (!isDown || (!m_HasFocus && !(m_Editor.Edits(key) && TryWake()))) return;
  if (key == Key::Escape) return Deactivate();
  if (key != Key::Enter) return Edit(Editor().Press(key, text));
  // Gives up the focus first, so a handler of OnEntered can activate the field again and have that
  // last.
  Deactivate();
  OnEntered.RaiseGuarded(text);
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
  if (label) {
    // The label holds the text in its mark-up form, so positions in the plain text must go through
    // InWritten before they are used there.
    label->text = TextMarkup::Written(text);
    label->underlined = {TextMarkup::InWritten(m_Editor.caret), TextMarkup::InWritten(m_Editor.End())};
  }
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
  const int end = TextMarkup::InWritten(m_Editor.End());
  Vector2 at = label->Layout().PlaceOf(end);
  // A text that is too long moves until the caret is in sight.
  Vector2 shift = place.AnchoredPosition();
  // The shift changes no more than is needed to bring the end into sight. On a single line of
  // width 100 with the end at 130 it is held between -130 and -30, so 0 becomes -30.
  if (label->wraps)
    shift.y = m_HasFocus ? std::max({std::min(shift.y, -at.y - label->fontSize * 1.1f),
                                     label->fontSize * 0.4f - at.y - rect.height, 0.0f})
                         : 0;
  else
    shift.x = m_HasFocus ? std::clamp(shift.x, -at.x, rect.width - at.x) : 0;
  place.SetAnchoredPosition(shift);
  if (!caret || !m_HasFocus) return;
  caret->SetLocalPosition(label->PlaceOfCaret(end));
  // Read after the label has moved, since the caret moves along with it.
  Input::SetCaret(caret->WorldArea());
  caret->GetObject()->SetActive(std::fmod(Clock::Real() - m_ShownSince, 1.0) < 0.5);
}

}  // namespace engine
