#pragma once

#include "engine/canvas/DropDown.h"
#include "engine/canvas/InputField.h"
#include "foundation/core/Engine.h"

namespace game {

// A text field with a list of proposals, which typing narrows.
class UIDropdownFilter : public Component {
  DESCRIBED(UIDropdownFilter, Component)

 public:
  enum class Comparison { Ordinal, OrdinalIgnoreCase };

  FIELD(filterOptions, bool) = false;
  FIELD(optionComparison, Comparison) = Comparison::Ordinal;
  FIELD(inputField, Ref<InputField>);  // these two are found below it, unless content names them
  FIELD(dropdown, Ref<DropDown>);

  void Initialize();  // takes what the list holds as all options
  void Offer(const List<Text>& options);
  const Text& GetText() const { return inputField->GetText(); }
  void SetValue(const Text& text, bool addAsOption);
  void FilterDropdown(const Text& text);
  void FilterOptions(const Text& text);
  void SetDropdownValue(int index);  // of the shown options

 private:
  void FindParts();

  List<Text> dropdownOptions;
};
ENUM_NAMES(UIDropdownFilter::Comparison, Ordinal, OrdinalIgnoreCase)

}  // namespace game
