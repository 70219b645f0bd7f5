#pragma once

#include "match/hero/BodyOrgan.h"
#include "match/hero/power/Superpower.h"

namespace game {

class BomberBomb;
class BomberFX;

struct BomberProperties {
  DESCRIBED(BomberProperties)
  FIELD(maxSpawnedCount, int32_t) = 5;  // of one player at a time
  FIELD(triggerRadius, float) = 1.8f;
  FIELD(explosionRadius, float) = 2.3f;
  FIELD(explosionForce, float) = 1000;
  FIELD(explosionDelay, float) = 1.8f;  // seconds of its fuse
  FIELD(attackMultiplier, float) = 2;
  FIELD(dizzinessDuration, float) = 1.5f;
};

// Throws bombs that lie in wait.
class Bomber : public Superpower {
  DESCRIBED(Bomber, Superpower)

 public:
  BomberProperties Props;
  FIELD(bombPrefab, Ref<BomberBomb>);

  int OverrideSkinVisibility(int visibleAreas) override;

  void OnCreate() override;
  void OnEachFrame() override;

 protected:
  Routine StartUp() override;

 private:
  void Spawn();
  void Plant();
  void OnStateChanged(BomberBomb*) { CountBombs(); }
  void CountBombs();

  FIELD(fxPrefab, Ref<BomberFX>);
  FIELD(spawnOrgan, BodyOrgan) = BodyOrgan::Breast;
  FIELD(spawnPosition, Vector3);  // in that part's space
  FIELD(spawnForce, Vector3);     // a velocity, likewise

  Ref<BomberFX> fx;  // none where nobody looks
  ClientRpc<> RpcPlant{this, "RpcPlant", &Bomber::Plant};
};

}  // namespace game
