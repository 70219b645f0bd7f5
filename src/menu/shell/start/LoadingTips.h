#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "online/TesselAuth.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class UILoadingWindow;

// Says in the loading window how far the connection is.
class LoadingTips : public Component {
  DESCRIBED(LoadingTips, Component)

 public:
  static inline const LocalizedKey ConnectingToServerKey = "Connecting to server...", LoadingKey = "Loading...";

  void OnFirstFrame() override;

 private:
  void OnStateChanged(TesselAuth::AuthState state);

  Ref<UILoadingWindow> loadingWindow;
};

}  // namespace game
