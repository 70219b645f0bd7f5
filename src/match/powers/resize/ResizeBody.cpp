/*
 * Makes a hero grow while its button is held and its energy lasts, and shrink afterwards. Where
 * the hero is active, Control reads the input, swaps the physics body and sets the synchronised
 * isScaled. OnEachFrame watches that flag whether or not the hero is active, and OnIsScaledChanged
 * derives the attack factor, the lock after shrinking and the drawn size from it.
 */
#include "match/powers/resize/ResizeBody.h"

#include "engine/audio/AudioSource.h"
#include "engine/graphics/Particles.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/PowerTools.h"
#include "match/presentation/PlayerRendererComponents.h"

namespace game {

REGISTER(ResizeBodyProperties);
REGISTER(ResizeBody);

namespace {

constexpr const char* kFactor = "resize_body";
constexpr double kLockWithoutRoom = 0.5, kLockAfterShrinking = 1;

}  // namespace

bool ResizeBodyEnergyConsumer::CanConsume() const { return IsHealthy() && HasReserve(); }

Routine ResizeBody::StartUp() {
  co_await Superpower::StartUp();
  Props = Properties<ResizeBodyProperties>();
  EnergyConsumer = std::make_unique<ResizeBodyEnergyConsumer>(*this);
  record = Hero()->Character()->Data();
  defaultScale = Hero()->Syncher()->RenderRig->bonesRoot->LocalScale().x;
  // Only an active hero gets a scaler. Control, which leads to the calls that dereference it, is
  // likewise run for active heroes only.
  if (Hero()->IsActive()) {
    heroScaler = HeroPhysicsScaler::Get(Hero().Get());
    heroScaler->CreateScaledBody(Props.scale);
    GetTransform()->SetPosition(Hero()->Body->PhysicsParent->Position());
  }
  if (!IsHeadless) {
    renderScaleTween =
        Tweens::Value(this, &ResizeBody::renderScale, &ResizeBody::SetRenderScale, 1.0f, 0.35f).Ease(Ease::OutBack);
    audioSource = GetInChildren<AudioSource>();
    PowerTools::QuietenUnlessLocal(*audioSource, *Hero());
  }
  // Comes after the tween and the audio source are set, because the handler uses both unless
  // headless.
  trackIsScaled.OnChanged.Add(this, &ResizeBody::OnIsScaledChanged);
  OnReady();
}

void ResizeBody::OnDestroying() {
  Superpower::OnDestroying();
  // The record outlives the hero, so the factor has to be taken out of it here.
  if (record) record->AttackMultipliers.Set(kFactor, 1);
}

bool ResizeBody::UIReadyToUse() { return Clock::Now() > scaleLockedTimestamp && Superpower::UIReadyToUse(); }

void ResizeBody::OnEachFrame() {
  if (!IsReady) return;
  if (Hero()->IsActive()) Control();
  trackIsScaled.Check(isScaled);
}

void ResizeBody::Control() {
  // Losing the button, the energy or the lock check leads to shrinking, but only for a healthy
  // hero; otherwise the size stays as it is for now.
  bool isWanted = Hero()->Input->Super.State && EnergyConsumer->CanConsume() && Clock::Now() > scaleLockedTimestamp;
  if (isWanted)
    isScaled ? EnergyConsumer->Consume() : TryToGrow();
  else if (isScaled && PowerTools::IsHealthy(*Hero()))
    Shrink();
}

void ResizeBody::TryToGrow() {
  Vector3 pelvis;
  if (!heroScaler->IsItSafeToScale(Props.scale, pelvis)) {
    // Spares the room check on each frame while the button is held: after a failure at 10.0 the
    // next try comes after 10.5.
    scaleLockedTimestamp = Clock::Now() + kLockWithoutRoom;
    return;
  }
  heroScaler->ScaleBody(Props.scale, pelvis);
  isScaled = true;
  if (Props.disableEnergyCollectionWhenScaled) Hero()->Status->collectEnergy = false;
}

void ResizeBody::Shrink() {
  // Needs no check for room, unlike growing, as the body only gets smaller.
  heroScaler->ScaleBody(1, Hero()->Body->Pelvis.Position());
  isScaled = false;
  Hero()->Status->collectEnergy = true;
}

void ResizeBody::OnIsScaledChanged(bool scaled) {
  // Set where the change is noticed rather than in Shrink, so UIReadyToUse also respects it where
  // the hero isn't active.
  if (!scaled) scaleLockedTimestamp = Clock::Now() + kLockAfterShrinking;
  if (record) record->AttackMultipliers.Set(kFactor, scaled ? Props.attackMultiplier : 1);
  float size = scaled ? Props.scale : defaultScale;
  if (IsHeadless) return SetRenderScale(size);
  renderScaleTween.Pause();
  // Starts from the size drawn now, so a shrink that interrupts growth at 1.6 goes on from 1.6
  // instead of jumping.
  renderScaleTween.SetFrom(renderScale);
  renderScaleTween.SetTo(size);
  renderScaleTween.Restart();
  PowerTools::PlayAtBreast(*audioSource, scaled ? scaleUp : scaleDown, *Hero());
  puff->GetTransform()->SetPosition(Hero()->BreastPosition());
  puff->Play();
}

void ResizeBody::SetRenderScale(float value) {
  // The tween calls this over several frames, during which the hero may go.
  if (!Hero()) return;
  renderScale = value;
  Hero()->Syncher()->SetScale(value);
  if (Hero()->Refs->rendering) Hero()->Refs->rendering->SetScale(value);
}

}  // namespace game
