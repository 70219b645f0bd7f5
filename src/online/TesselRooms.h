#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class TesselManager;

// Matches that players arrange themselves.
class TesselRooms : public ModuleBase<TesselManager> {};

}  // namespace game
