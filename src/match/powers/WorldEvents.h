#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"

namespace game {

// Where fire and ice meet. Both tell a centre and a radius.
struct WorldEvents {
  static inline PerWorld<Event<Vector3, float>> OnFireEvent, OnFreezeEvent;
};

}  // namespace game
