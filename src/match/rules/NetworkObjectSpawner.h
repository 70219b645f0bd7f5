#pragma once

#include "engine/world/Random.h"
#include "match/net/NetworkObject.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/net/SpawnPoint.h"

namespace game {

// The host puts shared objects into the arena: one batch after a while, then one in each interval, as long as not too
// many are alive. Times are in seconds.
class NetworkObjectSpawnerBase : public Component {
  DESCRIBED(NetworkObjectSpawnerBase, Component)

 public:
  FIELD(spawnMethod, SpawnMethod) = SpawnMethod::RoundRobin;
  FIELD(m_IsActive, bool) = false;
  FIELD(randomInterval, bool) = false;  // between intervalMin and intervalMax, each time anew
  FIELD(initialInterval, float) = 0;
  FIELD(interval, float) = 5;
  FIELD(intervalMin, float) = 5;
  FIELD(intervalMax, float) = 5;
  FIELD(initialSpawnAmount, int) = 0;  // on top while nothing is alive
  FIELD(itemAmountPerSpawn, int) = 1;
  FIELD(maxTotalItemsAmount, int) = 10;
  FIELD(spawnPoints, List<SpawnPoint>);

  bool IsActive() const;  // spawning here and now
  CALLABLE(SetActivity, bool) void SetActivity(bool value);
  const SpawnPoint* GetSpawnPoint();  // the next one; null without any
  virtual void DestroyAll() = 0;
  // For a mode's own, a `member` of SceneData: off, it takes away what it has spawned. Where it is missing, a warning
  // names it.
  static void RunOrClear(std::string_view member, const Ref<NetworkObjectSpawnerBase>& spawner, bool runs);

  void OnEachFrame() override;

 protected:
  virtual void SpawnBatch() = 0;
  int BatchSize(int alive, int maxCount) const;

  double NextSpawnTimestamp = -999999;  // game time; not above 0: the next frame sets it and spawns nothing

 private:
  int m_Cursor = -1;
  bool m_InitialSpawn = true;
};

//   class NetworkCrownSpawner : public NetworkObjectSpawner<CrownObject> {
//     DESCRIBED(NetworkCrownSpawner, NetworkObjectSpawner<CrownObject>)
template <class T>
class NetworkObjectSpawner : public NetworkObjectSpawnerBase {
  DESCRIBED(NetworkObjectSpawner, NetworkObjectSpawnerBase)

 public:
  FIELD(prefabs, List<Ref<T>>);
  Registry<T> AllSpawned;  // those that are still alive

  virtual List<Ref<T>> Spawn(int prefabIdx, int maxCount = INT_MAX) {
    NextSpawnTimestamp = -1;
    auto spawned = List<Ref<T>>::Empty();
    for (int count = BatchSize(AllSpawned.Count(), maxCount); count > 0; --count) {
      const SpawnPoint* point = GetSpawnPoint();
      if (!point) break;
      Ref<T> item = point->Spawn(prefabs[prefabIdx]->GetObject())->template Get<T>();
      item->GetObject()->SetActive(true);
      item->Initialize();
      AllSpawned.Add(item.Get());
      net::NetworkServer::Spawn(item->GetObject());
      spawned.Add(item);
    }
    return spawned;
  }

  void DestroyAll() override {
    for (T& item : AllSpawned) item.NetworkDestroy();
    AllSpawned.Clear();
  }

  void OnCreate() override { T::OnDestroyed->Add(this, &NetworkObjectSpawner::RemoveFromSpawned); }

 protected:
  void SpawnBatch() override {
    if (!prefabs.IsEmpty()) Spawn(Random::Int(0, prefabs.Count()));
  }

 private:
  void RemoveFromSpawned(T* item) { AllSpawned.Remove(item); }
};
REGISTER_TEMPLATE(NetworkObjectSpawner)

}  // namespace game
