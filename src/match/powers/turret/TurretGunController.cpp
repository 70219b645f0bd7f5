/*
 * Runs a planted turret through states derived from the clock times that Begin sets. While it is
 * active, the host picks a hero, then a body part, and sends RpcFire with the organ its own ray
 * met. Fire then shows the shot on peers that draw, and on the host also schedules the damage for
 * the bullet's arrival. The synced target is turned into local objects by UpdateLookAtTarget,
 * which runs on a change and again while no bone has been found.
 */
#include "match/powers/turret/TurretGunController.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/physics/Physics.h"
#include "engine/world/Random.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyPartController.h"
#include "match/hero/BodyParts.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/RagdollState.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/powers/FreeProjectile.h"
#include "match/powers/PowerTools.h"
#include "match/powers/turret/TurretGunProjectile.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "net/NetworkTime.h"

namespace game {

REGISTER(TurretGunController);

using net::NetworkServer, net::NetworkTime;

namespace {

constexpr float kRingSpeed = 60;  // degrees in a second

// On the wire an organ is its place here.
constexpr auto allOrganValues = [] {
  // Slot i holds the flag 1 << i, so the flag 8 travels as 3. The width of AnchorSphere gives just
  // enough slots to reach it.
  std::array<BodyOrgan, std::bit_width(unsigned(BodyOrgan::AnchorSphere))> organs{};
  for (size_t i = 1; i < organs.size(); ++i) organs[i] = BodyOrgan(1 << i);
  return organs;
}();

BodyOrgan OrganAt(uint8_t index) { return index < allOrganValues.size() ? allOrganValues[index] : BodyOrgan::None; }
// An organ missing from the table yields the table's size, which OrganAt turns into None.
uint8_t IndexOf(BodyOrgan organ) { return uint8_t(std::ranges::find(allOrganValues, organ) - allOrganValues.begin()); }

}  // namespace

void TurretGunController::OnCreate() {
  PlantedObject::OnCreate();
  using enum BodyOrgan;
  for (BodyOrgan organ :
       {Head, Pelvis, Middle, Breast, LeftShoulder, LeftArm, LeftHand, RightShoulder, RightArm, RightHand})
    randomBodyPart.Add(organ, 10);
  onTargetHeroIdChanged.OnChanged.Add(this, &TurretGunController::OnTargetHeroIdChanged);
  onTargetHeroBodyPartChanged.OnChanged.Add(this, &TurretGunController::OnTargetHeroBodyPartChanged);
}

void TurretGunController::OnFirstFrame() {
  PlantedObject::OnFirstFrame();
  // A peer that received RpcBegin is already busy here; one that came later is idle while the
  // shared folding time still lies ahead.
  if (!IsBusy() && NetworkTime::Time() < foldedTime) CatchUp();
  if (!NetworkServer::IsHeadless())
    SuperCoolEffect::OnProjectileShown->Add(this, &TurretGunController::OnProjectileShown);
}

void TurretGunController::ShowSide() {
  PaintBar(UseBlueColor ? healthSliderBlue : healthSliderRed);
  for (const Ref<MeshRenderer>& part : {gunMeshRenderer, platformMeshRenderer}) {
    List<Ref<Material>> materials = part->Materials();
    materials[0] = UseBlueColor ? gunBlueMaterial : gunRedMaterial;  // the paint; the others are its metal
    part->SetMaterials(materials);
  }
  radiusSpriteParent->GetInChildren<SpriteRenderer>()->color = UseBlueColor ? radiusSpriteBlue : radiusSpriteRed;
}

// ---- Its time

void TurretGunController::Begin(Vector3 place, Quaternion rotation) {
  position = place;
  StandAt(place, rotation);
  // The change of state plays a sound at position, so position must be set before this.
  SetState(TurretState::Starting);
  startTime = Clock::Now();
  // With the default lifetime, a start at 100 s gives active at 100.6, disabling at 115.6 and idle
  // at 116.2.
  activeTime = startTime + STARTING_DURATION;
  disableTime = activeTime + Props.maxLifetime;
  idleTime = disableTime + DISABLE_DURATION;
  // Game time is each peer's own, so the end is shared in network time. It needs idleTime, set
  // just above.
  if (NetworkServer::IsActive()) foldedTime = NetworkTime::Time() + (idleTime - startTime);
  if (NetworkServer::IsHeadless()) return;
  radiusSpriteParent->SetRotation({});
  radiusSpriteParent->SetLocalScale(Vector3(Props.maxRadius));
  healthSlider->SetValue(1);
}

// It was planted before this peer came.
void TurretGunController::CatchUp() {
  Begin(GetTransform()->Position(), GetTransform()->Rotation());
  // Of a life of 16.2 s with 6.2 s left, 10 s were missed. All four times move back by that much,
  // which leaves 5.6 s of shooting. Begin does not touch foldedTime on a client, so the host's
  // value is still there.
  const double missed = (idleTime - startTime) - (foldedTime - NetworkTime::Time());
  for (double* time : {&startTime, &activeTime, &disableTime, &idleTime}) *time -= missed;
}

void TurretGunController::OnEachFrame() {
  using enum TurretState;
  double now = Clock::Now();
  // Taking the state from the time alone lets a long frame skip a state and still land in the
  // right one. Before Begin all the times are 0, which gives Idle.
  SetState(now < activeTime ? Starting : now < disableTime ? Active : now < idleTime ? Disabling : Idle);
  if (state == Active) OnActive();
  // Checked after OnActive, so the host reacts to its own new choice in the same frame.
  onTargetHeroIdChanged.Check(targetHeroId);
  onTargetHeroBodyPartChanged.Check(targetHeroBodyPartIndex);
  if (IsBusy() && !NetworkServer::IsHeadless())
    radiusSpriteParent->SetRotation(radiusSpriteParent->Rotation() * Euler(0, kRingSpeed * Clock::Delta(), 0));
}

void TurretGunController::SetState(TurretState value) {
  if (std::exchange(state, value) != value) OnStateChanged();
}

void TurretGunController::OnStateChanged() {
  childTransform->GetObject()->SetActive(IsBusy());
  if (NetworkServer::IsHeadless()) return;
  if (state == TurretState::Starting) {
    for (const Ref<TweenPlayer>& tween : disableTweens) tween->Pause();  // a client may still be folding it
    Restart(startTweens);
    startSfx.PlayRandom(position);
  } else if (state == TurretState::Disabling) {
    Restart(disableTweens);
    disableSfx.PlayRandom(position);
  }
}

void TurretGunController::OnActive() {
  double now = Clock::Now();
  if (NetworkServer::IsActive()) {
    // The order matters: a new target makes the body part due at once and puts the next shot off.
    if (now >= nextTargetCheckTime) CheckTarget();
    if (now >= nextBodyPartChangeTime && !ChooseBodyPart()) return;
    if (now > nextFireTime) {
      nextFireTime = now + Props.fireRate;
      if (targetHero) RpcFire.Everywhere(IndexOf(OrganInLineOfFire()));
    }
  }
  if (!lookAtTarget) UpdateLookAtTarget();  // its hero may not have been ready here when it was chosen
  if (lookAtTarget) TurnGun();
  // Falls from 1 at the start to 0 when folding ends, so the bar counts both 0.6 s phases as well
  // as the shooting.
  if (healthSlider) healthSlider->SetValue(1 - Clamp01(float((now - startTime) / (idleTime - startTime))));
}

// ---- Its aim

BodyOrgan TurretGunController::TargetOrgan() const { return OrganAt(targetHeroBodyPartIndex); }

void TurretGunController::CheckTarget() {
  nextTargetCheckTime = Clock::Now() + 0.2;
  targetHero = FindTarget();
  uint32_t id = targetHero ? targetHero->Character()->NetId() : 0;
  if (id == targetHeroId) return;
  targetHeroId = id;
  // Zero is always due, so OnActive chooses a part of the new target in this same frame.
  nextBodyPartChangeTime = 0;
  // Gives the gun one firing interval, 0.5 s by default, to turn before the first shot.
  nextFireTime = Clock::Now() + Props.fireRate;
}

// Whom it has, it keeps.
Ref<Hero> TurretGunController::FindTarget() const {
  auto distanceOf = [this](Hero& hero) { return LengthSquared(hero.Body->Pelvis.Position() - position); };
  // Distances are compared squared, which spares the roots: a radius of 4.5 becomes 20.25.
  float least = Props.maxRadius * Props.maxRadius;
  if (targetHero && PowerTools::IsHealthy(*targetHero) && distanceOf(*targetHero) <= least) return targetHero;
  Ref<Hero> nearest;
  for (Hero& hero : *Hero::Spawned) {
    if (hero.Character()->TeamID() == friendlyTeamId || !PowerTools::IsHealthy(hero)) continue;
    if (Props.respectAimIgnoredCharacters && AimDriver::IgnoredHeroes->Contains(&hero)) continue;
    if (distanceOf(hero) > least) continue;
    // The limit shrinks to each hero accepted, so the last one accepted is the nearest.
    least = distanceOf(hero);
    nearest = &hero;
  }
  return nearest;
}

bool TurretGunController::ChooseBodyPart() {
  // A part is kept for 2 to 4 s. Without a target the next try is a second away, unless
  // CheckTarget finds somebody sooner.
  nextBodyPartChangeTime = Clock::Now() + (targetHero ? Random::Float(2, 4) : 1);
  if (targetHero) targetHeroBodyPartIndex = IndexOf(randomBodyPart.Drop());
  return bool(targetHero);
}

void TurretGunController::UpdateLookAtTarget() {
  if (targetHeroId == 0 || TargetOrgan() == BodyOrgan::None) {
    lookAtTarget = nullptr;
    return;
  }
  Ref<NetworkCharacter> character = NetworkCharacter::Find(targetHeroId);
  // Clients get their targetHero here, from the synced id; Fire needs it to show a hit.
  targetHero = character && character->Hero()->IsReady() ? character->Hero() : nullptr;
  if (targetHero) lookAtTarget = targetHero->Syncher()->RenderRig->GetBodyPart(TargetOrgan());
}

void TurretGunController::TurnGun() {
  // The host's gun decides what is hit, so it must not follow what slow motion draws.
  BodyPart* part = NetworkServer::IsActive() && targetHero ? targetHero->Body->GetBodyPart(TargetOrgan()) : nullptr;
  Vector3 aim = part ? part->Position() : lookAtTarget->Position();
  Quaternion wanted = Look(aim - aimTurret->Position(), GetTransform()->Up());
  aimTurret->SetRotation(
      RotateTowards(aimTurret->Rotation(), wanted, Props.aimSpeedInAnglesPerSecond * Clock::Delta()));
  Vector3 angles = aimTurret->LocalEulerAngles();
  // Euler angles may come back as 350 for -10. Without the conversion the clamp would turn that
  // into +30 and tip the gun the wrong way.
  angles.x = Props.pitchAngleRange.Clamp(angles.x > 180 ? angles.x - 360 : angles.x);
  aimTurret->SetLocalEulerAngles(angles);
}

// ---- Its shots

BodyOrgan TurretGunController::OrganInLineOfFire() const {
  const LayerMask solid{"Hero", "Dynamic", "Environment", "Mover"};
  RayHit hit;
  // The radius limits the distance to the pelvis, so the ray goes a tenth further, to 4.95 m by
  // default, for limbs beyond it. Only the target's own parts count: a wall or another hero in
  // front gives None. The caller makes sure that targetHero is set.
  if (Physics::Ray(Muzzle(), aimTurret->Forward(), Props.maxRadius * 1.1f, solid, &hit))
    for (BodyPart* part : targetHero->Body->All)
      if (part->trans == hit.transform) return part->controller->organ;
  return BodyOrgan::None;
}

void TurretGunController::Fire(uint8_t hitBodyPartIndex) {
  // A peer that has not resolved the target yet treats the shot as a miss.
  BodyOrgan organ = targetHero ? OrganAt(hitBodyPartIndex) : BodyOrgan::None;
  if (NetworkServer::IsActive() && organ != BodyOrgan::None) ScheduleHit(organ);
  if (!NetworkServer::IsHeadless()) ShowShot(organ);
}

void TurretGunController::ScheduleHit(BodyOrgan organ) {
  std::shared_ptr<BodyParts> body = targetHero->Body;  // keeps the part until then
  // The wait matches the drawn bullet's flight, as both divide distance by projectileSpeed: 3 m at
  // 15 m/s takes 0.2 s.
  if (BodyPart* part = body->GetBodyPart(organ))
    TaskMaster::AddDelayed({this, [this, body, part] { OnBulletHit(targetHero, *part); }},
                           Distance(Muzzle(), part->Position()) / Props.projectileSpeed);
}

void TurretGunController::OnBulletHit(Ref<Hero> victim, BodyPart& bodyPart) {
  Ref<TurretGun> power = Manager();
  // Any of these may have gone while the bullet was under way, and then it neither pushes nor
  // hurts.
  if (!victim || !power || !power->Hero() || !Owner()) return;
  if (PowerTools::CanBePushed(bodyPart.rigid))
    bodyPart.Impulse(Normalized(bodyPart.Position() - aimTurret->Position()) * Props.projectileHitImpulseForce);
  victim->Movement->ragdoll->appliedForce = 0;
  victim->Status->AddDamage(DamageInfo::Create(power->Hero(), DamageType::Projectile, DamageFlags::None,
                                               Owner()->AttackValue * Props.damageValue));
}

void TurretGunController::ShowShot(BodyOrgan organ) {
  fireFx->Play();
  Restart(fireTweens);
  // Fire passes an organ only when targetHero is set, so it can be followed here. With a bone the
  // bullet tracks it; otherwise it flies straight from the muzzle.
  if (Ref<Transform> bone = organ == BodyOrgan::None ? nullptr : targetHero->Syncher()->RenderRig->GetBodyPart(organ))
    FreeProjectile(*this, projectiles, projectilePrefab).Fire(Muzzle(), bone);
  else
    FreeProjectile(*this, projectiles, projectilePrefab).Fire(Muzzle(), aimTurret->Forward());
}

void TurretGunController::OnProjectileShown(PlayerData* aggressor, List<Ref<Transform>>* shown) {
  if (Owner() == aggressor) shown->Add(GetTransform());
}

}  // namespace game
