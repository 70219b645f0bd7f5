/*
 * Registers the types for special offers, their generators and their collection.
 */
#include "models/SpecialOffers.h"

namespace game {

REGISTER(UserOffer);
REGISTER(UserPersonalOffer);
REGISTER(UserStaticOffer);
REGISTER(SpecialStorefrontPackGenerator);
REGISTER(SpecialOffers);

}  // namespace game
