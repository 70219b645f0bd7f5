#include "match/rules/modes/football/BallTransform.h"

namespace game {

REGISTER(BallTransform);

}  // namespace game
