/*
 * Registers the scene settings record and its GameModeFloatPair type.
 */
#include "match/rules/SceneSettings.h"

namespace game {

REGISTER(GameModeFloatPair);
REGISTER(SceneSettings);

}  // namespace game
