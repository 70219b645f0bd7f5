/*
 * Registers the types that describe how bots play and level.
 */
#include "online/records/AI_Settings.h"

namespace game {

REGISTER(AI_Settings);
REGISTER(AI_DifficultySettingsBucket);
REGISTER(AILevelRange);
REGISTER(AI_ModeSettings);

}  // namespace game
