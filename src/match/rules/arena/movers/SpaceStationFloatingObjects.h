#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class NetworkSceneObject;

// Where a thing that has floated away comes in again, and how fast: between the two, in the world.
class SpaceStationObjectRespawnPoint : public Component {
  DESCRIBED(SpaceStationObjectRespawnPoint, Component)

 public:
  FIELD(velocityMin, Vector3);
  FIELD(velocityMax, Vector3);
  FIELD(angularVelocityMin, Vector3);
  FIELD(angularVelocityMax, Vector3);

  void Respawn(NetworkSceneObject* obj);
};

// Brings back the things that drift out of their boxes.
class SpaceStationFloatingObjects : public Component {
  DESCRIBED(SpaceStationFloatingObjects, Component)

 public:
  // None: all below it.
  FIELD(objects, List<Ref<NetworkSceneObject>>);
  FIELD(respawnPoints, List<Ref<SpaceStationObjectRespawnPoint>>);

  void OnFirstFrame() override;

 private:
  void BringBack(NetworkSceneObject* obj);
};

}  // namespace game
