#pragma once

#include "foundation/math/RandomDrop.h"
#include "match/bots/AI_VolumeTrigger.h"

namespace game {

class AI_RaceDoor;

// Doors of which the host unlocks a few. The bots in its volume plan anew whenever one of them has tried a door.
class AI_RaceDoorGroup : public AI_VolumeTrigger {
  DESCRIBED(AI_RaceDoorGroup, AI_VolumeTrigger)

 public:
  FIELD(doors, List<Ref<AI_RaceDoor>>);
  FIELD(generateOnStart, bool) = true;
  FIELD(revealAllWhenPathIsDiscovered, bool) = true;
  FIELD(unlockedDoorsDrop, RandomIntDrop);  // how many

  void Generate();

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void OnVolumeEnter(AI_Controller* bot) override;
  void OnDoorStateRevealed(AI_RaceDoor* door);
  bool IsAtOpenDoor(const AI_Controller& bot) const;
};

}  // namespace game
