#include "match/presentation/hud/controls/KeyHint.h"

#include "engine/base/Format.h"
#include "engine/input/TouchScreen.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(KeyHint);

Text KeyHint::AppendTo(const Text& text, const Text& keys) {
  if (keys.IsEmpty() || *TouchScreen::IsPresent) return text;
  return text + "\n" + Format(LocalizedKey("#dg_keyboard").Value(), LocalizationOrder::FixOrder(keys));
}

void KeyHint::OnCreate() {
  if (*TouchScreen::IsPresent) return GetObject()->SetActive(false);
  if (!letter.IsEmpty()) GetInChildren<LocalizedText>()->SetTextValue(letter);
}

}  // namespace game
