#include "ui/windows/UITypingLine.h"

#include "engine/canvas/UiRect.h"
#include "engine/input/ScreenKeyboard.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/WrittenText.h"

namespace game {

REGISTER(UITypingLine);

void UITypingLine::Submit() { ScreenKeyboard::Submit(); }

void UITypingLine::OnLateFrame() {
  Shared<ScreenKeyboard::Typing> typing = ScreenKeyboard::Current();
  line->GetObject()->SetActive(bool(typing));
  if (!typing) return;
  const char* caret = std::fmod(Clock::Real(), 1.0) < 0.5 ? "<color=#FFE14D>|</color>" : "<color=#FFE14D00>|</color>";
  text->SetTextValue(WrittenText::Of(typing->text) + caret);
  auto corners = line->WorldCorners();
  ScreenKeyboard::SetArea(Rect(Vector2(corners[0]), Vector2(corners[2] - corners[0])));
}

}  // namespace game
