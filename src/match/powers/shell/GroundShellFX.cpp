/*
 * Starts and stops the sliding loop with the ride, marks both ends with a sound, and ties volume
 * and pitch to the pace: at 0.5 the pitch is 0.75.
 */
#include "match/powers/shell/GroundShellFX.h"

#include "engine/audio/AudioSource.h"
#include "engine/world/Transform.h"

namespace game {

REGISTER(GroundShellFX);

void GroundShellFX::OnActiveChanged(bool isActive) {
  GroundRideFX::OnActiveChanged(isActive);
  isActive ? audioSource->Play() : audioSource->Stop();
  (isActive ? enterSfx : leaveSfx).Play(Pelvis().Position());
}

void GroundShellFX::Animate(float pace) {
  audioSource->SetVolume(slideLoopVolume.Lerp(pace));
  audioSource->SetPitch(Lerp(0.5f, 1.0f, pace));
  ProbeGround();
}

}  // namespace game
