#pragma once

#include "engine/world/Object.h"
#include "foundation/core/Engine.h"
#include "net/NetworkServer.h"

namespace game {

// Takes a component away where nobody looks. True: it is gone, do nothing more.
inline bool EndsOnHeadless(Component* component) {
  if (!net::NetworkServer::IsHeadless()) return false;
  DestroyNow(Ref<Component>(component));
  return true;
}

}  // namespace game
