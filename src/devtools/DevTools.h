#pragma once

#include "engine/world/Object.h"
#include "foundation/core/Engine.h"

namespace game::DevTools {

// Started with -dev: what an editor would allow is allowed.
bool IsDeveloper();

// A tool's template with a developer's file laid over it, as a scene does that. None and an error line for a bad file.
// It is the caller's to destroy.
Ref<Object> LoadTool(const Text& name, const Text& file);

void SelectHero(const Text& heroId);  // whether the player has him or not

}  // namespace game::DevTools
