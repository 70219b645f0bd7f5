/*
 * Ties the generic network spawner to CrownObject and looks it up in the scenes on each call.
 * Inst() is empty when none is found, which is what HasInstance() tests.
 */
#pragma once

#include "engine/world/Scenes.h"
#include "match/rules/NetworkObjectSpawner.h"
#include "match/rules/modes/crown/CrownObject.h"

namespace game {

class NetworkCrownSpawner : public NetworkObjectSpawner<CrownObject> {
  DESCRIBED(NetworkCrownSpawner, NetworkObjectSpawner<CrownObject>)

 public:
  static Ref<NetworkCrownSpawner> Inst() { return Scenes::Find<NetworkCrownSpawner>(); }
  static bool HasInstance() { return bool(Inst()); }
};

}  // namespace game
