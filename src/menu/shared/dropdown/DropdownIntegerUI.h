/*
 * Declares a dropdown of whole numbers, its entry, and a variant for voice chat with an icon and
 * colours. Both the entries and the selected line get their text from the virtual GetTextValue, so
 * one override changes both. SetValue and SetSelected are overridden only to treat 0 apart; the
 * drawing is done in OnValueChanged and OnSelectedChanged.
 */
#pragma once

#include "menu/shared/dropdown/DropdownBaseUI.h"
#include "menu/shared/dropdown/LocalizedValue.h"
#include "ui/localization/LocalizedText.h"

namespace game {

// The entry refers to its dropdown, while the dropdown's base takes the entry as a template
// argument, so one of them must be declared ahead.
class DropdownIntegerUI;

class DropdownIntegerEntryUI : public DropdownBaseEntryUI<int> {
  DESCRIBED(DropdownIntegerEntryUI, DropdownBaseEntryUI<int>)

 public:
  FIELD(text, Ref<LocalizedText>);
  FIELD(dropdown, Ref<DropdownIntegerUI>);

  void SetValue(const int& value) override;
  void OnCreate() override;
  void OnValueChanged() override;
};

// 0 is also what it starts with, so 0 always counts as a change.
class DropdownIntegerUI : public DropdownBaseUI<int, DropdownIntegerEntryUI> {
  DESCRIBED(DropdownIntegerUI, DropdownBaseUI<int, DropdownIntegerEntryUI>)

 public:
  FIELD(selectedValue, Ref<LocalizedText>);
  FIELD(defaultFormat, LocalizedKey);  // {0} is the value, here and in the pairs
  // Wordings for single values, which go before defaultFormat; of two pairs with the same value
  // the first counts.
  FIELD(localizedValues, List<LocalizedValue<int>>);

  void SetSelected(const int& value) override;
  virtual Text GetTextValue(int value) const;

 protected:
  void OnSelectedChanged() override { selectedValue->SetTextValue(GetTextValue(Selected())); }
};

// Of the values of VoiceChatOption.
class DropdownVoiceChatUI : public DropdownIntegerUI {
  DESCRIBED(DropdownVoiceChatUI, DropdownIntegerUI)

 public:
  FIELD(selectedIcon, Ref<Image>);
  FIELD(enabledSprite, Ref<Sprite>);
  FIELD(disabledSprite, Ref<Sprite>);
  FIELD(enabledColor, Color) = Color::White();
  FIELD(disabledColor, Color) = Color::White();
  FIELD(enabledTextColor, Color) = Color::White();
  FIELD(disabledTextColor, Color) = Color::White();

  void SetOptions(const List<int>& optionValues) override;

 protected:
  void OnSelectedChanged() override;
};

}  // namespace game
