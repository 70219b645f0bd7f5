/*
 * Registers the component that holds a mode's preset bot settings.
 */
#include "match/bots/AI_ModeSettingsPreset.h"

namespace game {

REGISTER(AI_ModeSettingsPreset);

}  // namespace game
