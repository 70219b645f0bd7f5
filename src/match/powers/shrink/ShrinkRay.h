#pragma once

#include "match/powers/victims/SeizingPower.h"

namespace game {

class ShrinkRayTargetController;

struct ShrinkRayProperties {
  DESCRIBED(ShrinkRayProperties)
  FIELD(shrinkScale, float) = 0.5f;
  FIELD(shrinkedDamageMultiplier, float) = 0.5f;  // of the victim's own attack
  FIELD(shrinkDuration, float) = 10;
};

// Makes an opponent small and weak for a while.
class ShrinkRay : public SeizingPower {
  DESCRIBED(ShrinkRay, SeizingPower)

 public:
  ShrinkRayProperties Props;

  void Strike(uint32_t characterNetId);
  static void TellOf(ShrinkRayTargetController& victim);  // host: everybody, how long he is held from now on

 protected:
  Routine StartUp() override;
  bool IsSpared(game::Hero& opponent) override;
  void Seize(uint32_t characterNetId) override { RpcStrike.Everywhere(characterNetId); }

 private:
  void TellOfVictims() override;
  void Resume(uint32_t characterNetId, float left);

  FIELD(controllerEtalon, Ref<ShrinkRayTargetController>);

 public:
  ClientRpc<uint32_t> RpcStrike{this, "RpcStrike", &ShrinkRay::Strike};
  ClientRpc<uint32_t, float> RpcResume{this, "RpcResume", &ShrinkRay::Resume};
};

}  // namespace game
