/*
 * Ties the timed rage of its base class to one hero, raising that hero's multipliers and changing
 * its looks while the rage lasts. SetUp supplies the hero and remembers its normal outline, to
 * which Show returns afterwards.
 */
#pragma once

#include "engine/base/Color.h"
#include "engine/motion/Tween.h"
#include "match/players/HealthState.h"
#include "match/powers/rage/RageTargetController.h"

namespace engine {
class ParticleSystem;
}

namespace game {

class Hero;
class NetworkCharacter;
class PlayerData;

// What a rage does to a hero. Whoever falls loses it.
class RageHeroController : public RageTargetController {
  DESCRIBED(RageHeroController, RageTargetController)

 public:
  Ref<game::Hero> Hero;

  void SetUp(game::Hero* hero);

  Vector3 Position() const override;
  uint8_t TeamId() const override;
  bool CanBeInfected() const override;

  void OnCreate() override;
  void OnDestroying() override;

 protected:
  bool IsControlledLocally() const override;
  void OnInRangeChanged() override;

 private:
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);
  void SetFactors(bool rages);
  void Show();

  FIELD(inRageOutlineWidth, float) = 1;
  FIELD(inRageOutlineColor, Color) = Color(1, 0, 1, 1);
  FIELD(fumes, Ref<ParticleSystem>);  // rise from its head

  Ref<PlayerData> record;  // outlives the hero
  // These two are replaced by the mesh's own values in SetUp, and stay as they are if there is no
  // mesh.
  float defaultOutlineWidth = 1;
  Color defaultOutlineColor = Color::Black();
  Tween rageStartTween;
};

}  // namespace game
