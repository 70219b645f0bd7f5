/*
 * Registers the types for a mode's rules and rewards, the nested ones by their qualified names.
 */
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(GameplayReward);
REGISTER(GameplayRewardCollection);
REGISTER(GameModeSettings::TrophyValueRange);
REGISTER(GameModeSettings::RandomRarityDrop);
REGISTER(GameModeSettings::GameplaySlowMotionSettings);
REGISTER(GameModeSettings);

}  // namespace game
