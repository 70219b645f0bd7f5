#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

class PathBase;
class PlayerData;

// Measures how far along its object's path each runner is, and keeps PlayerProgress::List sorted by that.
class PathProgressTracker : public MonoSingleton<PathProgressTracker> {
  DESCRIBED(PathProgressTracker, MonoSingleton<PathProgressTracker>)

 public:
  FIELD(clientUpdateInterval, float) = 0.5f;  // seconds
  FIELD(serverUpdateInterval, float) = 3.5f;  // where no client runs

  const Ref<PathBase>& Path();
  float CalculateProgress(Vector3 worldPosition);  // 0..1, of the path's nearest point
  void MeasureAll();                               // now, not at the next interval

  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  void OnPlayerSpawned(PlayerData* player);
  void OnPlayerDestroyed(PlayerData* player);
  void Measure(PlayerData& player);

  Ref<PathBase> m_path;
  double nextUpdate = 0;  // game time
};

}  // namespace game
