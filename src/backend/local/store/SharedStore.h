#pragma once

#include "engine/storage/Files.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// Shared backends used to have the store of the player's own one. The first that finds none in the data folder begins
// with a copy of that in the usual folder, if others have accounts there or it has served matches. The player
// keeps his as it is, so nobody loses anything. He may play meanwhile. Throws FileFault.
void TakeSharedStore(const Files::Path& usualFolder);

}  // namespace game::tessel
