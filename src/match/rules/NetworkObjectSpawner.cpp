/*
 * Times the spawning on the host and decides how large a batch is and where its objects go.
 * OnEachFrame waits for NextSpawnTimestamp, has the derived class spawn a batch and sets the next
 * time.
 */
#include "match/rules/NetworkObjectSpawner.h"

#include "engine/world/Clock.h"
#include "engine/world/Scenes.h"
#include "match/rules/NetworkSceneObjectSpawner.h"

namespace game {

REGISTER(NetworkObjectSpawnerBase);
REGISTER(NetworkSceneObjectSpawner);

bool NetworkObjectSpawnerBase::IsActive() const {
  return m_IsActive && net::NetworkServer::IsActive() && IsActiveAndEnabled();
}

void NetworkObjectSpawnerBase::SetActivity(bool value) {
  GetObject()->SetActive(value);
  // Setting the same activity again leaves the running interval alone.
  if (value == m_IsActive) return;
  m_IsActive = value;
  NextSpawnTimestamp = -1;
  m_InitialSpawn = true;
}

void NetworkObjectSpawnerBase::RunOrClear(std::string_view member, const Ref<NetworkObjectSpawnerBase>& spawner,
                                          bool runs) {
  if (!net::NetworkServer::IsActive()) return;
  if (!spawner && runs) Log::Warning(Format("The SceneData of {0} has no {1}.", Scenes::ActiveName(), member));
  if (!spawner) return;
  spawner->SetActivity(runs);
  if (!runs) spawner->DestroyAll();
}

void NetworkObjectSpawnerBase::OnEachFrame() {
  if (!IsActive() || Clock::Now() < NextSpawnTimestamp) return;
  if (NextSpawnTimestamp > 0) {
    SpawnBatch();
    m_InitialSpawn = false;
  }
  NextSpawnTimestamp = Clock::Now() + (m_InitialSpawn   ? initialInterval
                                       : randomInterval ? Random::Float(intervalMin, intervalMax)
                                                        : interval);
}

int NetworkObjectSpawnerBase::BatchSize(int alive, int maxCount) const {
  int wanted = itemAmountPerSpawn + (alive == 0 ? initialSpawnAmount : 0);
  // With 1 per spawn, 3 initially and at most 10 alive, an empty arena gets 4 and one with 9 gets
  // 1. A result of 0 or less spawns nothing.
  return std::min({wanted, maxTotalItemsAmount - alive, maxCount});
}

const SpawnPoint* NetworkObjectSpawnerBase::GetSpawnPoint() {
  if (spawnPoints.IsEmpty()) return nullptr;
  if (spawnMethod == SpawnMethod::Random) return &spawnPoints[Random::Int(0, spawnPoints.Count())];
  // The cursor begins at -1, so the first point is number 0, and after the last one it starts
  // over.
  m_Cursor = (m_Cursor + 1) % spawnPoints.Count();
  return &spawnPoints[m_Cursor];
}

}  // namespace game
