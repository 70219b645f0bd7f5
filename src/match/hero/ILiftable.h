#pragma once

#include "match/hero/LiftedByInfo.h"

namespace game {

// A thing that knows who carries it, as chickens do. It stands beside an InteractableObject.
struct ILiftable {
  virtual ~ILiftable() = default;
  LiftedByInfo LiftedBy;  // host
};

}  // namespace game
