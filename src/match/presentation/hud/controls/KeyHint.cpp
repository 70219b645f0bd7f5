/*
 * Hides a key's cap until the input has keys, and leaves key names out of texts until then too.
 */
#include "match/presentation/hud/controls/KeyHint.h"

#include "engine/base/Format.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(KeyHint);

Text KeyHint::AppendTo(const Text& text, const Text& keys) {
  if (keys.IsEmpty() || !Input::HasKeys()) return text;
  return text + "\n" + Format(LocalizedKey("#dg_keyboard").Value(), LocalizationOrder::FixOrder(keys));
}

void KeyHint::OnCreate() {
  if (!letter.IsEmpty()) GetInChildren<LocalizedText>()->SetTextValue(letter);
  if (Input::HasKeys()) return;
  GetObject()->SetActive(false);
  // The hidden object still listens here; the handler removes itself at the first key event that
  // finds keys, so it runs its course once.
  Input::OnKey->Add(this, &KeyHint::ShowOnceUseful);
}

void KeyHint::ShowOnceUseful(Key, bool) {
  if (!Input::HasKeys()) return;
  Input::OnKey->Remove(this, &KeyHint::ShowOnceUseful);
  GetObject()->SetActive(true);
}

}  // namespace game
