#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class AI_Controller;
class Hero;

// A part of a bot's mind. It runs at its own interval, while the bot has a hero.
class AI_Module : public ModuleBase<AI_Controller> {
 public:
  void Update();  // each frame

 protected:
  virtual void OnUpdate() {}
  Hero& Bot() const;
  Vector3 Breast() const;  // where it is
  bool IsInOwnTeam(Hero& other) const;

  double updateFrequency = 1 / 30.0;  // seconds from one run to the next

 private:
  double nextUpdateTimestamp = 0;  // game time
};

}  // namespace game
