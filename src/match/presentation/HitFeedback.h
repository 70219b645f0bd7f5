#pragma once

#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace game {

struct Hit;

// Lets a power's hit be felt as a critical punch: shake, slow motion, sound, and a flash at `position`. Where nobody
// looks it does nothing.
void ShowCriticalHit(const Hit& hit, Vector3 position);

}  // namespace game
