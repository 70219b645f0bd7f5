#pragma once

#include "engine/canvas/InputField.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Where the player types into a pop-up. Whoever asked for the text gets it in the frame after the click.
class UIPopUpInputFieldBase : public Component {
  DESCRIBED(UIPopUpInputFieldBase, Component)

 public:
  virtual Text GetText() const = 0;
  virtual Text PlaceholderText() const = 0;
  virtual void SetText(const Text& text) = 0;
  virtual void SetPlaceholderText(const Text& text) = 0;
  virtual void SetCharacterLimit(int limit) = 0;
  virtual void SetOnCloseCallback(const Callback<Text>& callback) { onClose = callback; }  // of whatever closes it
  virtual void SetOnClickCallback(const Callback<Text>& callback) { onClick = callback; }  // of one of the answers
  virtual void ActivateInputField() = 0;
  virtual void Clear();
  virtual void OnClose() { Answer(onClose); }
  virtual void OnClick() { Answer(onClick); }

 private:
  void Answer(const Callback<Text>& callback);

  Callback<Text> onClick, onClose;
};

class UIPopUpTextMeshInputField : public UIPopUpInputFieldBase {
  DESCRIBED(UIPopUpTextMeshInputField, UIPopUpInputFieldBase)

 public:
  Ref<InputField> Field() const { return Get<InputField>(); }
  Text GetText() const override { return Field()->GetText(); }
  Text PlaceholderText() const override;
  void SetText(const Text& text) override { Field()->SetText(text); }
  void SetPlaceholderText(const Text& text) override;
  void SetCharacterLimit(int limit) override { Field()->characterLimit = limit; }
  void ActivateInputField() override { Field()->Activate(); }
};

}  // namespace game
