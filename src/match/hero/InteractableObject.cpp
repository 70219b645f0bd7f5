/*
 * Caches an object's components and ids and keeps it in the world's lists until it is destroyed.
 */
#include "match/hero/InteractableObject.h"

#include "engine/world/Object.h"

namespace game {

REGISTER(InteractableObject);

void InteractableObject::Initialize() {
  trans = GetTransform();
  rootTrans = trans->Root();
  rigid = Get<RigidBody>();
  coll = GetInChildren<Collider>();
  hasRigidbody = bool(rigid);
  hasCollider = bool(coll);
  InstanceID = trans->Id();
  RootInstanceID = rootTrans->Id();
  // A group that was set beforehand is kept.
  if (groupId == 0) groupId = InstanceID;
  Spawned->Add(this);
  if (category == Category::Body)
    SpawnedObjectsOnly->Remove(this);
  else
    SpawnedObjectsOnly->Add(this);
}

void InteractableObject::OnDestroying() {
  Spawned->Remove(this);
  SpawnedObjectsOnly->Remove(this);
  // Raised after both removals, so a listener that walks the lists no longer meets it.
  OnDestroyed->RaiseGuarded(this);
}

}  // namespace game
