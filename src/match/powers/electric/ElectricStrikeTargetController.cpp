/*
 * Runs the bolt on one victim along a timeline: Strike sets the times and enables the component,
 * and OnPhysicsStep derives the state from the clock, from casting through stun to none, where it
 * disables itself. Entering the stun starts the damage and the first search for another victim,
 * which is repeated while the stun lasts. A find goes out through the power's RpcInfect, which
 * leads back to Infect here and on to the next controller's Strike. OnLateFrame draws the beam
 * from the same times.
 */
#include "match/powers/electric/ElectricStrikeTargetController.h"

#include "engine/audio/AudioSource.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/motion/Ease.h"
#include "engine/world/Random.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/BodyParts.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/hero/rig/HeroRig.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Players.h"
#include "match/powers/PowerTools.h"
#include "match/powers/electric/ElectricStrikeSkeletonEffect.h"
#include "match/presentation/camera/SuperCoolEffect.h"

namespace game {

REGISTER(ElectricStrikeTargetController);

namespace {

constexpr double kBeamDuration = 0.2, kImmunity = 0.5;
constexpr BodyOrgan possibleStrikeOrgans[] = {BodyOrgan::Head,      BodyOrgan::Pelvis,   BodyOrgan::LeftHand,
                                              BodyOrgan::RightHand, BodyOrgan::LeftKnee, BodyOrgan::RightKnee};

}  // namespace

void ElectricStrikeTargetController::SetUp() {
  // A headless peer gets no skeletonEffect, so code that touches it has to ask IsHeadless first.
  if (Superpower::IsHeadless) return;
  defaultContineousVolume = electricStrikeContinuous->Volume();
  skeletonEffect = CloneInactive(skeletonEffectPrefab, this);
  skeletonEffect->Init(Hero.Get());
  SuperCoolEffect::DefineStates(GetObject());
}

Ref<Transform> ElectricStrikeTargetController::GetNearestOrgan(Vector3 worldPos) const {
  const HeroRig& rig = RigOf(*Hero);
  auto distance = [&](BodyOrgan organ) { return LengthSquared(rig.GetBodyPart(organ)->Position() - worldPos); };
  return rig.GetBodyPart(std::ranges::min(possibleStrikeOrgans, {}, distance));
}

Vector3 ElectricStrikeTargetController::Origin() const {
  if (!originTransforms[0]) return beamPositions[0];  // its hero is gone
  // Two hands give the point between them. With a single transform, first and last are the same,
  // and the mean is its own position.
  return (originTransforms[0]->Position() + originTransforms.Last()->Position()) / 2;
}

// ---- The timeline

void ElectricStrikeTargetController::Strike(ElectricStrike* superpower, int maxInfectionCount,
                                            const List<Ref<Transform>>& originTrans) {
  Manager = superpower;
  props = superpower->Props;
  maxInfections = maxInfectionCount;
  originTransforms = originTrans;
  projectileCastTime = Clock::Now();
  // Cast at 10 with a stuntDuration of 1.5, the bolt lands at 10.2 and the stun ends at 11.7.
  startTime = projectileCastTime + kBeamDuration;
  endTime = startTime + props.stuntDuration;
  beamPositions.fill(Origin());
  strikeOrgan = GetNearestOrgan(Origin());
  SetEnabled(true);
  Stun(props.stuntDuration);

  if (Superpower::IsHeadless) return;
  skeletonEffect->frequency = props.flickerFrequency;
  skeletonEffect->transitionDuration = props.flickerTransitionSpeed;
  if (IsDirect()) PlayAny(electricStrikeShort, IsLocal() ? 1 : 0.175f, Hero->BreastPosition());
  electricStrikeContinuous->SetVolume(defaultContineousVolume * Loudness());
}

void ElectricStrikeTargetController::OnPhysicsStep() {
  double now = Clock::Now();
  SetState(now < startTime ? ElectricState::ProjectileCasting
           : now < endTime ? ElectricState::Stunt
                           : ElectricState::None);
  if (IsDirect() && now < projectileCastTime + kThrustDuration) ThrustArms();
  if (state == ElectricState::Stunt && Hero->IsActive()) Stunt();
  // Comes after SetState, so that the change to None has put the beam and skeleton away before the
  // steps stop.
  if (!IsBusy()) SetEnabled(false);
}

void ElectricStrikeTargetController::SetState(ElectricState value) {
  // The new value is stored before the comparison, so OnStateChanged already reads the new state.
  if (std::exchange(state, value) != value) OnStateChanged();
}

void ElectricStrikeTargetController::OnStateChanged() {
  if (state == ElectricState::Stunt && Hero->IsActive()) {
    // The stun from Strike began at the cast and would run out kBeamDuration before endTime; this
    // one counts from the landing.
    Stun(props.stuntDuration);
    InfectionCheck();
    StartDamage();
  }
  if (!Superpower::IsHeadless) ShowState();
}

void ElectricStrikeTargetController::Stunt() {
  HeroPhysicsScaler::Still(*Hero->Body);
  if (Clock::Steps() % 10 == 0) InfectionCheck();
}

void ElectricStrikeTargetController::StartDamage() {
  if (!Caster() || props.strikeDamageCount <= 0) return;
  // The tick keeps its own damage and power, so a later Strike that replaces Manager and props
  // doesn't alter ticks already queued. Once the power is gone, they do nothing.
  auto tick = [this, power = Manager, damage = MagicDamage(props.strikeDamage)] {
    if (power) Hero->Status->AddDamage(damage);
  };
  // Seven ticks over 1.5 s fall about 0.214 s apart: the first at once, the last at about 1.29 s,
  // none at the very end.
  for (int i = 1; i < props.strikeDamageCount; ++i)
    TaskMaster::AddDelayed({this, tick}, double(props.stuntDuration) / props.strikeDamageCount * i);
  tick();
}

// ---- Passing it on

void ElectricStrikeTargetController::InfectionCheck() {
  if (maxInfections <= 0 || !Manager || !PowerTools::IsHealthy(*Hero)) return;
  auto placeOf = [this](ElectricStrikeTargetController& other) -> std::optional<Vector3> {
    if (other.Hero->Character()->TeamID() != Hero->Character()->TeamID()) return {};
    // Passes over heroes under current and those freed less than kImmunity ago: with an endTime of
    // 10, one can be reached again from 10.5. This hero drops out as well, as his own endTime
    // still lies ahead.
    if (other.endTime > Clock::Now() - kImmunity) return {};
    return other.Hero->LiveBreastPosition();
  };
  Vector3 from = strikeOrgan->Position() + Hero->LiveBreastPosition() - Hero->BreastPosition();  // in slow motion, too
  Ref<ElectricStrikeTargetController> next = Nearest(*Spawned, from, placeOf);
  if (next && Distance(next->Hero->LiveBreastPosition(), from) < props.infectionRadius)
    Manager->RpcInfect.Everywhere(Hero->Character()->NetId(), next->Hero->Character()->NetId());
}

void ElectricStrikeTargetController::Infect(ElectricStrikeTargetController& target) {
  if (!Manager) return;
  // Each hand-over takes one off: 3 at the first victim becomes 2, 1 and 0 along the chain, so
  // three more can be hit. The single origin makes the new strike an indirect one. The count is
  // read here before it is cleared below, which keeps this hero from passing the bolt on twice.
  target.Strike(Manager.Get(), maxInfections - 1, {GetNearestOrgan(target.Hero->BreastPosition())});
  maxInfections = 0;
}

// ---- What is seen

void ElectricStrikeTargetController::ShowState() {
  electricBeam->GetObject()->SetActive(IsBusy());
  skeletonEffect->SetActive(state == ElectricState::Stunt);
  if (state != ElectricState::Stunt) return electricStrikeContinuous->Stop();
  // A direct strike has played this sound at the cast; a passed-on one is heard when its stun
  // begins.
  if (!IsDirect()) electricStrikeShort.PlayRandom(Hero->BreastPosition());
  // The loop starts 0.33 s late, so in a stun this short it would hardly be heard.
  if (props.stuntDuration <= 0.5f) return;
  electricStrikeContinuous->GetTransform()->SetPosition(Hero->BreastPosition());
  electricStrikeContinuous->SetPitch(Random::Float(0.8f, 1.2f));
  electricStrikeContinuous->PlayDelayed(0.33);
}

// A bolt from the caster soon runs into its victim; one between two victims stays.
void ElectricStrikeTargetController::OnLateFrame() {
  if (Superpower::IsHeadless || !IsBusy()) return;
  auto& [from, to] = beamPositions;
  if (state == ElectricState::ProjectileCasting) {
    from = Origin();
    to = Lerp(from, strikeOrgan->Position(), Evaluate(Ease::OutCubic, Progress(projectileCastTime, startTime)));
  }
  // For a direct bolt landing at 10.2, the beam stays whole until 10.4, is half gone at 10.5 and
  // has shrunk to a point at 10.6. Both ends keep the places they had in the last casting frame.
  float spent = IsDirect() ? Progress(startTime + kBeamDuration, startTime + 2 * kBeamDuration) : 0;
  electricBeam->SetPoints(std::array{Lerp(from, to, spent), to});
}

}  // namespace game
