/*
 * Couples a text field with a dropdown. Choosing an entry writes it into the field, and typing may
 * narrow the entries, while dropdownOptions keeps the full list.
 */
#include "devtools/connection/UIDropdownFilter.h"

#include "foundation/core/Tools.h"

namespace game {

REGISTER(UIDropdownFilter);

void UIDropdownFilter::FindParts() {
  if (!inputField) inputField = GetInChildren<InputField>();
  if (!dropdown) dropdown = GetInChildren<DropDown>();
}

void UIDropdownFilter::Initialize() {
  FindParts();
  // Taken off first, so that the text set below doesn't filter the list and a second call doesn't
  // add the handlers twice.
  inputField->OnEdited.Remove(this, &UIDropdownFilter::FilterDropdown);
  dropdown->OnChosen.Remove(this, &UIDropdownFilter::SetDropdownValue);
  dropdownOptions = dropdown->options;
  SetDropdownValue(dropdown->Index());
  inputField->OnEdited.Add(this, &UIDropdownFilter::FilterDropdown);
  dropdown->OnChosen.Add(this, &UIDropdownFilter::SetDropdownValue);
}

void UIDropdownFilter::Offer(const List<Text>& options) {
  FindParts();
  dropdown->Clear();
  for (const Text& option : options) dropdown->Add(option);
  Initialize();
}

void UIDropdownFilter::SetValue(const Text& text, bool addAsOption) {
  inputField->SetText(text);
  if (!addAsOption) return;
  dropdownOptions.Insert(0, text);
  FilterOptions(GetText());
}

void UIDropdownFilter::FilterDropdown(const Text& text) {
  if (filterOptions) FilterOptions(text);
}

void UIDropdownFilter::FilterOptions(const Text& text) {
  // Rebuilt from the full list, not from what is shown, so deleting a letter brings entries back.
  dropdown->Clear();
  for (const Text& option : dropdownOptions)
    if (optionComparison == Comparison::Ordinal ? option.Contains(text) : Tools::ContainsIgnoreCase(option, text))
      dropdown->Add(option);
}

void UIDropdownFilter::SetDropdownValue(int index) {
  // After narrowing a, ab, b by "b", index 0 means ab.
  if (index >= 0 && index < dropdown->options.Count()) inputField->SetText(dropdown->options[index]);
}

}  // namespace game
