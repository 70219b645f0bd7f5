/*
 * Registers the settings types of the bots through the REGISTER macro.
 */
#include "match/bots/AI_ModeSettingsPreset.h"

namespace game {

REGISTER(AI_Settings);
REGISTER(AI_DifficultySettingsBucket);
REGISTER(AILevelRange);
REGISTER(AI_ModeSettings);
REGISTER(AI_ModeSettingsPreset);

}  // namespace game
