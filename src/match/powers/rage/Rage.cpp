/*
 * Lets a press of the button set the hero raging for a while, and passes the time he has left to
 * teammates near him. The active side pays and sends RpcApply to all peers, where the controller
 * of the hero concerned takes over. Each teammate therefore needs a controller first, which
 * StartUp and OnSpawned see to. Whoever joins during a rage gets the rest of it by RpcResume.
 */
#include "match/powers/rage/Rage.h"

#include "engine/graphics/Particles.h"
#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/InputState.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/powers/rage/RageHeroController.h"
#include "net/NetworkIdentity.h"

namespace game {

REGISTER(RageProperties);
REGISTER(Rage);

void Rage::OnCreate() {
  Superpower::OnCreate();
  if (!IsHeadless) ModeEventsBase::OnHealthStateChange->Add(this, &Rage::OnHealthStateChange);
}

Routine Rage::StartUp() {
  co_await Superpower::StartUp();
  Props = Properties<RageProperties>();
  EnergyConsumer = std::make_unique<EnergyPerUsageConsumer>(*this);
  game::Hero::OnSpawned->Add(this, &Rage::OnSpawned);
  // Heroes who are there already raise no event. This has to come before the lookup of heroRage,
  // which finds nothing until its hero has a controller.
  for (game::Hero& hero : *game::Hero::Spawned) OnSpawned(&hero);
  heroRage = Hero()->GetInChildren<RageTargetController>();
  if (net::NetworkServer::IsActive()) NetworkPlayer::OnSpawned->Add(this, [this](NetworkPlayer*) { TellOfRages(); });
  OnReady();
}

void Rage::OnSpawned(game::Hero* hero) {
  if (!Hero() || hero->Character()->TeamID() != Hero()->Character()->TeamID()) return;
  // Another Rage in the team goes through the same heroes, so whoever has a controller gets no
  // second one.
  if (!RageTargetController::Of(hero->Character()->NetId())) Clone(controllerEtalon, hero)->SetUp(hero);
}

void Rage::OnEachFrame() {
  if (!IsReady) return;
  // A press during a rage costs nothing and doesn't prolong it.
  if (Hero()->IsActive() && Hero()->Input->Super.WentDown() && EnergyConsumer->CanConsume() && !heroRage->InRage()) {
    EnergyConsumer->Consume();
    RpcApply.Everywhere(heroRage->NetId(), false, Props.duration);
  }
  if (!IsHeadless && rageSphereFx->IsPlaying()) {
    Transform& sphere = *rageFx->GetTransform();
    sphere.SetPosition(Lerp(sphere.Position(), heroRage->Position(), Clock::Share(0.35f)));
  }
}

void Rage::OnPhysicsStep() {
  if (IsReady && Hero()->IsActive() && Clock::Steps() % 8 == 0) Spread();
}

void Rage::Spread() {
  float left = heroRage->TimeLeft();
  if (left <= 1) return;
  // With a duration of 8, the launch radius holds while more than 7 seconds are left, then the
  // usual one; in the last second nobody is infected.
  float radius = (left > Props.duration - 1 ? Props.lunchInfectionRadius : Props.infectionRadius) * Hero()->Body->scale;
  for (RageTargetController& other : *RageTargetController::Spawned) {
    if (heroRage == &other || !other.CanBeInfected() || other.TeamId() != heroRage->TeamId()) continue;
    // A teammate gets what is left, not a full duration, so his rage ends with this one.
    if (LengthSquared(other.Position() - heroRage->Position()) <= radius * radius)
      RpcApply.Everywhere(other.NetId(), true, left);
  }
}

void Rage::Apply(uint32_t netId, bool infected, float duration) {
  Ref<RageTargetController> target = RageTargetController::Of(netId);
  if (!target && net::NetworkIdentity::Spawned->contains(netId)) return Resume(netId, duration);  // he has just come
  if (!target) return Log::Error("Rage Target is not found");
  target->Apply(*this, infected, duration);
  if (!IsHeadless && !infected && IsReady) ShowSphere(duration);
}

void Rage::TellOfRages() {
  // Peers that already show such a rage ignore the message, as ResumeWhenReady skips a target with
  // time left.
  for (RageTargetController& target : *RageTargetController::Spawned)
    if (target.InRage() && target.TeamId() == heroRage->TeamId()) RpcResume(target.NetId(), target.TimeLeft());
}

Routine Rage::ResumeWhenReady(uint32_t netId, double end) {
  // The end is a fixed moment, so waiting uses the rage up: with 5 seconds left and 2 spent
  // waiting, 3 are applied. The wait also ends when time runs out, hence the checks below.
  co_await Until([=, this] { return Clock::Now() >= end || (IsReady && RageTargetController::Of(netId)); });
  Ref<RageTargetController> target = RageTargetController::Of(netId);
  if (IsReady && target && Clock::Now() < end && target->TimeLeft() <= 0)
    Apply(netId, target != heroRage, float(end - Clock::Now()));
}

void Rage::ShowSphere(float duration) {
  rageFx->Stop(true);
  rageFx->GetTransform()->SetPosition(heroRage->Position());
  rageFx->GetTransform()->SetLocalScale(Vector3(Hero()->Syncher()->Scale()));  // the sphere's, too
  ParticleSettings& sphere = rageSphereFx->Settings();
  sphere.duration = duration;
  sphere.startLifetime = duration;
  sphere.startSize = Props.infectionRadius;
  rageFx->Play();
}

void Rage::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  if (state != HealthState::Healthy && character->NetId() == CharacterNetId()) rageFx->Stop(true);
}

}  // namespace game
