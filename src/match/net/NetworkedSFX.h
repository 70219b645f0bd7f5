#pragma once

#include "match/net/NetworkObject.h"

namespace game {

// Sounds that the host plays on all clients. Each scene has one.
class NetworkedSFX : public NetworkBehaviour {
  DESCRIBED(NetworkedSFX, NetworkBehaviour)

 public:
  static Ref<NetworkedSFX> Inst();

  // Places travel as a byte for each axis of this box.
  FIELD(worldBoundsMin, Vector3) = {-350, -50, -350};
  FIELD(worldBoundsMax, Vector3) = {350, 50, 350};

  // Host.
  void Play(int identityId);
  void Play(int identityId, Vector3 position);

 private:
  void Receive(int identityId);
  void ReceiveAtPosition(int identityId, uint8_t posX, uint8_t posY, uint8_t posZ);

  static inline PerWorld<Ref<NetworkedSFX>> m_Instance;

  ClientRpc<int> RpcPlay{this, "RpcPlay", &NetworkedSFX::Receive, net::Unreliable};
  ClientRpc<int, uint8_t, uint8_t, uint8_t> RpcPlayAtPosition{this, "RpcPlayAtPosition",
                                                              &NetworkedSFX::ReceiveAtPosition, net::Unreliable};
};

}  // namespace game
