/*
 * Registers the scene record and its pairs of mode and number.
 */
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(GameModeFloatPair);
REGISTER(SceneSettings);

}  // namespace game
