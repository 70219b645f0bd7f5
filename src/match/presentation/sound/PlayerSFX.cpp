/*
 * Plays a hero's footsteps by distance covered and a rising series of tones by the clock. The
 * frame method checks both, and the event handler only arms or disarms the tones by moving their
 * next timestamp.
 */
#include "match/presentation/sound/PlayerSFX.h"

#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/math/MathX.h"
#include "foundation/time/EveryFrames.h"
#include "match/hero/Hero.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/Headless.h"
#include "match/presentation/visuals/NetworkedVFX.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "ui/sound/SoundManager.h"

namespace game {

REGISTER(PlayerSFX);

void PlayerSFX::OnCreate() {
  if (EndsOnHeadless(this)) return;
  Hero = GetInParents<game::Hero>();
  FootstepSource = GetInChildren<SoundSource>();
  playerParticles = Hero->GetInChildren<PlayerParticles>();
  NetworkedVFX::OnPowerPunchChange->Add(this, &PlayerSFX::OnPowerPunchChange);
}

void PlayerSFX::OnFirstFrame() {  // sounds come from the chest
  GetTransform()->SetParent(Hero->Syncher()->RenderRig->breast.Get(), false);
  GetTransform()->SetLocalPosition({});
  GetTransform()->SetLocalRotation({});
}

void PlayerSFX::OnEachFrame() {
  constexpr float kOthersVolume = 0.245f;
  // Both checks run on one frame in five, so steps and tones can come slightly later than their
  // thresholds.
  if (!EveryFrames(5)) return;
  float volume = playerParticles->IsLocal() ? 1 : kOthersVolume;
  if (!playerParticles->IsJumping) Step(volume);
  if (Clock::Now() > ppaNextTimestamp) Anticipate(volume);
}

void PlayerSFX::Step(float volume) {
  Vector3 place = playerParticles->Pelvis()->Position();
  float scale = Hero->Syncher()->Scale();
  // Squares are compared to save a root. At scale 1 the pelvis must be more than 0.6 away from the
  // last step, as 0.6 * 0.6 = 0.36, and larger heroes must go farther.
  if (LengthSquared(place - lastFootstepPos) <= feetStepDistance * scale * feetStepDistance) return;
  lastFootstepPos = place;
  const SoundIdentityReference* step = (scale > 1.2f ? footstepsHeavy : footsteps).Any();
  if (!step || !SoundManager::HasInstanceCheck()) return;
  if (const SoundClip* clip = SoundManager::Inst()->clipContainer->GetClip(step->identityId))
    FootstepSource->Play(*clip, clip->volume * volume, clip->GetPitch(), false, place);
}

void PlayerSFX::Anticipate(float volume) {
  ppaNextTimestamp = Clock::Now() + ppaInterval;
  if (const SoundIdentityReference* tone = powerPunchAnticipation.Any())
    tone->PlayWithMultipledVolume(volume, ppaPitch, false, Hero->BreastPosition());
  // Raised after playing, so the first tone has the lowest pitch. By default each tone adds 0.5 *
  // 0.15 = 0.075: 0.7, 0.775, 0.85 and so on, until the eighth stays at 1.2.
  ppaPitch = MathX::MoveTowards(ppaPitch, ppaPitchRange.max, (ppaPitchRange.max - ppaPitchRange.min) * ppaInterval);
}

void PlayerSFX::OnPowerPunchChange(game::Hero* hero, bool on, Side) {
  if (hero != Hero.Get() || !playerParticles->IsLocal()) return;
  // The largest double lies beyond any game time, so it switches the tones off without a separate
  // flag.
  ppaNextTimestamp = on ? Clock::Now() : std::numeric_limits<double>::max();
  ppaPitch = ppaPitchRange.min;
}

}  // namespace game
