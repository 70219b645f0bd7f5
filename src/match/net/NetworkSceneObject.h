#pragma once

#include "match/net/NetworkObject.h"

namespace engine {
class Collider;
class RigidBody;
}  // namespace engine

namespace game {

struct SpawnPoint;

// What the host does with one that has left its box.
enum class OutOfRangeAction { None, Disable, Reset, Destroy, DisableComponents, RaiseEventOnly };
ENUM_NAMES(OutOfRangeAction, None, Disable, Reset, Destroy, DisableComponents, RaiseEventOnly)

// A thing of the arena that moves about: debris, an obstacle, a bomb. It knows where it belongs and what happens when
// it gets too far away.
class NetworkSceneObject : public NetworkObject<NetworkSceneObject> {
  DESCRIBED(NetworkSceneObject, NetworkObject<NetworkSceneObject>)

 public:
  // On the host, before it is put elsewhere or can't be touched any more: hands let go of it.
  static inline PerWorld<Event<NetworkSceneObject*>> OnTakenAway;

  FIELD(onOutOfBounds, OutOfRangeAction) = OutOfRangeAction::Disable;
  FIELD(componentsToDisable, List<Ref<Component>>);
  FIELD(boundingBoxMin, Vector3) = Vector3(-100);  // in the world
  FIELD(boundingBoxMax, Vector3) = Vector3(100);

  Ref<RigidBody> Rigid;
  Event<NetworkSceneObject*> OnOutOfBoxTriggered;

  static bool IsInBoundingBox(Vector3 position, Vector3 min, Vector3 max);
  bool IsInside() const { return m_IsInside; }  // at the last look

  bool DisableComponents() const { return m_disableComponents; }  // neither seen nor touched, but there
  void SetDisableComponents(bool value);
  void UpdateReferences();  // after something was added below it that goes with them

  void SetState(Vector3 position, Quaternion rotation, Vector3 scale);  // at rest

  // Host, for all peers.
  void SetInitialState(const SpawnPoint& place);  // where the next reset puts it
  void ResetState();
  void SetActivity(bool active);
  static void ResetAllStates();

  void Initialize() override;
  void OnEachFrame() override;

 private:
  struct Placement {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;
  };

  void OnDisableComponentsSync(bool value);
  void StoreInitialState(Vector3 position, Quaternion rotation, Vector3 scale) {
    m_Initial = {position, rotation, scale};
  }
  void Restore();
  void Activate(bool active);
  void LookWhereItIs();
  void Leave();

  SyncVar<bool> m_disableComponents{this, &NetworkSceneObject::OnDisableComponentsSync};
  bool m_IsPlaced = false;
  bool m_IsInside = false;
  Placement m_Initial;
  std::vector<Ref<Collider>> m_Colliders;
  std::vector<Ref<Component>> m_Looks;  // renderers and shadows

 public:
  ClientRpc<Vector3, Quaternion, Vector3> RpcSetInitialState{this, "RpcSetInitialState",
                                                             &NetworkSceneObject::StoreInitialState};
  ClientRpc<> RpcResetState{this, "RpcResetState", &NetworkSceneObject::Restore};
  ClientRpc<bool> RpcSetActivity{this, "RpcSetActivity", &NetworkSceneObject::Activate};
};

}  // namespace game
