#pragma once

#include "match/powers/rides/GroundRideFX.h"
#include "models/MinMax.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

// The shell scrapes the louder and higher, the faster it slides.
class GroundShellFX : public GroundRideFX {
  DESCRIBED(GroundShellFX, GroundRideFX)

 protected:
  void OnActiveChanged(bool isActive) override;
  void Animate(float pace) override;

 private:
  FIELD(audioSource, Ref<AudioSource>);
  FIELD(slideLoopVolume, MinMaxFloat) = {0, 0.6f};
  FIELD(enterSfx, SoundIdentityReference);
  FIELD(leaveSfx, SoundIdentityReference);
};

}  // namespace game
