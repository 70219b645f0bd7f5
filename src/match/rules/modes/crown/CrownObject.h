#pragma once

#include "engine/world/Layers.h"
#include "foundation/core/ObjectContainer.h"
#include "match/net/NetworkObject.h"
#include "match/players/DamageInfo.h"

namespace engine {
class ParticleSystem;
}

namespace game {

class Hero;
class PlayerData;
struct IWornLook;

// A crown that heroes take from each other. The host says whose it is, and each peer hangs it on that one's head.
class CrownObject : public NetworkObject<CrownObject> {
  DESCRIBED(CrownObject, NetworkObject<CrownObject>)

 public:
  static inline PerWorld<ObjectContainer<CrownObject>> Container;
  static bool IsWornBy(const Ref<PlayerData>& player);  // any crown

  FIELD(walkableLayers, LayerMask);
  FIELD(scorePointMultiplier, float) = 1;
  FIELD(headLocalPosition, Vector3) = {0, 1, 0};
  FIELD(headLocalRotation, Vector3);  // in degrees
  FIELD(idleHeightFromGround, float) = 1.2f;

  uint32_t PrevOwnerId = 0;      // who was the last to lose it
  double prevOwnerLostTime = 0;  // game time

  uint32_t OwnerId() const { return m_ownerId; }  // network id of the record of who wears it; 0 = nobody
  void SetOwnerId(uint32_t id);
  void SetOwner(Ref<Hero> hero);  // host; none: it falls free. Not for one who is down or has a crown
  void UpdateOwnerParent();

  void OnCreate() override;
  void OnEachFrame() override;
  void OnTriggerBegin(Collider& other) override;
  void OnDestroying() override;

 private:
  void OnPlayerKnockOut(const Hit& hit);
  void OnOwnerIdChange(uint32_t id);
  bool Ground();  // false: there is none, and it is lost
  void SetWorldPosition(Vector3 worldPos);
  void PutOnHead();
  Ref<Hero> Wearer() const;

  SyncVar<uint32_t> m_ownerId{this, &CrownObject::OnOwnerIdChange};

  Ref<Collider> trigger;
  Ref<IWornLook> look;
  Ref<ParticleSystem> idleParticles;
  Vector3 initialScale;

 public:
  ClientRpc<Vector3> RpcSetWorldPosition{this, "RpcSetWorldPosition", &CrownObject::SetWorldPosition};
};

}  // namespace game
