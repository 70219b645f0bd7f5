#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/MonoSingleton.h"
#include "net/EndReason.h"

namespace net {
class Connection;
}

namespace game {

class GameNetworkManager;
class GameplaySettings;
struct RoomModel;
struct SceneSettings;

namespace tessel {
struct Ticket;
}

// The way into a match and out of it. Beside a session it follows the player's ticket and his room into theirs, and
// gives a player who has searched alone for too long a match against bots.
class GameServerConnector : public MonoSingleton<GameServerConnector> {
  DESCRIBED(GameServerConnector, MonoSingleton<GameServerConnector>)

 public:
  FIELD(gameplaySettings, Ref<GameplaySettings>);
  FIELD(networkManagerPrefab, Ref<GameNetworkManager>);
  List<Text> localGamePreferedSceneIds;  // for the next local match only

  bool HasArena(const Text& modeId) const;
  void StartLocalMatch();                                 // of a selected mode, once the player's ticket is cancelled
  void StartLocalMatch(const Text& modeId);               // hosted here, against bots
  static bool tryingToStartALocalMatch();                 // while the search is being cancelled for it
  void KeepSearching() { startLocalMatchTimestamp = 0; }  // no bots for this ticket
  void StartServer(const Text& modeId);                   // hosted here for others, match after match
  void Host(const Text& modeId);                          // in the present scene
  void Connect(const Text& endpoint);                     // "host:port" of a match server
  void Disconnect();
  bool IsBack() const;     // his latest line led back into somebody else's match
  bool IsAwaited() const;  // in one that goes on, and that he hasn't left
  CALLABLE(ExitToMenu) void ExitToMenu(net::EndReason why = net::EndReason::Left);  // where others than Left are told

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  static constexpr const char* kNowhere = "Empty";  // a scene between two, so that an arena is built anew

  void OnMatchCreated(const Shared<tessel::Ticket>& ticket);
  void OnTicketAssigned(const Shared<tessel::Ticket>& ticket);
  void OnTicketUnassigned(const Shared<tessel::Ticket>& ticket);
  Routine AwaitLeisure();
  Routine Reconnect(Shared<tessel::Ticket> ticket);
  void ArmLocalMatch();
  Text PickLocalMode() const;
  Routine CallBots(Text modeId);
  void OnRoomUpdated(const Shared<RoomModel>& room);
  Routine JoinRoomMatch(Text endpoint);
  void JoinOthers(const Text& endpoint);
  void ChangeTo(const Text& endpoint);  // from an arena
  Text NextEndpoint() const;

  Shared<SceneSettings> PickScene(const Text& modeId) const;
  bool LoadArena(const Text& modeId, const Callback<>& then);
  Ref<GameNetworkManager> PrepareHost(const Text& modeId);
  void Join(const Text& endpoint);
  Callback<> NewsOf(net::EndReason why) const;  // what he reads of it, once he is in the menu
  void OnSceneLoading(const Text& sceneName);
  void OnClientDisconnected(net::Connection* host);

  // After a broken line; in WayBack.cpp.
  bool IsMatchOn() const;
  bool IsRoomsMatchOn() const;
  net::EndReason TrueReason(net::EndReason told) const;
  bool IsOutOfReach(net::EndReason why) const;
  bool HasLeft(const Text& endpoint) const { return m_HasLeft && endpoint == m_Endpoint; }
  bool TryReturn(net::EndReason why);  // whether he is on his way
  Routine Return(bool mustWait);
  void NoticeSleep();
  void LeaveDeadMatch();
  void GiveTicketBack();

  double startLocalMatchTimestamp = 0;  // real time; 0: none is due
  bool m_WasRoomInMatch = false;

  Text m_Endpoint;         // of the last match server
  double m_GoneSince = 0;  // game time at which the backend said so; 0: it is there
  int64_t m_AwakeUtc = 0;  // ms, in the latest frame
  double m_CalledAt = 0;   // real time, when it was last tried
  bool m_WasIn = false;    // it has answered
  bool m_IsBack = false;   // and its latest answer wasn't the first
  bool m_HasLeft = false;  // by himself: he isn't taken back
  int m_Returns = 0;       // to that match
  bool m_IsReturning = false;
};

}  // namespace game
