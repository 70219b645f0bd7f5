#pragma once

#include "engine/base/Vector3.h"
#include "match/hero/movement/MovementModule.h"

namespace game {

// Where the hero is told to go, aim and look, in the world.
class ControlState : public MovementModule {
 public:
  explicit ControlState(Hero& hero);

  Vector3 rawDirectionDelta;  // of the last step
  Vector3 direction;          // of length 1; stays when the stick is let go
  Vector3 rawDirection;       // up to length 1
  Vector3 aimDirection;
  Vector3 lookDirection;    // the head follows softly
  double disableUntil = 0;  // game time; until then nobody steers

  void Update() override;
  void Reset() override;

 private:
  void Look();
};

}  // namespace game
