#pragma once

#include "engine/canvas/Label.h"
#include "engine/input/LineEditor.h"
#include "engine/input/PointerHandlers.h"

namespace engine {

// A line that the player types, or several where its label wraps. Control and V paste, and so does a long press.
class InputField : public Component, public PointerClickHandler, public PointerDownHandler {
  DESCRIBED(InputField, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(label, Ref<TextGraphic>);        // shows what is typed; it moves so that its end can be seen
  FIELD(placeholder, Ref<TextGraphic>);  // shows while nothing is
  FIELD(caret, Ref<UiRect>);             // below the label, where the next letter goes
  FIELD(characterLimit, int) = 0;        // in Text::Units; 0: none
  FIELD(takesAnyKey, bool) = false;      // the next one brings the focus back, if a finger could

  Event<Text> OnEdited;   // by every change, also by code
  Event<Text> OnEntered;  // the Enter key

  const Text& GetText() const { return text; }
  void SetText(Text value);
  void SetTextSilently(Text value);
  void Suggest(Text value);  // what he types takes its place

  bool HasFocus() const { return m_HasFocus; }
  CALLABLE(Activate) void Activate();  // keys are its own now; on a phone the keyboard comes up
  CALLABLE(Deactivate) void Deactivate();

  void Paste();

  void OnPointerDown(const PointerData*) override;
  void OnPointerClick(const PointerData*) override;
  void OnCreate() override;
  void OnLateFrame() override;
  void OnEnabled() override { Listen(takesAnyKey); }
  void OnDisabled() override;

 private:
  void Listen(bool isWanted);
  bool TryWake();  // for a key that comes without the focus
  void OnTyped(const Text& typed);
  void OnComposed(const Text& composed);
  void OnKey(Key key, bool isDown);
  void OnKeyAgain(Key key);
  void OnPointer(const PointerEvent& event);
  LineEditor& Editor();
  void Edit(bool hasChanged);
  void Show();
  void FollowPlaceholder();

  FIELD(text, Text) = "";
  LineEditor m_Editor;
  bool m_HasFocus = false;
  bool m_IsListening = false;  // to the keys
  double m_ShownSince = 0, m_PressedSince = 0;
};

}  // namespace engine
