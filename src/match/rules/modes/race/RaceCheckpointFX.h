#pragma once

#include "foundation/core/AutorefMono.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class ParticleSystem;
}

namespace game {

class PlayerData;
class RaceCheckpoint;

// How its object's checkpoint greets a runner.
class RaceCheckpointFX : public AutorefMono {
  DESCRIBED(RaceCheckpointFX, AutorefMono)

 public:
  FIELD(localPlayerSfx, List<SoundIdentityReference>);  // all of them, for this device's player only
  FIELD(effects, List<Ref<ParticleSystem>>);            // for everybody

  void OnCreate() override;

 private:
  void OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int scoreReward);
};

}  // namespace game
