#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/players/DamageInfo.h"
#include "match/players/HealthState.h"

namespace engine {
class Shader;
}

namespace game {

class Hero;
class NetworkCharacter;
class PlayerData;

// Makes its hero an afterimage in his side's colour, which flickers as it comes and before it goes.
class CloneLook : public Component {
  DESCRIBED(CloneLook, Component)

 public:
  void SetUp(const Ref<Shader>& shader);

 private:
  void Dress(const Ref<Shader>& shader);
  void RemoveWhatClonesLack();
  void OnPlayerTookDamage(const Hit& hit);
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);

  Ref<Hero> hero;
  Tween spawnDestroyTween, damageReceivedTween;
};

}  // namespace game
