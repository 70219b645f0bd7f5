#include "online/data/ExitPoint.h"

namespace game {

REGISTER(ExitPoint);

const PersistentObject<Shared<ExitPoint>> ExitPoint::Last{"last_game_state"};

}  // namespace game
