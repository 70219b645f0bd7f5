/*
 * Keeps watch over an object of the arena and brings it back, hides or removes it when it leaves
 * its box. Initialize stores where it belongs; on the host OnEachFrame then compares its position
 * with the box at intervals, and Leave carries out the chosen action. Changes are made on the host
 * and reach the clients through RPCs and the synced m_disableComponents, whose hook runs the same
 * setter there.
 */
#include "match/net/NetworkSceneObject.h"

#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/scene/IShadowProjector.h"
#include "match/net/Hook.h"
#include "match/net/SpawnPoint.h"
#include "match/net/sync/NetworkTransform.h"

namespace game {

REGISTER(NetworkSceneObject);

using net::HostOnly, net::NetworkServer;

namespace {

constexpr int kFramesBetweenLooks = 3;

bool IsLook(Component& part) { return As<Renderer>(part) || As<IShadowProjector>(part); }

}  // namespace

void NetworkSceneObject::Initialize() {
  NetworkObject::Initialize();
  // A second call must not store the place again, since the object may have moved from where it
  // belongs.
  if (std::exchange(m_IsPlaced, true)) return;
  const Transform& place = *GetTransform();
  m_IsInside = IsInBoundingBox(place.Position(), boundingBoxMin, boundingBoxMax);
  Rigid = Get<RigidBody>();
  m_Initial = {place.Position(), place.Rotation(), place.LocalScale()};
  UpdateReferences();
}

void NetworkSceneObject::UpdateReferences() {
  // The other actions don't need the lists. They stay empty then, and SetDisableComponents changes
  // only the body and componentsToDisable.
  if (onOutOfBounds != OutOfRangeAction::DisableComponents) return;
  m_Colliders.clear();
  m_Looks.clear();
  for (const Ref<Component>& part : GetAllInChildren<Component>()) {
    if (auto* collider = As<Collider>(*part)) m_Colliders.push_back(collider);
    if (IsLook(*part)) m_Looks.push_back(part);
  }
}

// ---- Its box

bool NetworkSceneObject::IsInBoundingBox(Vector3 p, Vector3 min, Vector3 max) {
  // The faces belong to the box: with a maximum of 100, an x of 100 is still inside.
  return min.x <= p.x && p.x <= max.x && min.y <= p.y && p.y <= max.y && min.z <= p.z && p.z <= max.z;
}

void NetworkSceneObject::OnEachFrame() {
  if (onOutOfBounds == OutOfRangeAction::None || !NetworkServer::IsActive()) return;
  if (Clock::Frames() % kFramesBetweenLooks == 0) LookWhereItIs();
}

void NetworkSceneObject::LookWhereItIs() {
  bool isInside = IsInBoundingBox(GetTransform()->Position(), boundingBoxMin, boundingBoxMax);
  // Only the step from inside to outside counts: going from x = 99 to 101 with a maximum of 100
  // calls Leave once, and staying outside doesn't repeat it. The new value is stored before Leave,
  // because Reset and DisableComponents come back here and would otherwise call Leave without end.
  if (std::exchange(m_IsInside, isInside) && !isInside) Leave();
}

void NetworkSceneObject::Leave() {
  // Clients get here through SetState when a reset reaches them. They take no action but still
  // raise the event below.
  if (NetworkServer::IsActive()) switch (onOutOfBounds) {
      case OutOfRangeAction::Disable:
        SetActivity(false);
        break;
      case OutOfRangeAction::Reset:
        ResetState();
        break;
      case OutOfRangeAction::Destroy:
        NetworkDestroy();
        break;
      case OutOfRangeAction::DisableComponents:
        SetDisableComponents(true);
        break;
      case OutOfRangeAction::None:
      case OutOfRangeAction::RaiseEventOnly:
        break;
    }
  OnOutOfBoxTriggered.RaiseGuarded(this);
}

// ---- What is seen and touched of it

void NetworkSceneObject::SetDisableComponents(bool value) {
  if (Hook::AssignError()) return;
  m_disableComponents = value;
  if (NetworkServer::IsActive()) {
    // Raised while the colliders are still on, so that holders let go before the object can't be
    // touched.
    if (value) OnTakenAway->RaiseGuarded(this);
    // A kinematic body isn't moved by gravity, so it doesn't fall through the floor while its
    // colliders are off.
    if (Rigid) Rigid->SetKinematic(value);
    for (const Ref<Collider>& collider : m_Colliders)
      if (collider) collider->SetEnabled(!value);
    LookWhereItIs();
  }
  for (const Ref<Component>& part : componentsToDisable)
    if (part) part->SetEnabled(!value);
  for (const Ref<Component>& part : m_Looks)
    if (part) part->SetEnabled(!value);
}

void NetworkSceneObject::OnDisableComponentsSync(bool value) {
  Hook::Apply([&] { SetDisableComponents(value); });
}

// ---- Where it is

void NetworkSceneObject::SetState(Vector3 position, Quaternion rotation, Vector3 scale) {
  // Comes before the move, so that nobody holding it is still attached when it jumps.
  if (NetworkServer::IsActive()) OnTakenAway->RaiseGuarded(this);
  GetTransform()->SetPose(position, rotation);
  GetTransform()->SetLocalScale(scale);
  if (Rigid) {
    Rigid->SetVelocity({});
    Rigid->SetAngularVelocity({});
  }
  // Else clients would show it on its way there.
  if (Ref<NetworkTransform> stream = Get<NetworkTransform>(); stream && stream->IsSender()) stream->SendInitial();
  // Looks at once instead of waiting for the next turn, so an object put back inside can leave
  // again and be noticed.
  LookWhereItIs();
}

void NetworkSceneObject::Restore() {
  SetState(m_Initial.position, m_Initial.rotation, m_Initial.scale);
  // The Disable action may have switched it off, so a reset has to switch it on again.
  Activate(true);
}

void NetworkSceneObject::SetInitialState(const SpawnPoint& place) {
  if (!HostOnly()) return;
  if (place.setPosition) m_Initial.position = place.position;
  if (place.setRotation) m_Initial.rotation = Euler(place.rotation);
  if (place.setScale) m_Initial.scale = place.scale;
}

// The place goes along: who came later may know another one.
void NetworkSceneObject::ResetState() {
  if (!HostOnly()) return;
  Restore();
  // Must come before RpcResetState, which puts the object where the client's own m_Initial says.
  RpcSetInitialState(m_Initial.position, m_Initial.rotation, m_Initial.scale);
  RpcResetState();
}

void NetworkSceneObject::Activate(bool active) { GetObject()->SetActive(active); }

void NetworkSceneObject::SetActivity(bool active) {
  if (!HostOnly()) return;
  Activate(active);
  RpcSetActivity(active);
}

void NetworkSceneObject::ResetAllStates() {
  if (!HostOnly()) return;
  for (NetworkSceneObject& object : *Spawned) object.ResetState();
}

}  // namespace game
