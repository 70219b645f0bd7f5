#pragma once

#include "engine/base/Curve.h"
#include "engine/world/Component.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class Path;
class RigidBody;
}  // namespace engine

namespace game {

enum class ZiplineState { Idle, PlayingForward, PlayingBackwards };
ENUM_NAMES(ZiplineState, Idle, PlayingForward, PlayingBackwards)

// Runs a handle to the other end of its path when a hero steps into its object's volume, or when nobody has for long.
class ZiplineCarriage : public Component {
  DESCRIBED(ZiplineCarriage, Component)

 public:
  FIELD(handleRigid, Ref<RigidBody>);  // kinematic
  FIELD(carriagePath, Ref<Path>);
  FIELD(speedOverTime, Curve) = Curve::Linear(0, 0, 1, 1);  // the share of the way for the share of the time
  FIELD(delay, float) = 0.3f;                               // to take hold
  FIELD(duration, float) = 8;
  FIELD(maxIdleDuration, float) = 25;
  FIELD(runSfx, SoundIdentityReference);

  ZiplineState State() const { return m_state; }
  float TimeNormalized() const { return timeNormalized; }  // 0 at the path's start
  CALLABLE(Play) void Play();                              // unless it runs

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  void SetState(ZiplineState state);
  void Advance();

  ZiplineState m_state = ZiplineState::Idle;
  FIELD(timeNormalized, float) = 0;
  double stateChangeTimestamp = 0;  // game time
  Vector3 targetPoint;
};

}  // namespace game
