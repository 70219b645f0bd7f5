#pragma once

#include "engine/base/Names.h"

namespace game {

// What a bot does for a while. The last three are only ever commands of an arena.
enum class AI_ActionState : int {
  None = 0,
  Jump = 1,
  DoubleJump = 2,
  AvoidVelocityVolume = 3,
  DiveAndWalkArround = 4,
  PickUpRandomItemAndRelocateOrThrow = 5,
  StopAndWait = 7,
  GoToSafeSpotAndWait = 8,
  GoToDestinationAndWait = 9,
  GoToDestinationWhileDiving = 10,
  ReviveTeammate = 11,
  Stop = -1,
  PressDive = 101,
  PressJump = 105,
};
ENUM_NAMES(AI_ActionState, None, Jump, DoubleJump, AvoidVelocityVolume, DiveAndWalkArround,
           PickUpRandomItemAndRelocateOrThrow, StopAndWait, GoToSafeSpotAndWait, GoToDestinationAndWait,
           GoToDestinationWhileDiving, ReviveTeammate, Stop, PressDive, PressJump)

}  // namespace game
