#pragma once

#include "engine/physics/Physics.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/players/DamageInfo.h"

namespace engine {
class AudioSource;
class ParticleSystem;
}  // namespace engine

namespace game {

class GroundRide;
class PlayerData;

// Shows a model in the place of a hero who rides along the ground, and lets its hits be felt.
class GroundRideFX : public Component {
  DESCRIBED(GroundRideFX, Component)
  ORDER(100)  // after slow motion has posed the hero

 public:
  enum class MoveState { None, Starting, Moving };

  Ref<GroundRide> Super;

  void OnCreate() override;
  void OnFirstFrame() override { Start(SetUp()); }
  void OnLateFrame() override;
  void OnDestroying() override;

 protected:
  virtual void OnActiveChanged(bool isActive);
  virtual void Animate(float pace) = 0;  // each frame of the ride; from 0, standing, to 1, at top speed
  bool ProbeGround();                    // below the model; the mark goes there
  Transform& Pelvis() const;             // as drawn

  float moveSpeed = 0;  // as drawn
  RayHit groundHit;

 private:
  Routine SetUp();
  void WearHerosColors();
  void SetState(MoveState value);
  Routine MoveStart();
  void OnPlayerTookDamage(const Hit& hit);

  FIELD(look, Ref<Transform>);         // holds all that follows
  FIELD(movePivot, Ref<Transform>);    // the model; its first mesh has the hero's materials' colours
  FIELD(groundPivot, Ref<Transform>);  // the mark below it
  FIELD(puff, Ref<ParticleSystem>);    // as the hero changes

  Vector3 prevPosition;
  MoveState state = MoveState::None;
};

}  // namespace game
