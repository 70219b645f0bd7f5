#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Dresses what a hero wears for the local player's one or for others.
class LocalPlayerMeshProperties : public AutorefMono {
  DESCRIBED(LocalPlayerMeshProperties, AutorefMono)

 public:
  void Check() {}
};

}  // namespace game
