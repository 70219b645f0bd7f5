/*
 * Spawns NetworkSceneObject prefabs with the timing and limits of its base template, adding
 * nothing.
 */
#pragma once

#include "match/net/NetworkSceneObject.h"
#include "match/rules/NetworkObjectSpawner.h"

namespace game {

class NetworkSceneObjectSpawner : public NetworkObjectSpawner<NetworkSceneObject> {
  DESCRIBED(NetworkSceneObjectSpawner, NetworkObjectSpawner<NetworkSceneObject>)
};

}  // namespace game
