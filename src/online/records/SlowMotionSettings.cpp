/*
 * Registers the slow motion record, whose fields its header gives defaults.
 */
#include "online/records/SlowMotionSettings.h"

namespace game {

REGISTER(SlowMotionSettings);

}  // namespace game
