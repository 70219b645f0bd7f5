/*
 * Hands out places to begin, either at random or in turn among the points that serve an id.
 */
#include "match/net/NetworkSpawnPoint.h"

#include "engine/world/Random.h"
#include "engine/world/Scenes.h"
#include "engine/world/Transform.h"

namespace game {

REGISTER(NetworkSpawnPoint);

void NetworkSpawnPoint::OnCreate() {
  AutoRefMonoSpawnable::OnCreate();
  // A new point changes the list that the cursors index, so every id starts again from the first.
  s_Cursors->clear();
}

NetworkSpawnPoint::Place NetworkSpawnPoint::Next(int id) {
  const int count = Spawned->Count();
  if (count == 0) return {};
  auto place = [](const NetworkSpawnPoint& point) {
    return std::pair(point.GetTransform()->Position(), point.GetTransform()->Rotation());
  };
  if (*spawnMethod == SpawnMethod::Random) return place(*(*Spawned)[Random::Int(0, count)]);

  int& cursor = (*s_Cursors)[id];
  for (int tries = 0; tries < count; ++tries) {
    const NetworkSpawnPoint& point = *(*Spawned)[cursor % count];  // some may have gone
    // Moves on even past points that don't fit. With 3 points and the cursor at 2, it asks 2, 0,
    // 1.
    cursor = (cursor + 1) % count;
    if (id < 0 || point.applicableIds.Contains(id)) return place(point);
  }
  Log::Error(Format("Can't find spawn point for id {0} in {1}", id, Scenes::ActiveName()));
  return {};
}

}  // namespace game
