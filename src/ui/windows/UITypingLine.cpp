/*
 * Copies the text being typed on the ScreenKeyboard into a label each late frame, then places the
 * caret and reports the areas of line and caret. Positions in the typed text pass through
 * InWritten, because the label holds the text as converted by Written.
 */
#include "ui/windows/UITypingLine.h"

#include "engine/base/Letters.h"
#include "engine/canvas/Label.h"
#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(UITypingLine);

void UITypingLine::Submit() { ScreenKeyboard::Submit(); }

void UITypingLine::OnLateFrame() {
  Shared<ScreenKeyboard::Typing> typing = ScreenKeyboard::Current();
  line->GetObject()->SetActive(bool(typing));
  if (!typing) return;
  text->text = TextMarkup::Written(typing->text);
  // The composed letters end at the caret: with caret 5 and composed 2, the underline runs from 3
  // to 5 before conversion.
  text->underlined = {TextMarkup::InWritten(typing->caret - typing->composed), TextMarkup::InWritten(typing->caret)};
  bool isFromRight = typing->text.IsEmpty() ? LocalizationOrder::IsRightToLeft() : BeginsFromRight(typing->text);
  text->alignment = isFromRight ? TextAlign::MiddleRight : TextAlign::MiddleLeft;
  ShowCaret(*typing);
  ScreenKeyboard::SetArea(line->WorldArea());
}

void UITypingLine::ShowCaret(const ScreenKeyboard::Typing& typing) {
  Vector3 place = text->PlaceOfCaret(TextMarkup::InWritten(typing.caret));
  Rect room = text->GetRect()->LocalRect();
  place.x = std::clamp(place.x, room.x, room.Max().x);  // behind the spaces at a line's end, too
  caret->SetLocalPosition(place);
  caret->SetSize(Axis::Y, text->fontSize * text->Layout().Scale() * 1.2f);
  Input::SetCaret(caret->WorldArea());
  // Visible for the first half of each second since caretShownAt: 2.3 seconds leave 0.3 and show
  // it, 2.7 leave 0.7 and hide it.
  caret->GetObject()->SetActive(std::fmod(Clock::Real() - typing.caretShownAt, 1.0) < 0.5);
}

}  // namespace game
