/*
 * Holds the settings and state for two sounds of a hero: steps, due when the hero is far enough
 * from a remembered place, and tones, due when the clock passes a timestamp.
 */
#pragma once

#include "engine/world/Component.h"
#include "match/hero/movement/HeroState.h"
#include "models/MinMax.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace game {

class Hero;
class PlayerParticles;
class SoundSource;

// A hero's steps, and the rising tone of the local one's drawn fist.
class PlayerSFX : public Component {
  DESCRIBED(PlayerSFX, Component)

 public:
  // The member hides the class name inside this class, hence game::Hero in the signatures.
  Ref<game::Hero> Hero;
  Ref<SoundSource> FootstepSource;

  void OnPowerPunchChange(game::Hero* hero, bool on, Side side);

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  void Step(float volume);
  void Anticipate(float volume);

  FIELD(footsteps, SoundIdentityReferenceArray);
  FIELD(footstepsHeavy, SoundIdentityReferenceArray);
  FIELD(powerPunchAnticipation, SoundIdentityReferenceArray);
  FIELD(feetStepDistance, float) = 0.6f;
  FIELD(ppaPitchRange, MinMaxFloat) = {0.7f, 1.2f};
  FIELD(ppaInterval, float) = 0.15f;

  Ref<PlayerParticles> playerParticles;
  Vector3 lastFootstepPos;
  double ppaNextTimestamp = std::numeric_limits<double>::max();  // game time; never
  // The 0 is never heard: the handler that arms the tones also sets this to the range's minimum.
  float ppaPitch = 0;
};

}  // namespace game
