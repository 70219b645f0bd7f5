#pragma once

#include "engine/base/Described.h"
#include "engine/world/Object.h"
#include "foundation/core/Engine.h"

namespace game {

// Where something is put, with a choice of what that changes.
struct SpawnPoint {
  DESCRIBED(SpawnPoint)
  FIELD(setPosition, bool) = true;
  FIELD(setRotation, bool) = true;
  FIELD(setScale, bool) = false;
  FIELD(position, Vector3);
  FIELD(rotation, Vector3);  // in degrees
  FIELD(scale, Vector3) = Vector3(1);

  Object* Spawn(const Ref<Object>& source) const;  // a copy; it is there before its first hook
  void ApplyTo(Object* spawned) const;
};

}  // namespace game
