#pragma once

namespace game {

class BallController;

// What the ball is doing. The controller has one of each kind, for as long as it lives.
class BallStateBase {
 public:
  explicit BallStateBase(BallController& controller) : controller(controller) {}
  virtual ~BallStateBase() = default;

  virtual void Start() {}
  virtual void Update() {}  // each physics step
  virtual void Finish() {}

 protected:
  BallController& controller;
};

}  // namespace game
