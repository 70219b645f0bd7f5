#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace game {

class UIButton;
class UILoadingWindow;
enum class LogInWay;
namespace tessel {
enum class DeviceType;
}

// Decides how the player signs in: silently by the way that he took last, or by a service that knows him when he is
// new, else by its buttons.
class LogInDialog : public Component {
  DESCRIBED(LogInDialog, Component)

 public:
  FIELD(facebookButton, Ref<UIButton>);
  FIELD(gameCenterButton, Ref<UIButton>);
  FIELD(playServicesButton, Ref<UIButton>);
  FIELD(guestButton, Ref<UIButton>);

  // For this connection and all later ones: by the way that he took last. Whoever is new or has signed out comes by the
  // social network, else by the games services, else by the device.
  static void SetLogInMethod();
  static Text GetDeviceId();
  static tessel::DeviceType GetDeviceType();

  void LogIn();
  void ShowDialog(bool show);
  void OnWithFacebook();
  void OnWithPlayServices();
  void OnAsGuest();

  void OnCreate() override;
  void OnFirstFrame() override { Start(LogInSilently()); }

 private:
  Routine LogInSilently();
  void TryPlayServices();
  void LogInBy(LogInWay way);
  void Begin(FunctionRef<void()> attempt);
  Callback<bool> OrSilence(std::function<void(bool)> onAnswer, std::function<void()> onSilence = {});
  Routine BreakSilence(int attempt, std::function<void()> onSilence);
  void OrAsk(FunctionRef<void()> attempt);
  void OnTesselConnected();
  void OnLogInError();
  void ShowPlayerId();

  Ref<UILoadingWindow> loadingWindow;  // it outlives the scene that it came with, and so may be an earlier one's
  bool m_IsUnrecognized = false;       // by the way that he took last: only his host can help
  int m_Attempt = 0;                   // grows with each; what comes of earlier ones no longer counts
};

}  // namespace game
