#pragma once

#include "foundation/core/AutorefMono.h"
#include "online/TesselAuth.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class UILoadingWindow;

// Says in the loading window how far the connection is.
class LoadingTips : public AutorefMono {
  DESCRIBED(LoadingTips, AutorefMono)

 public:
  static inline const LocalizedKey ConnectingToServerKey = "Connecting to server...", LoadingKey = "Loading...";

  void OnFirstFrame() override;

 private:
  void OnStateChanged(TesselAuth::AuthState state);

  Ref<UILoadingWindow> loadingWindow;
};

}  // namespace game
