#pragma once

#include <functional>
#include <optional>

#include "foundation/core/MonoSpawnable.h"

namespace game {

enum class SpawnMethod { Random, RoundRobin };

// A place in an arena where those begin whose id it serves, such as a team's.
class NetworkSpawnPoint : public AutoRefMonoSpawnable<NetworkSpawnPoint> {
  DESCRIBED(NetworkSpawnPoint, Component)

 public:
  using Place = std::optional<std::pair<Vector3, Quaternion>>;

  static Place Next(int id);  // a negative one is served by all; none without a point
  static inline PerWorld<std::function<Place(int id)>> Provide{std::function<Place(int)>(&Next)};  // whom others ask
  static inline PerWorld<SpawnMethod> spawnMethod{SpawnMethod::RoundRobin};

  FIELD(applicableIds, List<int>) = List<int>::Empty();

  void OnCreate() override;

 private:
  static inline PerWorld<std::map<int, int>> s_Cursors;  // by id: the next point to ask
};

}  // namespace game
