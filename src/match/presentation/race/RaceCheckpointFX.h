#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class ParticleSystem;
}

namespace game {

class PlayerData;
class RaceCheckpoint;

// How its object's checkpoint greets a runner.
class RaceCheckpointFX : public Component {
  DESCRIBED(RaceCheckpointFX, Component)

 public:
  FIELD(localPlayerSfx, List<SoundIdentityReference>);  // all of them, for this device's player only
  FIELD(effects, List<Ref<ParticleSystem>>);            // for everybody

  void OnCreate() override;

 private:
  void OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint, int scoreReward);
};

}  // namespace game
