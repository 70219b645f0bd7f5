#pragma once

#include "engine/base/Tracked.h"
#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace game {

class PlayerData;

// Lets a power's hit be felt as a critical punch: shake, slow motion, sound, and a flash at `position`. Where nobody
// looks it does nothing.
void ShowCriticalHit(const Ref<PlayerData>& aggressor, const Ref<PlayerData>& victim, uint16_t damage,
                     Vector3 position);

}  // namespace game
