/*
 * Destroys the menu object as soon as it is created itself, if there is no TesselManager instance.
 */
#include "menu/shell/NeedsSession.h"

#include "engine/world/Object.h"
#include "online/TesselManager.h"

namespace game {

REGISTER(NeedsSession);

void NeedsSession::OnCreate() {
  if (!TesselManager::HasInstanceCheck()) DestroyNow(menu);
}

}  // namespace game
