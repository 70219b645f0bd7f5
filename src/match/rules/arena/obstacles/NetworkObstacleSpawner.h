#pragma once

#include "match/net/NetworkSceneObject.h"
#include "match/rules/NetworkObjectSpawner.h"

namespace game {

// Throws loose things at the heroes. Those that are old or have left its box are parked, and thrown again later.
// Their templates must have the out-of-bounds action DisableComponents: clients don't learn it from the host.
class NetworkObstacleSpawner : public NetworkObjectSpawner<NetworkSceneObject> {
  DESCRIBED(NetworkObstacleSpawner, NetworkObjectSpawner<NetworkSceneObject>)

 public:
  FIELD(objectLifetime, float) = 15;  // seconds; 0 or less: without end
  FIELD(spawnForces, List<Vector3>);  // each sets out with one of these velocities
  FIELD(boundingBoxMin, Vector3) = Vector3(-100);
  FIELD(boundingBoxMax, Vector3) = Vector3(100);
  FIELD(localSpace, bool) = false;  // content gives spawn points, velocities and box from its object

  List<Ref<NetworkSceneObject>> Pool;
  Map<Ref<NetworkSceneObject>, double> Active;  // until when, in game time

  List<Ref<NetworkSceneObject>> Spawn(int prefabIdx, int maxCount = INT_MAX) override;  // those that it launched
  void AddToPool(NetworkSceneObject* obj);

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void MoveIntoWorld();
  Ref<NetworkSceneObject> Relaunch(const Text& name);  // none: no such one is parked
  void Adopt(NetworkSceneObject& obj);
  void Launch(NetworkSceneObject& obj);
};

}  // namespace game
