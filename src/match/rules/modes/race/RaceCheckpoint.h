#pragma once

#include "foundation/core/MonoSpawnable.h"

namespace game {

class RaceCheckpoint : public MonoSpawnable<RaceCheckpoint> {
  DESCRIBED(RaceCheckpoint, MonoSpawnable<RaceCheckpoint>)

 public:
  FIELD(isFinalCheckpoint, bool) = false;
};

}  // namespace game
