/*
 * Registers the settings type with the engine and defines no behaviour.
 */
#include "match/presentation/SlowMotionSettings.h"

namespace game {

REGISTER(SlowMotionSettings);

}  // namespace game
