/*
 * Describes special packs and the offers that bring them to players. An offer draws a number,
 * which is the storeId of a pack. Personal offers last for some hours, static ones have a fixed
 * start and end.
 */
#pragma once

#include "foundation/math/RandomDrop.h"
#include "models/DropBucket.h"
#include "models/ShopStorefront.h"

namespace game {

// Draws the store id of a special pack.
struct UserOffer : RandomIntDrop {
  enum class Flags { None = 0, SkipIfAnyOfTheDropsIsAlreadyOffered = 2 };

  DESCRIBED(UserOffer, RandomIntDrop)
  FIELD(description, Text);
  FIELD(order, int) = 0;
  FIELD(flags, Flags) = Flags::None;
};
ENUM_NAMES(UserOffer::Flags, None, SkipIfAnyOfTheDropsIsAlreadyOffered)

struct UserPersonalOffer : UserOffer {
  DESCRIBED(UserPersonalOffer, UserOffer)
  FIELD(durationHours, float) = 24;
};

struct UserStaticOffer : UserOffer {  // to everyone
  DESCRIBED(UserStaticOffer, UserOffer)
  FIELD(startUtc, int64_t) = 0;  // milliseconds
  FIELD(endUtc, int64_t) = 0;
};

// A pack whose items are drawn when it is offered.
struct SpecialStorefrontPackGenerator : SpecialStorefrontPackProperties {
  // Has the same base as SpecialStorefrontPack, so CopyTo can fill a pack from it. The items
  // aren't part of that and must be set separately.
  DESCRIBED(SpecialStorefrontPackGenerator, SpecialStorefrontPackProperties)
  FIELD(buckets, List<DropBucket>) = Fresh;
};

// Finished packs and generators both carry a storeId.
struct SpecialOffers {
  DESCRIBED(SpecialOffers)
  FIELD(specialPacks, List<Shared<SpecialStorefrontPack>>) = Fresh;
  FIELD(generators, List<SpecialStorefrontPackGenerator>) = Fresh;
  FIELD(personalOffers, List<UserPersonalOffer>) = Fresh;
  FIELD(staticOffers, List<UserStaticOffer>) = Fresh;
};

}  // namespace game
