/*
 * Puts a flying action on the hero where he is active and carries its ignition and thrust to the
 * other peers as two synced values. Each frame the active side packs the thrust into a byte and
 * pays energy while the engine burns. Peers that draw then compare the synced ignition with what
 * they last showed, and drive tweens, particles, flame lines and sound from it. Nothing of this
 * runs until StartUp has set IsReady.
 */
#include "match/powers/jetpack/Jetpack.h"

#include "engine/audio/AudioSource.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Particles.h"
#include "engine/world/Object.h"
#include "engine/world/Random.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/rig/SkinElement.h"
#include "match/net/sync/NetworkCompression.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/powers/PowerTools.h"
#include "match/powers/jetpack/AI_JetpackPilot.h"
#include "match/presentation/camera/CameraShaker.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/visuals/HeroSkinTarget.h"

namespace game {

REGISTER(Jetpack);

JetpackEnergyConsumer::JetpackEnergyConsumer(game::Superpower& superpower)
    : EnergyPerSecondConsumer(superpower), jetPackAction(superpower.Hero()->Movement->GetAction<JetpackAction>()) {}

// The price follows the action's own thrust, not the synced byte. At -1 nothing is paid, at 0 half
// and at 1 all: with a price of 10 and a thrust of 0.5 it is 7.5 per second.
void JetpackEnergyConsumer::Consume() { Pay(Price() * Clock::Delta() * Clamp01((jetPackAction->thrust + 1) / 2)); }

Routine Jetpack::StartUp() {
  co_await Superpower::StartUp();
  Props = Properties<JetPackProperties>();
  if (Hero()->IsActive()) {
    auto action = std::make_shared<JetpackAction>(*Hero());
    action->props = Props;
    action->OnIgnitionChanged.Add(this, &Jetpack::SetIgnited);
    jetPackAction = action.get();
    Hero()->Movement->AddAction(action);
  }
  if (!IsHeadless) SetUpLook();
  // The consumer's constructor looks the action up in Movement, so it has to be made after
  // AddAction.
  EnergyConsumer = std::make_unique<JetpackEnergyConsumer>(*this);
  OnReady();
  if (Hero()->IsActive()) TeachBot();
}

// Now it knows how powers of this kind are used.
void Jetpack::TeachBot() {
  Ref<PlayerData> record = Hero()->Character()->Data();
  Ref<AI_Controller> bot = record ? record->Get<AI_Controller>() : nullptr;
  // Only the controller that holds this very hero gets the pilot, as that steers by this jetpack.
  if (!bot || bot->hero != Hero()) return;
  bot->Superpower = std::make_unique<AI_JetpackPilot>(*this);
  bot->Superpower->SetUp(bot.Get());
}

void Jetpack::SetUpLook() {
  Ref<SkinElement> pack = GetInChildren<SkinElement>();
  pack->SetUp(Hero()->Get<HeroSkinTarget>().Get());
  Transform* worn = pack->GetTransform();
  // Both tweens read the pack's full scale here, so they have to be made before it is set to zero
  // below; later they would grow it to nothing.
  activateTween = Tweens::Scale(worn, worn->LocalScale(), 0.3f).From(Vector3()).Ease(Ease::OutBack);
  deactivateTween = Tweens::Scale(worn, Vector3(), 0.3f).From(worn->LocalScale()).Ease(Ease::InBack);
  worn->SetLocalScale({});
  pack->GetObject()->SetActive(true);
  sound->SetLoop(true);
  // This is no loudness but the share of the way to the wanted volume: 0.4 for the local hero,
  // 0.007 for others, whose engines swell far more slowly.
  if (!PowerTools::IsLocal(*Hero())) sfxVolume *= 0.0175f;
  trackIgnited.OnChanged.Add(this, &Jetpack::OnIgnitionChanged);
  SuperCoolEffect::OnStop->Add(this, &Jetpack::RefreshVisibility);
  RefreshVisibility();
}

float Jetpack::Thrust() const { return ByteCompression::Decompress254(thrust, -1, 1); }

int Jetpack::OverrideSkinVisibility(int visibleAreas) {
  // Clears just the Back bit, so areas that were hidden before stay hidden.
  return ignited ? visibleAreas & ~int(SkinArea::Back) : visibleAreas;
}

void Jetpack::OnEachFrame() {
  if (!IsReady) return;
  if (Hero()->IsActive()) {
    thrust = ByteCompression::Compress254(jetPackAction->thrust, -1, 1);
    if (jetPackAction->Ignition()) EnergyConsumer->Consume();
  }
  if (IsHeadless) return;
  // Polled, because SetIgnited is called only where the action lives; elsewhere the flag changes
  // by sync.
  trackIgnited.Check(ignited);
  UpdateFX();
}

// ---- What each peer shows

void Jetpack::OnIgnitionChanged(bool value) {
  if (value) {
    if (PowerTools::IsLocal(*Hero()) && CameraShaker::HasInstanceCheck())
      CameraShaker::Inst()->PlayContinuous(Random::InSphere() * 1.5f, 0.3f);
    // Starts silent at the lowest pitch, and UpdateFX glides both up from there.
    sound->SetVolume(0);
    sound->SetPitch(soundPitch.min);
    sound->Play();
    // UpdateFX moves the dust only in every third frame, so it is placed at once here.
    UpdateGroundDust();
  }
  (value ? deactivateTween : activateTween).Pause();
  (value ? activateTween : deactivateTween).Restart();
  RefreshVisibility();
  Hero()->Get<HeroSkinTarget>()->RefreshVisability();
}

void Jetpack::RefreshVisibility() {
  // This also runs when SuperCoolEffect stops, whatever the engine does, so it sets all effects
  // anew from `ignited`.
  if (!Hero()) return;
  auto run = [this](ParticleSystem& effect) { ignited ? effect.Play() : effect.Stop(); };
  run(*groundDustFX);
  for (const auto* effects : {&flamesFX, &secondaryFX})
    for (const Ref<ParticleSystem>& effect : *effects) run(*effect);
  for (const Ref<LineRenderer>& line : flameLines) line->SetEnabled(ignited);
}

void Jetpack::UpdateFX() {
  if (ignited) {
    UpdateFlames(Thrust01());
    GlideSound(soundVolume.Lerp(Thrust01()), Clamp01(sfxVolume), soundPitch.Lerp(Thrust01()), 0.5f);
    if (Clock::Frames() % 3 == 0) UpdateGroundDust();
  } else if (sound->IsPlaying()) {
    GlideSound(0, 0.2f, soundPitch.min, 0.1f);
    // The glide only comes closer to zero, so anything below 0.01 counts as silence; stopping also
    // ends this branch.
    if (sound->Volume() < 0.01f) sound->Stop();
  }
}

void Jetpack::GlideSound(float volume, float volumeShare, float pitch, float pitchShare) {
  sound->SetVolume(Lerp(sound->Volume(), volume, Clock::RealShare(volumeShare)));
  sound->SetPitch(Lerp(sound->Pitch(), pitch, Clock::RealShare(pitchShare)));
}

void Jetpack::UpdateFlames(float power) {
  // A double, since game time times 25 soon grows too large for a float to keep the flicker
  // smooth. The two sines' frequencies, 2 and pi, have no common period, so the sum, between -2
  // and 2, doesn't visibly repeat. At full power a line of 4 varies by up to 1.6; at no power it
  // stays at 1.
  double phase = flameLineNoiseSpeed * Clock::Now();
  float flicker = float(std::sin(phase * 2) + std::sin(phase * kPi));
  for (const Ref<LineRenderer>& line : flameLines)
    line->SetPoint(1, {0, 0, flameLineLength.Lerp(power) + flicker * power * flameLineNoiseLength});
  for (const Ref<ParticleSystem>& flames : flamesFX) {
    flames->Settings().startSpeed = flameFXSpeed.Lerp(power);
    flames->Settings().rate = flameFXRate.Lerp(power);
  }
}

void Jetpack::UpdateGroundDust() {
  ParticleSettings& dust = groundDustFX->Settings();
  Vector3 breast = Hero()->BreastPosition();
  RayHit ground;
  dust.isEmitting = PowerTools::IsBlocked(breast, breast - Vector3(0, 15, 0), &ground);
  if (!dust.isEmitting) return;
  // 0 up to a distance of 1, 1 from 5 on. At 3 it is 0.5: rate 60, radius 1.5 and speeds from 1.4
  // to 2.4. The speeds take 1 - height because their ranges run from high up to the ground.
  float height = Clamp01((ground.distance - 1) / 4);
  dust.rate = groundDustFXRate.Lerp(height);
  dust.startSpeed = {groundDustFXSpeedMin.Lerp(1 - height), groundDustFXSpeedMax.Lerp(1 - height)};
  dust.radius = groundDustFXRadius.Lerp(height);
  groundDustFX->GetTransform()->SetPose(ground.point + Vector3(0, 0.3f, 0), Look(ground.normal));
}

}  // namespace game
