/*
 * Ties the generic network spawner to ChickenObject and finds it by searching the scenes. Inst()
 * may be empty, and HasInstance() repeats the search.
 */
#pragma once

#include "engine/world/Scenes.h"
#include "match/rules/NetworkObjectSpawner.h"
#include "match/rules/modes/chicken/ChickenObject.h"

namespace game {

class NetworkChickenSpawner : public NetworkObjectSpawner<ChickenObject> {
  DESCRIBED(NetworkChickenSpawner, NetworkObjectSpawner<ChickenObject>)

 public:
  static Ref<NetworkChickenSpawner> Inst() { return Scenes::Find<NetworkChickenSpawner>(); }
  static bool HasInstance() { return bool(Inst()); }
};

}  // namespace game
