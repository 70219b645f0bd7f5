#pragma once

#include "match/hero/rig/HeroRig.h"

namespace game {

// Makes the rig's bones anew below `root`, with their names and poses, but without all that hangs on them.
void CopyBareBones(const HeroRig& rig, Transform* root);

}  // namespace game
