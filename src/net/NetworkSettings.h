#pragma once

#include "engine/world/Asset.h"
#include "net/Log.h"

namespace net {

class Transport;

// Where in the frame received messages are handled.
enum class ProcessOrder {
  None,
  BeforeUpdate,
  OnUpdate,
  AfterUpdate,
  BeforeFixedUpdate,
  OnFixedUpdate,
  AfterFixedUpdate,
  BeforeLateUpdate,
  OnLateUpdate,
  AfterLateUpdate,
};
ENUM_NAMES(ProcessOrder, None, BeforeUpdate, OnUpdate, AfterUpdate, BeforeFixedUpdate, OnFixedUpdate, AfterFixedUpdate,
           BeforeLateUpdate, OnLateUpdate, AfterLateUpdate)

struct NetworkSpawnableAsset {
  DESCRIBED(NetworkSpawnableAsset)
  FIELD(path, Text) = "";  // of the template
  FIELD(assetId, Text) = "";

  NetworkIdentity* Value();  // the template's, loaded at first use; null and an error line when there is none
  void Unload() { m_Value = nullptr; }

 private:
  Ref<NetworkIdentity> m_Value;
};

class NetworkSettings : public Asset {
  DESCRIBED(NetworkSettings, Asset)

 public:
  FIELD(serverTickRate, int) = 30;
  FIELD(dontDestroyOnLoad, bool) = true;
  FIELD(runInBackground, bool) = true;
  FIELD(startOnHeadless, bool) = false;
  FIELD(offlineScene, Text) = "";
  FIELD(onlineScene, Text) = "";
  FIELD(transport, Ref<Transport>);
  FIELD(defaultNetworkAddress, Text) = "localhost";
  FIELD(defaultPort, uint16_t) = 7777;
  FIELD(maxConnections, int) = 8;
  FIELD(ServerReceive, ProcessOrder) = ProcessOrder::BeforeUpdate;
  FIELD(ClientReceive, ProcessOrder) = ProcessOrder::BeforeUpdate;
  FIELD(LogLevel, net::LogLevel) = net::LogLevel::Warning;
  FIELD(autoCreatePlayer, bool) = true;
  FIELD(playerPrefab, NetworkSpawnableAsset);
  FIELD(spawnable, List<NetworkSpawnableAsset>) = List<NetworkSpawnableAsset>::Empty();

  void Validate();  // for whoever edits them: tells what is missing
};

}  // namespace net
