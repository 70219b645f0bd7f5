#pragma once

#include "engine/physics/RigidBody.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class NavLink;
}

namespace game {

class DeadlyCollider;

// A body that the host pushes to its open or its closed place. The deadly collider below it is there only while it
// closes fast.
class SlidingDoorController : public Component {
  DESCRIBED(SlidingDoorController, Component)

 public:
  bool IsOpened = false;

  FIELD(openOnAwake, bool) = false;
  FIELD(openedPosition, Vector3);
  FIELD(closedPosition, Vector3);
  FIELD(forceMode, ForceMode) = ForceMode::VelocityChange;
  FIELD(forceValue, float) = 100;  // in each step
  FIELD(deadlyVelocity, float) = 2;
  FIELD(maxDeltaDistance, float) = 0.1f;  // so near its place it is pushed no more
  FIELD(offMeshLink, Ref<NavLink>);       // the bots' way through it
  FIELD(openSfx, SoundIdentityReference);
  FIELD(closeSfx, SoundIdentityReference);
  FIELD(clampMinPosition, bool) = false;
  FIELD(minPos, Vector3);
  FIELD(clampMaxPosition, bool) = false;
  FIELD(maxPos, Vector3);
  FIELD(localSpace, bool) = false;  // content gives the four places from its object's parent

  CALLABLE(Open) void Open() { Slide(true); }
  CALLABLE(Close) void Close() { Slide(false); }
  CALLABLE(StateToggle) void StateToggle() { Slide(!IsOpened); }

  void OnCreate() override;
  void OnPhysicsStep() override;

 private:
  void MoveIntoWorld();
  void Aim(bool open);
  void Slide(bool open);
  void KeepWithinLimits();

  Ref<RigidBody> rigid;
  Ref<DeadlyCollider> deadlyCollider;
  Vector3 targetPosition;
};

}  // namespace game
