#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// The card of the home screen that turns by itself.
class ThumbnailManager : public AutorefMono {
  DESCRIBED(ThumbnailManager, AutorefMono)
};

}  // namespace game
