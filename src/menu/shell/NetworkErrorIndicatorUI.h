#pragma once

#include "engine/world/Component.h"
#include "foundation/time/CoroutineX.h"
#include "online/TesselAuth.h"

namespace game {

class UIElementBase;

// A warning while the connection is down or slow, and a word when none can be made.
class NetworkErrorIndicatorUI : public Component {
  DESCRIBED(NetworkErrorIndicatorUI, Component)

 public:
  FIELD(opensPopUp, bool) = true;  // not over a fight, which goes on without the backend

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void OnStateChanged(TesselAuth::AuthState state);
  Routine WaitForConnection();
  Routine TellOfOutage();
  void Check();
  void ShowUnableToConnect();
  void HideUnableToConnect();

  Ref<UIElementBase> uiElement;
  bool tesselHasAuthenticated = false;
  CoroutineX waitForConnection{this}, outage{this};
};

}  // namespace game
