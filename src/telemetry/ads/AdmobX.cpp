/*
 * Translates between the game and the advertisement service: consent becomes the extras of a
 * request, and a paid value becomes an AdImpression.
 */
#include "telemetry/ads/AdmobX.h"

#include "models/TitleSettings.h"
#include "telemetry/ads/Ad.h"
#include "telemetry/consent/ConsentChoices.h"

namespace game {

REGISTER(AdImpression);

Map<Text, Text> AdmobX::CreateAdRequest() {
  Map<Text, Text> extras;
  if (!ConsentChoices::Allows(GDPROption::Google_AdMob)) extras.Set("npa", "1");  // nothing personalised
  return extras;
}

AdImpression AdmobX::CreateAdImpression(const Ad& slot, const services::AdValue& value, const AdUnit* unit) {
  // A floor of 2.5 per thousand is 0.0025 for one, or 2,500 millionths. A paid value of 1,800 is
  // then reported as 2,500 with precision Floor, while 3,000 stays as it is.
  float floor = unit ? unit->floor * 1000 : 0;  // it is the price of a thousand
  bool isRaised = unit && floor > float(value.millionths);
  return {.source = slot.Source,
          .placement = slot.Placement,
          .precision = isRaised ? PrecisionType::Floor : PrecisionType(value.precision),
          .value = isRaised ? MathX::ToInt(floor) : value.millionths,
          .currencyCode = value.currency};
}

}  // namespace game
