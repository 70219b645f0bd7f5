/*
 * Holds a turret's shared and local data. The target and the folding time are synced values that
 * the host writes, while the four phase times are game time and are worked out on each peer.
 * RpcBegin starts those times and RpcFire carries each shot. The target travels as plain numbers,
 * from which each peer finds its own targetHero and lookAtTarget.
 */
#pragma once

#include "foundation/core/TrackableValue.h"
#include "foundation/math/RandomDrop.h"
#include "match/hero/BodyOrgan.h"
#include "match/powers/planted/PlantedObject.h"
#include "match/powers/turret/TurretGun.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class Material;
class MeshRenderer;
class ParticleSystem;
}  // namespace engine

namespace game {

class BodyPart;
class TurretGunProjectile;

// The turret. Each peer counts its time and turns its gun; the host chooses the target, shoots and hurts.
class TurretGunController : public PlantedObject<TurretGunController, TurretGun> {
  DESCRIBED(TurretGunController, PlantedObject<TurretGunController, TurretGun>)

 public:
  // Idle covers both the time before Begin and the time after folding; IsBusy is false in both.
  enum class TurretState { Idle, Starting, Active, Disabling };
  // Both come on top of maxLifetime, so the default 15 s of shooting makes a whole life of 16.2 s.
  static constexpr float STARTING_DURATION = 0.6f, DISABLE_DURATION = 0.6f;

  SyncVar<uint32_t> playerNetId{this};  // of its owner's record
  FIELD(aimTurret, Ref<Transform>);

  TurretState State() const { return state; }
  bool IsBusy() const override { return state != TurretState::Idle; }
  BodyOrgan TargetOrgan() const;
  uint8_t TeamID() const { return friendlyTeamId; }

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  void Begin(Vector3 place, Quaternion rotation);
  void CatchUp();
  void ShowSide() override;
  void SetState(TurretState value);
  void OnStateChanged();
  void OnActive();

  void CheckTarget();
  Ref<Hero> FindTarget() const;
  bool ChooseBodyPart();  // false: there is nobody to choose it of
  // Both handlers ignore their argument, because finding the bone takes the id and the part
  // together.
  void OnTargetHeroIdChanged(uint32_t) { UpdateLookAtTarget(); }
  void OnTargetHeroBodyPartChanged(uint8_t) { UpdateLookAtTarget(); }
  void UpdateLookAtTarget();
  void TurnGun();

  // Worked out on each call, since the muzzle moves as the gun turns.
  Vector3 Muzzle() const { return aimTurret->ToWorld(bulletStartPoint); }
  BodyOrgan OrganInLineOfFire() const;
  void Fire(uint8_t hitBodyPartIndex);
  void ScheduleHit(BodyOrgan organ);
  void OnBulletHit(Ref<Hero> victim, BodyPart& bodyPart);
  void ShowShot(BodyOrgan organ);
  void OnProjectileShown(PlayerData* aggressor, List<Ref<Transform>>* shown);

  FIELD(bulletStartPoint, Vector3) = {0, 0, 1};  // the muzzle, from aimTurret
  FIELD(projectilePrefab, Ref<TurretGunProjectile>);
  FIELD(radiusSpriteParent, Ref<Transform>);  // its ring has a radius of 1
  FIELD(fireFx, Ref<ParticleSystem>);
  FIELD(gunMeshRenderer, Ref<MeshRenderer>);
  FIELD(platformMeshRenderer, Ref<MeshRenderer>);
  FIELD(gunBlueMaterial, Ref<Material>);
  FIELD(gunRedMaterial, Ref<Material>);
  FIELD(radiusSpriteBlue, Color) = Color(0, 1, 1, 1);
  FIELD(radiusSpriteRed, Color) = Color(1, 0, 0, 1);
  FIELD(healthSliderBlue, Color) = Color(0, 1, 1, 1);
  FIELD(healthSliderRed, Color) = Color(1, 0, 0, 1);
  FIELD(startSfx, SoundIdentityReferenceArray);
  FIELD(disableSfx, SoundIdentityReferenceArray);
  FIELD(fireTweens, List<Ref<TweenPlayer>>);
  FIELD(startTweens, List<Ref<TweenPlayer>>);
  FIELD(disableTweens, List<Ref<TweenPlayer>>);

  RandomDrop<BodyOrgan> randomBodyPart;
  SyncVar<uint32_t> targetHeroId{this};  // of a character; 0: none
  // A place in the organ table rather than the flag itself, as flags above 128 would not fit in a
  // byte.
  SyncVar<uint8_t> targetHeroBodyPartIndex{this};
  SyncVar<double> foldedTime{this};  // network time; for who joins late
  TrackValueChange<uint32_t> onTargetHeroIdChanged;
  TrackValueChange<uint8_t> onTargetHeroBodyPartChanged;

  TurretState state = TurretState::Idle;
  Vector3 position;
  // Game time.
  double startTime = 0, activeTime = 0, disableTime = 0, idleTime = 0;
  // Only the host acts on these; 0 means due at once.
  double nextFireTime = 0, nextTargetCheckTime = 0, nextBodyPartChangeTime = 0;
  Ref<Hero> targetHero;
  Ref<Transform> lookAtTarget;  // one of its drawn bones
  // Handed to FreeProjectile with the prefab for each shot; a bullet that has arrived is switched
  // off, not destroyed.
  List<Ref<TurretGunProjectile>> projectiles;

 public:
  ClientRpc<Vector3, Quaternion> RpcBegin{this, "RpcBegin", &TurretGunController::Begin};
  // A lost call costs a client the sight of one shot; the damage is scheduled on the host.
  ClientRpc<uint8_t> RpcFire{this, "RpcFire", &TurretGunController::Fire, net::Unreliable};
};

}  // namespace game
