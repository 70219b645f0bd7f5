/*
 * Takes a bomb from Idle through Spawned and Tiggered back to Idle, and reuses idle ones for later
 * throws. Spawn picks or clones a bomb, copies the thrower's data into it and launches it; an
 * opponent who enters the trigger lights the fuse, and the delayed explosion ends in Idle. State
 * changes go through SetState, after which StateChanged applies physics and trigger on the host,
 * and fuse and blast wherever there is a screen. Owner is cleared on the way to Idle, so whatever
 * needs the thrower has to run before that.
 */
#include "match/powers/bomber/BomberBomb.h"

#include "engine/graphics/Particles.h"
#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/HostileCollider.h"
#include "match/hero/InteractableObject.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/GrabAction.h"
#include "match/hero/movement/Movement.h"
#include "match/net/Hook.h"
#include "match/net/NetworkSceneObject.h"
#include "match/net/SpawnPoint.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/Players.h"
#include "match/players/Teams.h"
#include "match/powers/PowerTools.h"
#include "match/powers/bomber/BomberFX.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/presentation/visuals/GameplayParticles.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"
#include "match/rules/Hero_VolumeTrigger.h"
#include "match/rules/SceneData.h"
#include "online/records/SceneSettings.h"
#include "ui/sound/SoundSource.h"

