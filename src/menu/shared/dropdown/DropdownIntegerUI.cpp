/*
 * Shows whole numbers as the entries and the selection of a dropdown. An entry asks its dropdown
 * for the text, so the list and the selected line are worded by the same GetTextValue. The voice
 * chat list keeps that path and adds colours and an icon once the base has done its part.
 */
#include "menu/shared/dropdown/DropdownIntegerUI.h"

#include "models/RoomModel.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedScene.h"

namespace game {

REGISTER(DropdownIntegerEntryUI);
REGISTER(DropdownIntegerUI);
REGISTER(DropdownVoiceChatUI);

void DropdownIntegerEntryUI::OnCreate() {
  DropdownBaseEntryUI::OnCreate();
  LocalizedScene::Inst()->Register(text.Get());
}

void DropdownIntegerEntryUI::SetValue(const int& value) {
  // An entry that holds 0 and is given 0 redraws its text directly; going from 3 to 0, or to
  // another number, takes the base's way.
  value == 0 && Value() == 0 ? OnValueChanged() : DropdownBaseEntryUI::SetValue(value);
}

void DropdownIntegerEntryUI::OnValueChanged() {
  text->SetTextValue(dropdown ? dropdown->GetTextValue(Value()) : LocalizationOrder::FixOrder(Value()));
}

void DropdownIntegerUI::SetSelected(const int& value) {
  value == 0 && Selected() == 0 ? TellOfSelection() : DropdownBaseUI::SetSelected(value);
}

Text DropdownIntegerUI::GetTextValue(int value) const {
  // A pair for this very value wins over defaultFormat, even if its key is not set; then the bare
  // number is shown. With the format "{0} min", 5 becomes "5 min".
  const LocalizedKey* own = LocalizedValue<int>::KeyOf(localizedValues, value);
  const LocalizedKey& format = own ? *own : defaultFormat;
  Text number = LocalizationOrder::FixOrder(value);
  return format.IsSet() ? Format(format.Value(), number) : number;
}

void DropdownVoiceChatUI::SetOptions(const List<int>& optionValues) {
  DropdownIntegerUI::SetOptions(optionValues);
  if (auto on = FindOption(int(VoiceChatOption::On))) on->text->SetTextColor(enabledTextColor);
  if (auto off = FindOption(int(VoiceChatOption::Off))) off->text->SetTextColor(disabledTextColor);
}

void DropdownVoiceChatUI::OnSelectedChanged() {
  DropdownIntegerUI::OnSelectedChanged();
  // A value that is neither On nor Off gets no sprite, so the icon is hidden, and the text takes
  // the disabled colour.
  bool isOn = Selected() == int(VoiceChatOption::On), isOff = Selected() == int(VoiceChatOption::Off);
  selectedIcon->color = isOn ? enabledColor : disabledColor;
  selectedIcon->sprite = isOn ? enabledSprite : isOff ? disabledSprite : Ref<Sprite>();
  selectedIcon->GetObject()->SetActive(bool(selectedIcon->sprite));
  selectedValue->SetTextColor(isOn ? enabledTextColor : disabledTextColor);
}

}  // namespace game
