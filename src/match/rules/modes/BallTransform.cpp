#include "match/rules/modes/BallTransform.h"

namespace game {

REGISTER(BallTransform);

}  // namespace game
