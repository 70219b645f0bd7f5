/*
 * Throws objects by reusing parked ones first and creating new ones only for the shortfall. Spawn
 * takes matching objects out of Pool through Relaunch, has the base class make the rest and
 * prepares those in Adopt, then Launch gives the whole batch its push and expiry. AddToPool brings
 * an object back when OnEachFrame finds its time is up or when it reports leaving its box.
 */
#include "match/rules/arena/obstacles/NetworkObstacleSpawner.h"

#include "engine/physics/RigidBody.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "match/net/sync/NetworkTransform.h"

namespace game {

REGISTER(NetworkObstacleSpawner);

void NetworkObstacleSpawner::OnCreate() {
  NetworkObjectSpawner::OnCreate();
  // Clearing the flag makes the conversion happen once; a second pass would transform places that
  // are already in the world.
  if (std::exchange(localSpace, false)) MoveIntoWorld();
}

void NetworkObstacleSpawner::MoveIntoWorld() {
  const Transform& own = *GetTransform();
  for (SpawnPoint& point : spawnPoints) {
    point.position = own.ToWorld(point.position);
    point.rotation = EulerAngles(own.Rotation() * Euler(point.rotation));
  }
  for (Vector3& force : spawnForces) force = own.DirectionToWorld(force);
  // Starts as a point and grows over all eight corners, since two are not enough under rotation: a
  // flat square from (-1, 0, -1) to (1, 0, 1) turned by 45 degrees about y would have both of
  // these on one axis, and the box would lose its width.
  Bounds box{own.ToWorld(boundingBoxMin), {}};
  for (float x : {boundingBoxMin.x, boundingBoxMax.x})
    for (float y : {boundingBoxMin.y, boundingBoxMax.y})
      for (float z : {boundingBoxMin.z, boundingBoxMax.z}) box.Include(own.ToWorld({x, y, z}));
  boundingBoxMin = box.Min();
  boundingBoxMax = box.Max();
}

List<Ref<NetworkSceneObject>> NetworkObstacleSpawner::Spawn(int prefabIdx, int maxCount) {
  NextSpawnTimestamp = -1;
  Pool.RemoveIf([](const Ref<NetworkSceneObject>& obj) { return !obj; });
  const int wanted = itemAmountPerSpawn + (AllSpawned.IsEmpty() ? initialSpawnAmount : 0);
  // Parked objects still count in AllSpawned, so they are added back as room: with a maximum of
  // 10, 8 spawned and 3 parked, 5 are out and 5 more may go. A negative result skips both steps
  // below.
  const int count = std::min({wanted, Pool.Count() + maxTotalItemsAmount - AllSpawned.Count(), maxCount});

  auto launched = List<Ref<NetworkSceneObject>>::Empty();
  while (launched.Count() < count) {
    Ref<NetworkSceneObject> obj = Relaunch(prefabs[prefabIdx]->Name());
    if (!obj) break;
    launched.Add(obj);
  }
  if (launched.Count() < count)
    for (const Ref<NetworkSceneObject>& obj : NetworkObjectSpawner::Spawn(prefabIdx, count - launched.Count())) {
      Adopt(*obj);
      launched.Add(obj);
    }
  for (const Ref<NetworkSceneObject>& obj : launched) Launch(*obj);
  return launched;
}

Ref<NetworkSceneObject> NetworkObstacleSpawner::Relaunch(const Text& name) {
  auto parked = Pool.Find([&](const Ref<NetworkSceneObject>& obj) { return obj->Name() == name; });
  const SpawnPoint* point = parked ? GetSpawnPoint() : nullptr;
  if (!point) return {};
  Ref<NetworkSceneObject> obj = *parked;
  Pool.Remove(obj);
  obj->SetInitialState(*point);
  obj->Initialize();
  obj->ResetState();
  obj->SetDisableComponents(false);
  if (Ref<NetworkTransform> stream = obj->Get<NetworkTransform>()) stream->SendInitial();  // or it would glide back
  return obj;
}

void NetworkObstacleSpawner::Adopt(NetworkSceneObject& obj) {
  obj.onOutOfBounds = OutOfRangeAction::DisableComponents;
  obj.boundingBoxMin = boundingBoxMin;
  obj.boundingBoxMax = boundingBoxMax;
  obj.UpdateReferences();
  // Relaunched objects don't pass through here again, so each is subscribed once.
  obj.OnOutOfBoxTriggered.Add(this, &NetworkObstacleSpawner::AddToPool);
}

void NetworkObstacleSpawner::Launch(NetworkSceneObject& obj) {
  if (!spawnForces.IsEmpty() && obj.Rigid) obj.Rigid->Add(Tools::RandomElement(spawnForces), ForceMode::VelocityChange);
  if (objectLifetime > 0) Active.Set(&obj, Clock::Now() + objectLifetime);
}

void NetworkObstacleSpawner::AddToPool(NetworkSceneObject* obj) {
  if (Pool.Contains(obj)) return;  // parking it may find it out of its box
  Active.Remove(obj);
  // Must come before the components are disabled, so that a nested call finds the object in Pool
  // and returns.
  Pool.Add(obj);
  obj->SetDisableComponents(true);
}

void NetworkObstacleSpawner::OnEachFrame() {
  NetworkObjectSpawner::OnEachFrame();
  if (!IsActive()) return;
  for (NetworkSceneObject& obj : AllSpawned)
    if (const double* expiry = Active.Find(&obj); expiry && *expiry < Clock::Now()) AddToPool(&obj);
}

}  // namespace game
