/*
 * Declares a dropdown of texts, its entry, and a variant for game modes. As the virtual
 * GetTextValue serves both the entries and the selected line, DropdownEventUI needs to override
 * nothing else to rename its options everywhere.
 */
#pragma once

#include "menu/shared/dropdown/DropdownBaseUI.h"
#include "menu/shared/dropdown/LocalizedValue.h"
#include "ui/localization/LocalizedText.h"

namespace game {

class DropdownStringUI;
class GameplaySettings;

class DropdownStringEntryUI : public DropdownBaseEntryUI<Text> {
  DESCRIBED(DropdownStringEntryUI, DropdownBaseEntryUI<Text>)

 public:
  FIELD(text, Ref<LocalizedText>);
  FIELD(dropdown, Ref<DropdownStringUI>);

  void OnCreate() override;
  void OnValueChanged() override;
};

class DropdownStringUI : public DropdownBaseUI<Text, DropdownStringEntryUI> {
  DESCRIBED(DropdownStringUI, DropdownBaseUI<Text, DropdownStringEntryUI>)

 public:
  FIELD(selectedValue, Ref<LocalizedText>);
  // Names for single ids, matched exactly; the first pair that fits counts, and an id without a
  // pair is shown as it is.
  FIELD(localizedValues, List<LocalizedValue<Text>>);

  virtual Text GetTextValue(const Text& value) const;

 protected:
  void OnSelectedChanged() override { selectedValue->SetTextValue(GetTextValue(Selected())); }
};

// Of modes, by their ids.
class DropdownEventUI : public DropdownStringUI {
  DESCRIBED(DropdownEventUI, DropdownStringUI)

 public:
  FIELD(gameplaySettings, Ref<GameplaySettings>);

  Text GetTextValue(const Text& value) const override;
};

}  // namespace game
