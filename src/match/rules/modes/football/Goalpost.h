#pragma once

#include "foundation/core/MonoSpawnable.h"

namespace game {

// A goal. Its object stands in the middle of its mouth.
class Goalpost : public MonoSpawnable<Goalpost> {
  DESCRIBED(Goalpost, MonoSpawnable<Goalpost>)

 public:
  static Ref<Goalpost> Find(uint8_t teamId);         // the one that this team defends
  static Ref<Goalpost> FindOpposer(uint8_t teamId);  // the one that it attacks

  FIELD(teamId, uint8_t) = 0;  // of its defenders
};

}  // namespace game
