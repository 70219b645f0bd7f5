#pragma once

#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

// A physics part with the render bone that follows it: for bodies that are shown without a match.
struct PhysicsBone {
  Ref<Transform> physicsTrans, boneTrans;

  PhysicsBone(Transform* physicsParent, const Text& physicsName, Transform* boneParent, const Text& boneName);
  void Sync();
  void SyncRotation();
};

}  // namespace game
