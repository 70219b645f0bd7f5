#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

enum class PrecisionType { Floor = -1, Unknown, Estimated, PublisherProvided, Precise };  // Floor: raised to the unit's
ENUM_NAMES(PrecisionType, Floor, Unknown, Estimated, PublisherProvided, Precise)

// What a shown advertisement has earned.
struct AdImpression {
  DESCRIBED(AdImpression)
  FIELD(source, Text);
  FIELD(placement, Text);
  FIELD(precision, PrecisionType) = PrecisionType::Unknown;
  FIELD(value, int64_t) = 0;  // millionths
  FIELD(currencyCode, Text);
};

}  // namespace game
