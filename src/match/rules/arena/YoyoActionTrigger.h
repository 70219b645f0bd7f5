#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// Watches whether a mechanism that goes to and fro is in a part of its way.
class YoyoActionTrigger : public AutorefMono {
 public:
  bool InRange = false;

 protected:
  virtual void OnInRangeChanged(bool inRange) {}
};

}  // namespace game
