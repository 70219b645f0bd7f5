#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "net/NetworkBehaviour.h"
#include "net/NetworkServer.h"
#include "net/RemoteCall.h"
#include "net/SyncList.h"
#include "net/SyncVar.h"

namespace game {

using net::ClientRpc;
using net::Command;
using net::NetworkBehaviour;
using net::OwnerRpc;
using net::SyncList;
using net::SyncVar;

// A replicated component whose live instances everybody can walk, watch and find by their network id.
//   class NetworkPlayer : public NetworkObject<NetworkPlayer>
template <class T>
class NetworkObject : public AutoRefMonoSpawnable<T, NetworkBehaviour> {
  using Base = AutoRefMonoSpawnable<T, NetworkBehaviour>;

 public:
  static Ref<T> Find(uint32_t netId) {  // the oldest with that id; none for 0
    if (netId != 0)
      for (T& item : *Base::Spawned)
        if (item.NetId() == netId) return &item;
    return {};
  }

  void Initialize() override {  // the host calls it before it spawns the object
    if (Base::Spawned->Contains(this->Self())) return;
    Base::Initialize();
    OnInitialized();
  }
  virtual void OnInitialized() {}

  // Host: ends the object on all peers.
  virtual void NetworkDestroy() {
    Base::Spawned->Remove(this->Self());
    net::NetworkServer::Destroy(this->GetObject());
  }
};

}  // namespace game
