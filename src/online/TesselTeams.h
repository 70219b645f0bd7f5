#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class TesselManager;

// Who the player fights beside.
class TesselTeams : public ModuleBase<TesselManager> {};

}  // namespace game