namespace game {

REGISTER(BomberBomb);

using net::NetworkServer;

void BomberBomb::OnInitialized() {
  if (!NetworkServer::IsHeadless()) {
    fuseParticles = Clone(rendererPrefab, this)->GetInChildren<ParticleSystem>();
    alarm = fuseParticles->GetTransform()->Child(0)->Get<ParticleSystem>();
  }
  rigid = Get<RigidBody>();
  io = Get<InteractableObject>();
  trigger = Get<Hero_VolumeTrigger>();
  sceneObject = Get<NetworkSceneObject>();
  renderers = GetAllInChildren<Renderer>();
  sceneObject->UpdateReferences();
  // Entering heroes are judged on the host alone, so other peers drop the trigger. ApplyState,
  // which switches it, runs only on the host as well.
  if (NetworkServer::IsActive())
    SetUpOnHost();
  else
    Destroy(Ref<Component>(trigger));
}

void BomberBomb::SetUpOnHost() {
  scaleUpTween = Tweens::Scale(GetTransform(), Vector3(spawnScale.max), 0.5f).From(spawnScale.min).Ease(Ease::OutBack);
  rigid->SetCentreOfMass({0, -0.15f, 0});  // it comes to rest with its fuse up
  BoxVolume arena = VolumeExtension::GetBoundingBoxThatContainsVolumes(SceneData::Inst()->Settings()->bounds);
  sceneObject->boundingBoxMin = arena.min;
  sceneObject->boundingBoxMax = arena.max;
  sceneObject->OnOutOfBoxTriggered.Add(this, &BomberBomb::OnOutOfSceneBounds);
  trigger->OnEnter.Add(this, &BomberBomb::OnHeroTriggerEnter);
  HostileCollider::OnTookDamage->Add(this, &BomberBomb::OnHostileColliderTookDamage);
  PlayerData::OnDestroyed->Add(this, &BomberBomb::OnPlayerDestroyed);
  NetworkPlayer::OnSpawned->Add(this, [this](NetworkPlayer*) { TellOfThrower(); });  // he has got all objects
  // Nothing has changed yet; the call brings components, trigger and grab flags in line with the
  // state the bomb starts in.
  StateChanged(State(), State());
}

void BomberBomb::OnFirstFrame() {
  if (NetworkServer::IsHeadless()) return;
  SuperCoolEffect::OnStop->Add(this, &BomberBomb::OnSuperCoolCompeted);
  LocalTeamColorManager::OnRefresh->Add(this, [this](bool) { PaintAlarm(); });  // who joins late learns his team last
}

// ---- A throw

void BomberBomb::Spawn(Bomber* bomber, Vector3 position, Vector3 force) {
  if (!net::HostOnly()) return;
  BomberBomb& bomb = IdleOrNew(bomber->bombPrefab);
  bomb.Arm(*bomber);
  bomb.Launch(position, force);
}

// An idle bomb is reused whoever threw it before. The prefab is cloned and spawned over the
// network only when none is at rest.
BomberBomb& BomberBomb::IdleOrNew(const Ref<BomberBomb>& prefab) {
  for (BomberBomb& bomb : *Spawned)
    if (bomb.State() == BombState::Idle) return bomb;
  BomberBomb* bomb = Clone(prefab, Vector3(), Quaternion());
  bomb->GetObject()->SetName("bomb");
  NetworkServer::Spawn(bomb->GetObject());
  return *bomb;
}

// Has to run while the bomb is still idle: Launch raises OnStateChanged, and CountBombs then looks
// for Owner. The properties are copied, so fuse and blast keep the values of this throw even if
// the bomber's hero has gone meanwhile.
void BomberBomb::Arm(Bomber& bomber) {
  Owner = bomber.Hero()->Character()->Data();
  props = bomber.Props;
  trigger->volume.sphere.radius = props.triggerRadius;
  trigger->InsideVolume.Clear();
  HostileCollider& hostile = *Get<HostileCollider>();
  hostile.owner = bomber.Hero();
  hostile.io = io;
  hostile.damageType = DamageType::ThrownObject;
}

void BomberBomb::Launch(Vector3 position, Vector3 force) {
  // Leaving Idle comes first, since it switches the components back on and TellOfThrower says
  // nothing for an idle bomb.
  SetState(BombState::Spawned);
  TellOfThrower();
  sceneObject->SetState(position, {}, Vector3(spawnScale.min));
  SpawnPoint home;  // or a reset of the arena would put it at the world's origin
  home.position = position;
  sceneObject->SetInitialState(home);
  // The test needs the new position set above. A throw that starts outside the box ends at once,
  // and the second state change makes Bomber count again without this bomb.
  if (sceneObject->IsInside())
    rigid->Add(force, ForceMode::VelocityChange);
  else
    SetState(BombState::Idle);  // it would fall for ever
}

void BomberBomb::TellOfThrower() {
  if (State() != BombState::Idle && Owner) RpcThrown.Everywhere(Owner->TeamID());
}

// The team and the state reach a client separately, so the alarm is painted both here and when the
// fuse is lit.
void BomberBomb::SetThrower(uint8_t team) {
  teamId = team;
  PaintAlarm();
}

// ---- Its state

void BomberBomb::SetState(BombState value) {
  BombState old = State();
  // An equal value returns before the event, so putting away a bomb that is already idle has no
  // effect.
  if (Hook::AssignError() || value == old) return;
  m_state = value;
  StateChanged(old, value);
}

// A state that arrives by sync takes the same path, so a client shows the effects and raises the
// event too.
void BomberBomb::OnStateChangeHook(BombState value) {
  Hook::Apply([&] { SetState(value); });
}

void BomberBomb::StateChanged(BombState oldState, BombState newState) {
  // This comes before the event, so listeners find Owner already cleared on an idle bomb.
  if (NetworkServer::IsActive()) ApplyState(newState);
  if (!NetworkServer::IsHeadless()) {
    if (oldState == BombState::Tiggered) PutOutFuse();
    // The blast belongs to the step from Tiggered to Idle, whatever caused it. A bomb put away
    // from Spawned vanishes without one.
    if (oldState == BombState::Tiggered && newState == BombState::Idle) ShowExplosion();
    if (newState == BombState::Tiggered) LightFuse();
  }
  OnStateChanged->RaiseGuarded(this);
}

void BomberBomb::ApplyState(BombState state) {
  bool isIdle = state == BombState::Idle;
  // A fuse left running would go off during a later throw. DelayedExplosion gets here too, but its
  // step to Idle is its last line, so nothing of it is cut off.
  Stop(explosion);
  if (sceneObject->DisableComponents() != isIdle) sceneObject->SetDisableComponents(isIdle);
  trigger->SetEnabled(state == BombState::Spawned);
  io->Set(Property::TargetingIgnore | Property::CantGrab, isIdle);  // bots go for whatever they could grab
  if (state == BombState::Tiggered) explosion = Start(DelayedExplosion(props.explosionDelay));
  if (state == BombState::Spawned) scaleUpTween.Restart();
  if (isIdle) {
    Owner = nullptr;
    LeaveAllHands();
  }
}

// The object lives on after its explosion, so a hero who still held it would have hold of it at
// its next throw. Both hands and the grab target are compared.
void BomberBomb::LeaveAllHands() {
  for (Hero& hero : *Hero::Spawned)
    if (hero.Movement->grabbing->grabTarget == io || hero.Body->leftGrabObject == io ||
        hero.Body->rightGrabObject == io)
      hero.Movement->grabbing->Reset();
}

// ---- What befalls it on the host

void BomberBomb::OnHeroTriggerEnter(Hero* hero) {
  // The thrower and his team can't light it. Once lit, the trigger is off, so a second opponent
  // doesn't start the fuse again.
  if (Owner && hero->Character()->TeamID() != Owner->TeamID() && PowerTools::IsHealthy(*hero))
    SetState(BombState::Tiggered);
}

// It drops beside whom it has struck.
void BomberBomb::OnHostileColliderTookDamage(HostileCollider* collider, DamageInfo) {
  if (State() != BombState::Idle && collider->GetObject() == GetObject()) rigid->SetVelocity(rigid->Velocity() * 0.25f);
}

// Without an owner nobody could ever light it. When the whole match ends, there is nothing to put away.
void BomberBomb::OnPlayerDestroyed(PlayerData* player) {
  if (Owner == player && IsActiveAndEnabled() && NetworkServer::IsActive()) SetState(BombState::Idle);
}

Routine BomberBomb::DelayedExplosion(float delay) {
  co_await Seconds(delay);
  // Exploding comes before Idle because the team and the attack value are read from Owner, which
  // Idle clears.
  if (Owner) Explode();
  SetState(BombState::Idle);
}

void BomberBomb::Explode() {
  // Squared lengths are compared: a radius of 2.3 gives 5.29, so a place 2 away (4) is in reach
  // and one 2.4 away (5.76) is not.
  auto isInReach = [this, centre = GetTransform()->Position()](Vector3 place) {
    return LengthSquared(place - centre) <= props.explosionRadius * props.explosionRadius;
  };
  uint8_t team = Owner->TeamID();
  // Damage doesn't fall off with distance: an attack value of 100 and a multiplier of 2 give 200
  // for each hero in reach.
  DamageInfo damage = DamageInfo::Create(HeroOf(Owner), DamageType::Magic, DamageFlags::None,
                                         Owner->AttackValue * props.attackMultiplier);
  for (Hero& hero : *Hero::Spawned) {
    if (hero.Character()->TeamID() == team || !isInReach(hero.Body->Pelvis.Position())) continue;
    // The later of both times wins, so a longer spell from elsewhere isn't cut short.
    hero.Movement->disableUntil = std::max(hero.Movement->disableUntil, Clock::Now() + props.dizzinessDuration);
    hero.Status->AddDamage(damage);
    // The pelvis alone decides whether a hero is hit, but then the parts are pushed one by one,
    // each from its own place.
    for (BodyPart* part : hero.Body->All) BlowAway(part->rigid);
  }
  for (InteractableObject& prop : InteractableObject::SpawnedObjectsOnly->ItemsList)
    if (prop.category == Category::Prop && io != &prop && isInReach(prop.trans->Position())) BlowAway(prop.rigid);
}

void BomberBomb::BlowAway(const Ref<RigidBody>& body) const {
  if (!PowerTools::CanBePushed(body)) return;
  // The old motion is wiped first, so the push doesn't depend on how fast the body was coming or
  // going.
  body->SetVelocity({});
  body->SetAngularVelocity({});
  body->AddExplosion(props.explosionForce, GetTransform()->Position(), props.explosionRadius, 1);
}

// ---- What each peer shows

void BomberBomb::PaintAlarm() {
  if (alarm) alarm->Settings().startColor = teamId == Teams::LocalTeam() ? friendlyAlarm : hostileAlarm;
}

void BomberBomb::LightFuse() {
  PaintAlarm();
  fuseParticles->Play();
  fusePlayer = fuseSFX.PlayRandom(GetTransform()->Position());
  if (fusePlayer) fuseClipId = fusePlayer->ClipId();
}

void BomberBomb::PutOutFuse() {
  if (fusePlayer && fusePlayer->ClipId() == fuseClipId) fusePlayer->Stop();  // another sound may have taken it over
  fusePlayer = nullptr;
  fuseParticles->Stop();
}

void BomberBomb::ShowExplosion() {
  Vector3 place = GetTransform()->Position();
  explosionsSFX.PlayRandom(place);
  Ref<GameplayParticles> particles = GameplayParticles::Inst();
  if (!particles || !particles->Pools.Find(BomberFX::EXPLOSION_ID)) return;  // no bomber has been seen here yet
  Ref<ParticleSystem> blast = particles->GetFromPool(BomberFX::EXPLOSION_ID);
  blast->GetTransform()->SetPosition(place + Vector3(0, 0.3f, 0));
  blast->Play();
}

// Sets renderers and shadow by the state once the effect has stopped, so that an idle bomb stays
// unseen.
void BomberBomb::OnSuperCoolCompeted() {
  bool isThere = State() != BombState::Idle;
  for (const Ref<Renderer>& renderer : renderers) renderer->SetEnabled(isThere);
  if (Ref<FastShadowProjector> shadow = GetInChildren<FastShadowProjector>()) shadow->SetEnabled(isThere);
}

}  // namespace game
