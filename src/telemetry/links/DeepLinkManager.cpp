/*
 * Logs addresses from two sources: those announced while the game runs, and the launch address,
 * which is read once on waking.
 */
#include "telemetry/links/DeepLinkManager.h"

#include "engine/base/Log.h"
#include "engine/world/App.h"
#include "engine/world/Device.h"

namespace game {

REGISTER(DeepLinkManager);

void DeepLinkManager::OnAwake() {
  App::OnDeepLink->Add(this, &DeepLinkManager::OnDeepLink);
  if (const Text& url = Device::Facts->launchAddress; !url.IsEmpty()) OnDeepLink(url);
}

void DeepLinkManager::OnDeepLink(const Text& url) { Log::Info("Deep link received: " + url); }

}  // namespace game
