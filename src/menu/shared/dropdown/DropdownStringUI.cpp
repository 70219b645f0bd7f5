/*
 * Shows text ids in a dropdown under readable names. The entry and the selected line both ask
 * GetTextValue, which looks for a pair in localizedValues and falls back to the id itself. The
 * list of modes puts the mode's own name between these two steps.
 */
#include "menu/shared/dropdown/DropdownStringUI.h"

#include "match/rules/GameplayConst.h"
#include "match/rules/GameplaySettings.h"
#include "online/records/GameModeSettings.h"
#include "ui/localization/LocalizedScene.h"

namespace game {

REGISTER(DropdownStringEntryUI);
REGISTER(DropdownStringUI);
REGISTER(DropdownEventUI);

void DropdownStringEntryUI::OnCreate() {
  DropdownBaseEntryUI::OnCreate();
  LocalizedScene::Inst()->Register(text.Get());
}

void DropdownStringEntryUI::OnValueChanged() {
  text->SetTextValue(dropdown ? dropdown->GetTextValue(Value()) : Value());
}

Text DropdownStringUI::GetTextValue(const Text& value) const {
  const LocalizedKey* key = LocalizedValue<Text>::KeyOf(localizedValues, value);
  return key ? key->Value() : value;
}

Text DropdownEventUI::GetTextValue(const Text& value) const {
  // A pair in localizedValues goes before the mode's name, so content can reword a single mode; an
  // id without a mode takes the base's way.
  if (gameplaySettings && !LocalizedValue<Text>::KeyOf(localizedValues, value))
    if (Shared<GameModeSettings> mode = gameplaySettings->GetMode(value))
      return GameplayConst::Modes::GetModeSpriteTag(value) + "  " + mode->modeName.Value();
  return DropdownStringUI::GetTextValue(value);
}

}  // namespace game
