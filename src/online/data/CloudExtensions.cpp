#include "online/data/CloudExtensions.h"

#include "foundation/core/Tools.h"
#include "foundation/math/MathX.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

Text CloudExtensions::DiscountToText(float p, int textSize, const Text& separator) {
  p = MathX::Clamp01(p);
  if (p >= 0.99999f) return Localization::Translate("Free");
  float gain = Tools::SubToAddPercentage(p);
  float part = gain - std::floor(gain);
  bool isMultiple = gain > 0.99f && (part < 0.1f || part > 0.9f);
  auto whole = [](float number) { return Text(std::to_string(MathX::RoundToInt(number))); };
  Text text = LocalizationOrder::FixOrder(isMultiple ? "x" + whole(gain + 1) : "+" + whole(gain * 100) + "%");
  if (textSize < 0) return text;
  text += separator;
  if (textSize > 0) text += "<size=" + std::to_string(textSize) + ">";
  return text + Localization::Translate(isMultiple ? ValueText : ExtraText);
}

}  // namespace game
