/*
 * Declares a power that gives each victim a BalloonPullTargetController and speaks to the peers
 * through three RPCs. The controller copies Props when a pull starts and calls back through
 * RpcReduceBalloons when hits have done enough damage.
 */
#pragma once

#include "match/powers/balloon/BalloonPullProperties.h"
#include "match/powers/victims/SeizingPower.h"

namespace game {

class BalloonPullTargetController;

// Ropes an opponent's knee, ties balloons to it and takes him for a walk.
class BalloonPull : public SeizingPower {
  DESCRIBED(BalloonPull, SeizingPower)

 public:
  BalloonPullProperties Props;

  void Pull(uint32_t characterNetId, int32_t organ);

 protected:
  Routine StartUp() override;
  bool IsSpared(game::Hero& opponent) override;
  void Seize(uint32_t characterNetId) override;

 private:
  void ReduceBalloons(uint32_t characterNetId, int32_t targetBalloonCount);
  void TellOfVictims() override;
  void Resume(uint32_t characterNetId, int32_t organ, int32_t balloonCount, float left);

  FIELD(controllerEtalon, Ref<BalloonPullTargetController>);

 public:
  ClientRpc<uint32_t, int32_t> RpcPull{this, "RpcPull", &BalloonPull::Pull};
  // Carries the count to reach, not how many to pop, so hearing it twice does no more than hearing
  // it once.
  ClientRpc<uint32_t, int32_t> RpcReduceBalloons{this, "RpcReduceBalloons", &BalloonPull::ReduceBalloons};
  ClientRpc<uint32_t, int32_t, int32_t, float> RpcResume{this, "RpcResume", &BalloonPull::Resume};
};

}  // namespace game
