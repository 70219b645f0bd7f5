#pragma once

#include "engine/base/Names.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/time/CoroutineX.h"
#include "online/LogInWay.h"
#include "online/TesselConnectionSettings.h"
#include "online/data/PersistentDataContainer.h"

namespace game {

class TesselManager;
struct LocalizedKey;

namespace tessel {
struct LinkAccountResponse;
struct LogInResponse;
}  // namespace tessel

// Finds the backend, stays connected to it and signs the player in.
class TesselAuth : public ModuleBase<TesselManager> {
 public:
  enum class AuthState { None, FetchingEndpoints, Connecting, Connected, Authenticating, Authenticated };

  PlayerPrefsDataContainer<Shared<TesselConnectionSettings>> ConnectionSettings{"tessel_connection", nullptr, false};
  DataContainer<AuthState> State;
  Event<> OnUnableToFetchSettings;
  CoroutineX Reconnect, FetchSettings;  // each runs as long as there is something to do

  static bool KnowsOfBackend();  // by the command line, or where to ask for it
  static bool IsAtFriends();     // the backend runs on another machine
  // Where the game reaches an endpoint that the backend has told. The machine of the backend has other addresses at
  // home than outside, and may get new ones: the right one is that by which the game has come.
  static Text WayTo(const Text& endpoint);
  static List<Text> FB_PERMISSIONS() { return {"public_profile", "email"}; }

  void Start();  // connects, unless it is connected
  void Connect();
  void TryReconnect();    // again and again, until it is connected
  void ForceReconnect();  // the same, from now on and without a pause

  // For this connection and all later ones, and after each refusal. Without one nobody is signed in.
  void SetLogInMethod(Callback<> action);
  LogInWay Way = LogInWay::Guest;  // that it takes
  void LogInWithDevice();          // to the device's own account; the first time makes it
  void ForgetAndReloadScene();     // so that another account can sign in

  // An outside service then leads to this account, from any device. The player signs in there first, if he must.
  void LinkFacebook(bool forceLink);
  void LinkPlayServices(bool forceLink);
  void LinkGameCenter(bool forceLink);  // not on this platform
  void UnlinkFacebook();
  void UnlinkPlayServices();
  void UnlinkGameCenter();

  void Destroy() override;

 protected:
  void OnInitialize() override;

 private:
  bool IsConnected() const;
  void OnConnected();
  void OnDisconnected();
  void PauseIfInVain();
  void OnSettingsUpdated(const Shared<TesselConnectionSettings>& settings);
  void OnLogInResponse(const tessel::LogInResponse& response);
  Routine TryAgainLater();
  Routine TellOfOtherDevice();
  bool CanLink() const;
  void OnLinkResponse(const tessel::LinkAccountResponse& response, const LocalizedKey& success, Event<bool>& onLink);
  Routine ReconnectLoop();
  Routine DownloadSettings();

  Callback<> m_LogInMethod;
  Text m_ToldAddress, m_CalledAddress;  // of the backend's machine, since the last log-in
  CoroutineX m_Retry, m_Notice;
  bool m_KnowsOfOtherDevice = false;  // the player has been told, or is about to be
  double m_NextFetchTime = 0;         // real time, as are the next two
  double m_ConnectedSince = 0;
  double m_NextConnectTime = 0;  // after connections that were in vain
  int m_InVain = 0;              // so many of them, one after the other
};
ENUM_NAMES(TesselAuth::AuthState, None, FetchingEndpoints, Connecting, Connected, Authenticating, Authenticated)

}  // namespace game
