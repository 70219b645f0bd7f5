#pragma once

#include "backend/protocol/GameServer.h"
#include "foundation/core/MonoSingleton.h"
#include "foundation/core/Owned.h"
#include "foundation/time/CoroutineX.h"
#include "match/net/IClusterLink.h"
#include "online/TesselConnectionSettings.h"
#include "online/data/DataContainer.h"
#include "online/records/MatchTypes.h"
#include "services/Fleet.h"

namespace game {

class PlayerData;
namespace tessel {
struct CombinedDataMessage;
struct ErrorResponse;
struct UserLeftGroupMessage;
namespace gameserver {
class TesselGameServerClient;
}
}  // namespace tessel

// The link to the backend of a dedicated server that was started for one match: it says when the server is ready, gives
// tickets and room back after the result, and ends the program. It exists where the server was given a secret.
class GSTesselManager : public MonoSingleton<GSTesselManager>, public IClusterLink {
  DESCRIBED(GSTesselManager, MonoSingleton<GSTesselManager>)

 public:
  GSTesselManager();
  ~GSTesselManager() override;

  FIELD(overrideSettings, Shared<TesselConnectionSettings>);  // without them those of `-endpoint`, or of the download
  DataContainer<Shared<TesselConnectionSettings>> Settings;
  Owned<tessel::gameserver::TesselGameServerClient> Client;
  tessel::GameServerState State;

  static bool IsLinked();  // there is one, and it is switched on

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  Routine DownloadSettings();
  void OnSettingsUpdated(const Shared<TesselConnectionSettings>& settings);
  void Connect();
  void LogIn();
  void SendState();
  Callback<tessel::ErrorResponse> AgainIfInVain(Callback<> request);
  void OnLogInResponse(const tessel::GameServerLogInResponse& response);
  void OnLoggedOut();
  void OnDisconnected();
  void OnCombinedDataMessage(const tessel::CombinedDataMessage& message);
  void OnPlayerCreated(PlayerData* player);
  void OnPlayerDestroy(PlayerData* player);

  void AllocationStateUpdated(services::Fleet::State state, services::Fleet::State oldState);
  void OnUserLeftRoom(int, const tessel::UserLeftGroupMessage& message);
  void OnMatchStatusChange(MatchStatus status, MatchStatus previous);
  Routine ShutDownWhenDeserted();
  void ApplicationExit();
  Routine ReleasePlayers();
  void DestroyTickets();
  void ReleaseRoom();

  CoroutineX fetchSettings{this};
  bool m_HasMatchBegun = false;
};

}  // namespace game
