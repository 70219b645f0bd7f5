#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

// Writes every address that opens the game into the log.
class DeepLinkManager : public MonoDontDestroySingleton<DeepLinkManager> {
  DESCRIBED(DeepLinkManager, MonoDontDestroySingleton<DeepLinkManager>)

 protected:
  void OnAwake() override;

 private:
  void OnDeepLink(const Text& url);
};

}  // namespace game
