/*
 * Shows the state of the simulated saucer by tweens, sounds, particles and a smoothed, swaying
 * motion. The saucer's two events switch between opposite pairs of tweens, and a loss of health in
 * flight adds a flash and a shake. The frame update follows the simulated place only while the
 * component is enabled, which the active event decides. The tweens must be built before the first
 * of these handlers runs, since the handlers restart them.
 */
#include "match/powers/ufo/UFORenderer.h"

#include "engine/audio/AudioSource.h"
#include "engine/base/Noise.h"
#include "engine/graphics/Particles.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Teams.h"
#include "match/powers/PowerTools.h"
#include "match/powers/ufo/UFO.h"
#include "match/presentation/PlayerRendererComponents.h"
#include "match/presentation/camera/CameraTargetManager.h"
#include "match/presentation/camera/SuperCoolEffect.h"

namespace game {

REGISTER(UFORenderer);

namespace {

constexpr float kTweenDuration = 0.25f;
constexpr float kSteepestLean = 20;  // degrees

// Around zero. Each pair of offsets is one axis's own path through the noise.
Vector3 Wobble(float t, Vector3 along, Vector3 across, Vector3 amplitude) {
  // If the noise runs from 0 to 1, an amplitude of 1 sways by at most half a unit to either side.
  for (int i = 0; i < 3; ++i) amplitude[i] *= Noise(t + along[i], t + across[i]) - 0.5f;
  return amplitude;
}

}  // namespace

void UFORenderer::OnInitialize() {
  Hero& pilot = *Manager()->Hero();
  BuildTweens();
  BuildDamageTweens();
  // Elsewhere cameraTarget stays null, by which OnActiveChanged knows to leave the camera alone.
  if (PowerTools::IsLocal(pilot)) {
    cameraTarget = NewObject("ufo_camera_target", this)->GetTransform();
    cameraTarget->SetLocalPosition(cameraOffset);
  }
  pilot.GetInChildren<NetworkPlayerEventTrigger>()->HealthChangeListeners.Add(this);
  Manager()->OnActiveChanged.Add(this, &UFORenderer::OnActiveChanged);
  Manager()->OnLiftingChanged.Add(this, &UFORenderer::OnLiftingChanged);
  SuperCoolEffect::DefineStates(GetObject());
  // Called by hand to show the present state, as the saucer may already be flying when this is
  // made. Sounds are allowed only afterwards.
  OnActiveChanged();
  OnLiftingChanged();
  playSfx = true;
}

void UFORenderer::BuildTweens() {
  auto scale = [](Transform* target, Vector3 from, Vector3 to, Ease ease) {
    return Tweens::Scale(target, to, kTweenDuration).From(from).Ease(ease);
  };
  onActivateTween = scale(GetTransform(), Vector3(), Vector3(1), Ease::OutBack);
  onDeactivateTween = scale(GetTransform(), Vector3(1), Vector3(), Ease::InBack);
  Transform* cone = lightRenderer->GetTransform();
  // The cone's own scale is taken as fully open, so it must be read before a tween changes it.
  // Shut, it keeps its height and loses only its width.
  Vector3 open = cone->LocalScale(), shut(0, open.y, 0);
  onLiftTween = scale(cone, shut, open, Ease::OutBack);
  onDropTween = scale(cone, open, shut, Ease::InBack);
}

void UFORenderer::BuildDamageTweens() {
  // The first material with an emission colour is used and the search ends there. The slot is
  // captured by value because the accessors live on in the tween.
  for (int slot = 0; slot < shipRenderer->Materials().Count(); ++slot) {
    if (!shipRenderer->Materials()[slot]->Has(EMISSION_ID)) continue;
    auto get = [slot](Renderer& ship) { return ship.OwnMaterial(slot).GetColor(EMISSION_ID); };
    auto set = [slot](Renderer& ship, Color color) { ship.OwnMaterial(slot).SetColor(EMISSION_ID, color); };
    auto glow = [&](Color to) { return Tweens::Value(shipRenderer.Get(), get, set, to, 0.03f).Ease(Ease::Linear); };
    // White in 0.03 s, held for 0.15 s, then black in 0.03 s: a flash of 0.21 s in all.
    damageEmissionTween =
        Tweens::Sequence(this).Append(glow(Color::White())).Interval(0.15f).Append(glow(Color::Black()));
    damageTween = Tweens::Punch(GetTransform(), PosePart::Rotation, Vector3(4), kTweenDuration, 20).Delay(0.08f);
    return;
  }
  Log::Error("Error: Renderers do not have emission materials");
}

// ---- What changes

void UFORenderer::OnActiveChanged() {
  bool isFlying = Manager()->IsActive();
  // Both places are set together, so the first frame sees no speed from the distance to where the
  // last flight ended.
  steadyPosition = ufoPrevPosition = Place();
  GetTransform()->SetPose(steadyPosition, Euler(0, Seat().EulerAngles().y, 0));
  (isFlying ? onDeactivateTween : onActivateTween).Pause();
  (isFlying ? onActivateTween : onDeactivateTween).Restart();
  CheckVisibility();
  isFlying ? hoverSfx->Play() : hoverSfx->Stop();
  if (playSfx) {
    (isFlying ? activateSFX : deactivateSFX).Play(steadyPosition);
    puff->Play();
  }
  // The target joins the camera's group only for the flight; on other devices there is none.
  if (!cameraTarget || !CameraTargetManager::HasInstanceCheck()) return;
  TargetGroup& group = *CameraTargetManager::Inst()->Group();
  isFlying ? group.Add(cameraTarget.Get(), 10, 1) : group.Remove(cameraTarget.Get());
}

void UFORenderer::OnLiftingChanged() {
  bool isLifting = Manager()->IsLifting();
  bool isFriend = Manager()->Hero()->Character()->TeamID() == Teams::LocalTeam();
  // Chosen at each switch and by the viewer's team, so the same beam is blue to some and red to
  // others.
  lightRenderer->OwnMaterial().SetMainColor(isFriend ? blueLight : redLight);
  (isLifting ? onDropTween : onLiftTween).Pause();
  (isLifting ? onLiftTween : onDropTween).Restart();
  isLifting ? liftParticles->Play() : liftParticles->Stop();
  if (playSfx) (isLifting ? liftActivateSFX : liftDeactivateSFX).Play(GetTransform()->Position());
}

// By objects, which the kill cam leaves alone.
void UFORenderer::CheckVisibility() {
  bool isFlying = Manager()->IsActive();
  // Disabling stops the frame updates but not the handlers, which can enable it again at the next
  // flight.
  SetEnabled(isFlying);
  for (Object* part : {shipRenderer->GetObject(), lightRenderer->GetObject(), liftParticles->GetObject()})
    part->SetActive(isFlying);
  Manager()->Hero()->Refs->rendering->SetHidden(isFlying);
}

void UFORenderer::OnHealthChanded(uint16_t, int delta) {
  // Healing and unchanged health show nothing, nor does damage outside a flight.
  if (delta >= 0 || !Manager() || !Manager()->IsActive()) return;
  damageEmissionTween.Restart();
  damageTween.Restart();
}

// ---- Hovering

const Transform& UFORenderer::Seat() const { return *Manager()->Hero()->Syncher()->RenderRig->pelvis; }

// Never the parking place: the camera would follow.
Vector3 UFORenderer::Place() const {
  // The pilot sits at kSeat from the saucer, so taking that away gives the saucer's place: a
  // pelvis at height 3 means a saucer at 3.4.
  return Manager()->IsParked() ? Seat().Position() - UFO::kSeat : Manager()->GetTransform()->Position();
}

void UFORenderer::OnEachFrame() {
  // Without time passed, the velocity below would be a division by zero.
  if (!Manager() || !Manager()->IsReady || Clock::Delta() <= 0) return;
  const float t = float(Clock::Now()) * noiseFrequency, topSpeed = Manager()->Props.xzSpeed;
  const Vector3 place = Place(), velocity = (place - std::exchange(ufoPrevPosition, place)) / Clock::Delta();
  bool isFarOff = Distance(steadyPosition, place) > 1;
  // Small corrections are walked off at no more than the top speed. Beyond one metre it jumps, as
  // it would trail behind for too long.
  steadyPosition = isFarOff ? place : MoveTowards(steadyPosition, place, topSpeed * Clock::Delta());
  GetTransform()->SetPosition(steadyPosition + Wobble(t, {0, 2.88f, 4.12f}, {1.47f, 3.14f, 5.31f}, posNoiseAmplitude));
  // Full pitch comes at half the speed asked for, because the saucer never reaches all of it. With
  // 8 m/s asked for, 2 m/s gives 0.925 and 4 m/s gives 1.1.
  hoverSfx->SetPitch(Lerp(0.75f, 1.1f, InverseLerp(0, topSpeed / 2, Length(velocity))));
  Lean(velocity, Wobble(t, {0, 1.81f, 3.12f}, {0.74f, 2.41f, 4.31f}, rotNoiseAmplitude));
}

// Always forwards: the angles of a climb lie above 270.
void UFORenderer::Lean(Vector3 velocity, Vector3 sway) {
  Transform& own = *GetTransform();
  Vector3 angles(0, own.EulerAngles().y, 0);
  // Below about 0.22 m/s over the ground there is no course worth turning to, so it keeps its
  // heading and levels out.
  if (velocity.x * velocity.x + velocity.z * velocity.z > 0.05f) {
    Vector3 course = EulerAngles(Look(velocity));
    // A dive of 10 degrees leans by 10 and one of 45 by 20; a climb that reads as 330 also becomes
    // 20.
    angles = {std::min(course.x, kSteepestLean), course.y, 0};
  }
  own.SetRotation(Lerp(own.Rotation(), Euler(angles + sway), Clock::Share(0.1f)));
}

}  // namespace game
