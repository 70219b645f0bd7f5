#pragma once

#include "engine/base/Quaternion.h"
#include "match/hero/power/Superpower.h"

namespace game {

class RigPreset;

// A held power that stands in for its hero's body. That is switched off meanwhile and carried along in its rest pose,
// so that all who look for the hero find it.
class Ride : public Superpower {
  DESCRIBED(Ride, Superpower)

 protected:
  Routine StartUp() override;

  // Where the hero is simulated.
  bool IsWanted() const;  // asked for, and it can be paid
  void TakeBody(bool disableEnergyCollection);
  void PlaceBody(Vector3 pelvis, Quaternion rotation);
  void GiveBodyBack();        // upright; never inside the scenery, from where it would not come free
  bool WasBodyMoved() const;  // by somebody else, as for a kick-off: the ride must go on from there
  void HoldActionsOff(double seconds = 0.1);
  Vector3 Heading() const;               // where the stick pointed last, level
  virtual float ExitHeight() const = 0;  // the body comes back so far above the carried pelvis

 private:
  bool HasRoomAt(Vector3 pelvis) const;
  Vector3 FindExit() const;

  std::shared_ptr<RigPreset> rigPreset;
  Vector3 placedPosition;  // of the pelvis
  Vector3 exitPosition;    // the last one with room for the body
};

}  // namespace game
