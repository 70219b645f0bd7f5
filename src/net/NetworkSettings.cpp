/*
 * Loads the templates that the network settings name when they are first asked for, and reports
 * settings left empty.
 */
#include "net/NetworkSettings.h"

#include "engine/base/Format.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Resources.h"
#include "net/NetworkIdentity.h"
#include "net/Transport.h"

namespace net {

REGISTER(NetworkSpawnableAsset);
REGISTER(NetworkSettings);

NetworkIdentity* NetworkSpawnableAsset::Value() {
  // A failed load leaves m_Value null, so a later call tries again. An empty path gives null
  // without a report.
  if (!m_Value && !path.IsEmpty()) {
    m_Value = Resources::Load<NetworkIdentity>(path);
    if (!m_Value) engine::Breakdown::OnDamagedGame("Resource path is not found: " + path);
  }
  return m_Value.Get();
}

void NetworkSettings::Validate() {
  // The only value that is corrected: -3 becomes 0, with which no remote client gets in.
  maxConnections = std::max(maxConnections, 0);
  if (defaultNetworkAddress.IsEmpty()) Log::Error("Must set the Network Address field in the manager");
  if (playerPrefab.path.IsEmpty())
    return Log::Error("The PlayerPrefab is empty on the NetworkManager. Please setup a PlayerPrefab object.");
  for (int i = 0; i < spawnable.Count(); ++i) {
    if (spawnable[i].assetId.IsEmpty())
      Log::Error(Format("Network prefab Asset ID is empty Index: {0}", i));
    else if (spawnable[i].path.IsEmpty())
      Log::Error(Format("Network prefab is empty Index: {0}", i));
  }
}

}  // namespace net
