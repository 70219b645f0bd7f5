/*
 * Finds a physics part and a render bone by name and copies the part's world pose, or its rotation
 * alone, onto the bone.
 */
#include "match/hero/rig/PhysicsBone.h"

#include "engine/base/Log.h"
#include "foundation/core/SceneTools.h"

namespace game {

PhysicsBone::PhysicsBone(Transform* physicsParent, const Text& physicsName, Transform* boneParent,
                         const Text& boneName) {
  if (physicsParent) physicsTrans = Tools::FindTransformViaName(physicsParent, physicsName);
  boneTrans = Tools::FindTransformViaName(boneParent, boneName);
  // Without a physics part the bone keeps its pose; Sync and SyncRotation need both transforms.
  if (!boneTrans)
    Log::Error(boneName + " transform not found");
  else if (physicsTrans)
    Sync();
}

void PhysicsBone::Sync() { boneTrans->SetPose(physicsTrans->Position(), physicsTrans->Rotation()); }
void PhysicsBone::SyncRotation() { boneTrans->SetRotation(physicsTrans->Rotation()); }

}  // namespace game
