/*
 * Resets a pop-up's text field and hands the typed text to whoever asked for it, through a delayed
 * task that holds its own copies of text and callback.
 */
#include "ui/windows/UIPopUpInputField.h"

#include "foundation/time/TaskMaster.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(UIPopUpInputFieldBase);
REGISTER(UIPopUpTextMeshInputField);

void UIPopUpInputFieldBase::Clear() {
  SetText({});
  SetPlaceholderText(Localization::Translate("Enter Text"));
  SetCharacterLimit(100);
  onClick = onClose = {};
  GetObject()->SetActive(false);
}

// The text is read before Clear erases it. Clear also drops both callbacks, so once a click has
// answered, the close that follows finds none to call.
void UIPopUpInputFieldBase::Answer(const Callback<Text>& callback) {
  if (callback) TaskMaster::AddFrameDelayed([callback, text = GetText()] { callback(text); });
  Clear();
}

Text UIPopUpTextMeshInputField::PlaceholderText() const {
  Ref<TextGraphic> placeholder = Field()->placeholder;
  return placeholder ? placeholder->text : Text();
}
void UIPopUpTextMeshInputField::SetPlaceholderText(const Text& text) {
  if (Ref<TextGraphic> placeholder = Field()->placeholder) placeholder->text = text;
}

}  // namespace game
