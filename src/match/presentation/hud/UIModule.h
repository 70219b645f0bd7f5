#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

// A part of the match's interface: UIModule<GameUI>, and of the HUD within it UIModule<GameplayUI>.
template <class T>
using UIModule = MonoModuleBase<T>;

}  // namespace game
