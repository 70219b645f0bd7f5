#pragma once

#include "foundation/core/Engine.h"

namespace game::tessel {

// Whether the disk has room for what strangers would have stored: anybody could fill it. The host's own network is
// served to the last byte.
class SpareRoom {
 public:
  int64_t least = int64_t(1) << 30;  // bytes

  bool IsThere();  // warns when it is gone

 private:
  bool m_IsThere = true;
  double m_NextLook = 0;
};

}  // namespace game::tessel
