#pragma once

#include "match/players/DamageInfo.h"
#include "match/rules/ModeManagerBase.h"

namespace game {

class BrawlPointObject;

// Points for whoever knocks others out. Whoever is killed, or knocked out just before the end, loses his own: they lie
// around him for anybody to take.
class BrawlModeManager : public ModeManagerBase {
  DESCRIBED(BrawlModeManager, ModeManagerBase)

 public:
  FIELD(pointPrefab, Ref<BrawlPointObject>);
  FIELD(knockOutScorePoints, float) = 1;
  FIELD(killScorePoints, float) = 2;
  FIELD(maxPointSpawnCountPerPlayer, int) = 8;
  FIELD(maxPointLifetime, float) = 25;  // seconds

  game::GameplayMode GameplayMode() const override { return game::GameplayMode::Brawl; }
  void OnActive() override;
  // Host. Without an aggressor it was the arena.
  virtual void OnPlayerKnockOut(const Hit& hit);
  virtual void OnPlayerKilled(const Hit& hit);
  void SpawnPoints(PlayerData* victim);

  struct Spilling {
    Ref<BrawlPointObject> point;
    int most;
    float dropHeight;  // from so far above the victim they look for ground
  };
  static void Spill(PlayerData* victim, const Spilling& spilling);  // the same in any mode

  void OnCreate() override;
  void OnDestroying() override;

 private:
  static void Reward(PlayerData* aggressor, float points, double safeSeconds);
};

}  // namespace game
