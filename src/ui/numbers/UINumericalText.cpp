/*
 * Formats a number and shows it on the label, if there is one.
 */
#include "ui/numbers/UINumericalText.h"

#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(UINumericalText);

void UINumericalText::UpdateText(float value) {
  m_Value = value;
  if (text) text->SetTextValue(LocalizationOrder::FixOrder(formatedValue.UpdateValue(value)));
}

}  // namespace game
