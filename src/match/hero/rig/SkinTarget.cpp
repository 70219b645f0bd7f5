#include "match/hero/rig/SkinTarget.h"

namespace game {

REGISTER(SkinTarget);

}  // namespace game
