#include "match/rules/SceneSettings.h"

namespace game {

REGISTER(BoxVolume);
REGISTER(GameModeFloatPair);
REGISTER(SceneSettings);

}  // namespace game
