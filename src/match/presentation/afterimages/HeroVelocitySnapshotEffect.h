#pragma once

#include "match/net/sync/CircularBuffer.h"
#include "match/players/DamageInfo.h"
#include "match/presentation/afterimages/CachedSnapshot.h"

namespace engine {
class Camera;
}  // namespace engine

namespace game {

class HeroSnapshotPlayer;
class PlayerData;

// Leaves afterimages where a hero was a moment ago, if it is fast: the local one always, others after its hits and
// when they have just been knocked out.
class HeroVelocitySnapshotEffect : public Component {
  DESCRIBED(HeroVelocitySnapshotEffect, Component)

 public:
  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void Check(Vector3 view);
  bool IsWatched() const;
  void OnPreCullCamera(Camera* camera);
  void OnPlayerTookDamage(const Hit& hit);

  FIELD(updateInterval, float) = 0.05f;
  FIELD(minSnapshotDistance, float) = 1.8f;
  FIELD(maxTimeBetweenShots, float) = 0.375f;  // in which it must have come that far
  FIELD(knockedOutMaxTimeBetweenShots, float) = 0.5f;

  Ref<Hero> hero;
  Ref<HeroSnapshotPlayer> player;
  CircularBuffer<CachedSnapshot> cachedSnapshots{1};
  Vector3 lastSnapshotPlayPos;
  // Game time.
  double nextUpdateTime = 0, lastSnapshotPlayTime = -INFINITY, damageReceivedFromLocalPlayerTime = -INFINITY;
};

}  // namespace game
