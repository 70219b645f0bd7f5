/*
 * Returns drifting objects to the arena. On the first frame it gathers objects and respawn points,
 * unless content has listed them, and subscribes to each object's signal that it left its box. The
 * host then lets a randomly drawn point give the object a new pose and motion.
 */
#include "match/rules/arena/movers/SpaceStationFloatingObjects.h"

#include "engine/physics/RigidBody.h"
#include "foundation/core/Tools.h"
#include "match/net/NetworkSceneObject.h"
#include "match/net/sync/NetworkTransform.h"

namespace game {

REGISTER(SpaceStationObjectRespawnPoint);
REGISTER(SpaceStationFloatingObjects);

void SpaceStationObjectRespawnPoint::Respawn(NetworkSceneObject* obj) {
  obj->SetState(GetTransform()->Position(), GetTransform()->Rotation(), obj->GetTransform()->LocalScale());
  if (obj->Rigid) {
    // One random factor serves all three axes, so the velocity lies on the line between both
    // limits; the spin gets its own draw.
    obj->Rigid->SetVelocity(Lerp(velocityMin, velocityMax, Random::Float(0, 1)));
    obj->Rigid->SetAngularVelocity(Lerp(angularVelocityMin, angularVelocityMax, Random::Float(0, 1)));
  }
  // Sent last, once the new pose and velocities are set.
  if (Ref<NetworkTransform> stream = obj->Get<NetworkTransform>()) stream->SendInitial();
}

void SpaceStationFloatingObjects::OnFirstFrame() {
  if (objects.IsEmpty()) objects = GetAllInChildren<NetworkSceneObject>();
  if (respawnPoints.IsEmpty()) respawnPoints = GetAllInChildren<SpaceStationObjectRespawnPoint>();
  for (const Ref<NetworkSceneObject>& obj : objects)
    if (obj) obj->OnOutOfBoxTriggered.Add(this, &SpaceStationFloatingObjects::BringBack);
}

void SpaceStationFloatingObjects::BringBack(NetworkSceneObject* obj) {
  if (net::NetworkServer::IsActive() && !respawnPoints.IsEmpty()) Tools::RandomElement(respawnPoints)->Respawn(obj);
}

}  // namespace game
