#pragma once

#include "engine/physics/Physics.h"
#include "match/hero/DamagableObject.h"
#include "match/players/DamageInfo.h"
#include "match/powers/rides/Ride.h"
#include "online/records/Volumes.h"

namespace game {

class NetworkInput;
class NetworkTransform;
class PlayerData;
class UFODamageListener;
class UFORenderer;

struct UFOProperties {
  DESCRIBED(UFOProperties)
  FIELD(disableEnergyCollectionWhenActive, bool) = true;
  // What is asked for, in m/s; the saucer does five eighths of it.
  FIELD(xzSpeed, float) = 8;
  FIELD(ySpeed, float) = 5;
  FIELD(maxDistanceFromBorders, float) = 2.5f;  // nothing reads it
  FIELD(pickUpHealthyPlayers, bool) = true;
  FIELD(pickUpTeammates, bool) = false;
};

// While its button is down the hero flies a saucer, which is this object: up by Jump, down by Dive. Lift switches on a
// beam that pulls up what is below it.
class UFO : public Ride {
  DESCRIBED(UFO, Ride)

 public:
  static constexpr Vector3 kSeat{0, -0.4f, 0};  // of the pilot's pelvis

  UFOProperties Props;
  Event<> OnActiveChanged, OnLiftingChanged;

  bool IsActive() const { return m_isActive; }
  void SetIsActive(bool value);
  bool IsLifting() const { return m_isLifting; }
  void SetIsLifting(bool value);
  bool IsParked() const;  // a client may hear of that before or after the flight's end

  void OnCreate() override;
  void OnEachFrame() override;
  void OnPhysicsStep() override;
  void OnDestroying() override;

 protected:
  Routine StartUp() override;
  float ExitHeight() const override { return 1.2f; }

 private:
  static bool GroundRaycast(Vector3 position, RayHit& hit);

  void ActiveChanged();
  void AssistSteering(bool assists);
  void OnIsActiveChangeHook(bool value);
  void OnIsLiftingChangeHook(bool value);
  void OnPlayerTookDamage(const Hit& hit);

  void Park();
  void MovePhysicsStart();
  void StartFromBody();  // where that is now
  void MovePhysicsStop();
  void MovePhysicsUpdate();
  Vector3 Command();
  void KeepOnLeash(Vector3 position);
  void KeepInBounds(Vector3 position);
  void RightItself();

  void Beam(bool isOn);
  void Attract();
  bool IsInBeam(Vector3 point) const { return volume.IsInside(*trans, point); }
  bool IsTeammate(game::Hero& hero) const;
  bool CanPickUp(game::Hero& hero) const;

  FIELD(rendererPrefab, Ref<UFORenderer>);
  FIELD(volume, CylinderVolume);  // of the beam

  SyncVar<bool> m_isActive{this, &UFO::OnIsActiveChangeHook};
  SyncVar<bool> m_isLifting{this, &UFO::OnIsLiftingChangeHook};
  Ref<Transform> trans;
  Ref<UFORenderer> rend;
  Ref<RigidBody> rigid;
  Ref<UFODamageListener> damageListener;
  Ref<NetworkTransform> netTrans;
  Ref<NetworkInput> playerInput;  // outlives the hero
  Vector3 targetPosition, lastRaycastPos;
  RayHit lastHit;                // its point holds the leash
  double disableUntilTime = -1;  // game time
  float moveSpeed = 0, altitudeSpeed = 0;
};

// A blow on the saucer is one on its pilot.
class UFODamageListener : public DamagableObject {
  DESCRIBED(UFODamageListener, DamagableObject)

 public:
  void ReceiveDamage(DamageInfo info) override;

  void OnCreate() override;

 private:
  Ref<UFO> ufo;
};

}  // namespace game
