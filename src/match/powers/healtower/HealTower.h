#pragma once

#include "match/powers/planted/PlantingPower.h"

namespace engine {
class Material;
class MeshRenderer;
}  // namespace engine

namespace game {

class HealTowerController;
class SkinElement;

struct HealTowerProperties {
  DESCRIBED(HealTowerProperties)
  FIELD(maxTowerCount, float) = 1;
  FIELD(maxLifetime, float) = 15;
  FIELD(healRate, float) = 0.5f;       // seconds between pulses
  FIELD(damageMultiplier, float) = 1;  // of its attacker's attack
  FIELD(healValue, float) = 0.05f;     // share of a hero's hit points, for each pulse
  FIELD(maxRadius, float) = 4.5f;      // level
};

// Plants a totem that heals its team.
class HealTower : public PlantingPower {
  DESCRIBED(HealTower, PlantingPower)

 public:
  HealTowerProperties Props;

 protected:
  Routine StartUp() override;
  bool TrySpawn() override;
  bool HasOneLeft() const override;

 private:
  void SetUpStick();
  Routine StickAnimation();
  void RaiseArms();

  FIELD(controllerPrefab, Ref<HealTowerController>);
  FIELD(shamanStick, Ref<SkinElement>);
  FIELD(rubyRenderer, Ref<MeshRenderer>);
  FIELD(blueRubyMaterial, Ref<Material>);
  FIELD(redRubyMaterial, Ref<Material>);
};

}  // namespace game
