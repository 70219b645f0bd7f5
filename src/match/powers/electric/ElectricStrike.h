#pragma once

#include "match/powers/victims/SeizingPower.h"

namespace game {

class ElectricStrikeTargetController;

struct ElectricStrikeProperties {
  DESCRIBED(ElectricStrikeProperties)
  FIELD(stuntDuration, float) = 1.5f;
  FIELD(infectionRadius, float) = 3;
  FIELD(maxInfected, int) = 3;  // beside the first victim
  FIELD(flickerFrequency, float) = 0.1f;
  FIELD(flickerTransitionSpeed, float) = 0.05f;
  FIELD(strikeDamageCount, int) = 7;
  FIELD(strikeDamage, float) = 0.5f;  // of the caster's attack, each time
};

// A bolt that stuns an opponent and jumps on to his team-mates.
class ElectricStrike : public SeizingPower {
  DESCRIBED(ElectricStrike, SeizingPower)

 public:
  ElectricStrikeProperties Props;

  void Strike(uint32_t characterNetId);

 protected:
  Routine StartUp() override;
  bool IsSpared(game::Hero& opponent) override;
  void Seize(uint32_t characterNetId) override { RpcStrike.Everywhere(characterNetId); }

 private:
  void Infect(uint32_t fromNetId, uint32_t toNetId);

  FIELD(controllerEtalon, Ref<ElectricStrikeTargetController>);
  List<Ref<Transform>> handTransforms;

 public:
  ClientRpc<uint32_t> RpcStrike{this, "RpcStrike", &ElectricStrike::Strike};
  ClientRpc<uint32_t, uint32_t> RpcInfect{this, "RpcInfect", &ElectricStrike::Infect};
};

}  // namespace game
