/*
 * Drives a door by physics between two places. Open, Close and StateToggle only choose a target
 * through Slide and Aim; each physics step on the host then pushes the body towards it, holds it
 * within its limits and arms or disarms the deadly collider. Clients apply no force and read the
 * door's state from where it is.
 */
#include "match/rules/arena/doors/SlidingDoorController.h"

#include "engine/navigation/NavLink.h"
#include "engine/world/Object.h"
#include "match/hero/DeadlyCollider.h"
#include "match/rules/arena/Mechanism.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(SlidingDoorController);

void SlidingDoorController::OnCreate() {
  rigid = Get<RigidBody>();
  deadlyCollider = GetInChildren<DeadlyCollider>();
  // The flag is cleared as it is read, so positions already in world space are never converted a
  // second time.
  if (std::exchange(localSpace, false)) MoveIntoWorld();
  // Aim is used rather than Slide, so the door takes its first place without a sound.
  Aim(openOnAwake);
  GetTransform()->SetPosition(targetPosition);
}

void SlidingDoorController::MoveIntoWorld() {
  for (Vector3* place : {&openedPosition, &closedPosition, &minPos, &maxPos})
    *place = Mechanism::FromParent(*this, *place);
  // A turned parent can swap the corners: after half a turn about the vertical, x limits of -1 and
  // 1 become 1 and -1. Sorting each axis restores their order.
  if (clampMinPosition && clampMaxPosition)
    std::tie(minPos, maxPos) = std::pair(Min(minPos, maxPos), Max(minPos, maxPos));
}

void SlidingDoorController::Aim(bool open) {
  IsOpened = open;
  targetPosition = open ? openedPosition : closedPosition;
  if (offMeshLink) offMeshLink->activated = open;
}

void SlidingDoorController::Slide(bool open) {
  Aim(open);
  Mechanism::PlayForAll(open ? openSfx : closeSfx, GetTransform()->Position());
}

void SlidingDoorController::OnPhysicsStep() {
  const Vector3 position = GetTransform()->Position(), deltaPosition = targetPosition - position;
  if (Mechanism::IsShownOnly())  // the steering help must not lead a player round an open door
    Aim(Distance(position, openedPosition) < Distance(position, closedPosition));
  if (!net::NetworkServer::IsActive()) return;
  if (Length(deltaPosition) > maxDeltaDistance) rigid->Add(Normalized(deltaPosition) * forceValue, forceMode);
  KeepWithinLimits();
  if (deadlyCollider) deadlyCollider->GetObject()->SetActive(!IsOpened && Length(rigid->Velocity()) > deadlyVelocity);
}

void SlidingDoorController::KeepWithinLimits() {
  constexpr float kPlay = 0.01f;
  Vector3 position = GetTransform()->Position(), velocity = rigid->Velocity();
  bool isLimited = false;
  for (int axis = 0; axis < 3; ++axis) {
    // Only an axis that is out by more than 0.01 is corrected: with a minimum of 0, -0.03 goes
    // back to 0 and loses its speed, while -0.005 is left alone. The other axes keep their motion.
    const bool isBelow = clampMinPosition && position[axis] < minPos[axis] - kPlay;
    if (!isBelow && !(clampMaxPosition && position[axis] > maxPos[axis] + kPlay)) continue;
    position[axis] = isBelow ? minPos[axis] : maxPos[axis];
    velocity[axis] = 0;
    isLimited = true;
  }
  if (!isLimited) return;
  GetTransform()->SetPosition(position);
  rigid->SetVelocity(velocity);
}

}  // namespace game
