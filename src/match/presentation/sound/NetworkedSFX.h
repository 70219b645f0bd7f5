#pragma once

#include "match/net/NetworkObject.h"

namespace game {

// The host plays a sound for everybody.
class NetworkedSFX : public NetworkBehaviour {
  DESCRIBED(NetworkedSFX, NetworkBehaviour)

 public:
  static Ref<NetworkedSFX> Inst();  // the scene's, or none
  void Play(int identityId, Vector3 position);
};

}  // namespace game
