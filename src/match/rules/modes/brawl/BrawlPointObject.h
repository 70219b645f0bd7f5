#pragma once

#include "match/net/NetworkObject.h"

namespace game {

class Hero;
class Hero_VolumeTrigger;

// A point that lies in the arena for whoever takes it. The host uses them again and again.
class BrawlPointObject : public NetworkObject<BrawlPointObject> {
  DESCRIBED(BrawlPointObject, NetworkObject<BrawlPointObject>)

 public:
  static inline PerWorld<Registry<BrawlPointObject>> ActivePoints;
  static Ref<BrawlPointObject> TryFindIdle();  // none while all are in use

  Event<Vector3> OnThrown;  // from there; on all peers, as the next one
  Event<> OnClaimed;

  FIELD(ScoreValue, float) = 1;

  bool IsActive() const { return m_IsActive; }
  void SetIsActive(bool value);
  Vector3 WorldPosition() const { return worldPosition; }
  double TimeElapsedSinceActiveChanged() const;

  // Host.
  void Activate(Vector3 fromPos, Vector3 toPos);  // it flies there, and can be taken a moment later
  void Deactivate() { Withdraw(0); }              // nobody took it

  void OnCreate() override;
  void OnDestroying() override;

 private:
  void Withdraw(uint8_t controllerId);
  void OnActiveChanged();
  Routine Arm();
  void OnHeroEntered(Hero* hero);
  void SpawnFX(Vector3 from) { OnThrown.Raise(from); }
  void ClaimFX(uint8_t) { OnClaimed.Raise(); }
  void OnActiveChangeHook(bool value);

  SyncVar<Vector3> worldPosition{this};
  SyncVar<bool> m_IsActive{this, &BrawlPointObject::OnActiveChangeHook};

  double activeChangeTimestamp = 0;    // game time
  Ref<Hero_VolumeTrigger> heroVolume;  // host only
  RoutineHandle m_Arming;

 public:
  ClientRpc<Vector3> RpcSpawnFX{this, "RpcSpawnFX", &BrawlPointObject::SpawnFX};
  ClientRpc<uint8_t> RpcClaimFX{this, "RpcClaimFX", &BrawlPointObject::ClaimFX};  // who took it; 0 = nobody
};

}  // namespace game
