#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/MonoSingleton.h"
#include "match/session/AwayMatch.h"

namespace net {
class Connection;
}

namespace game {

class GameNetworkManager;
class GameplaySettings;
struct RoomModel;

namespace tessel {
struct Ticket;
}

// The way into a match and out of it. Beside a session it follows the player's ticket and his room into theirs, leads
// him back when his line breaks, and gives a player who has searched alone for too long a match against bots.
class GameServerConnector : public MonoSingleton<GameServerConnector> {
  DESCRIBED(GameServerConnector, MonoSingleton<GameServerConnector>)

 public:
  // What the MatchHost has and does.
  static const Ref<GameplaySettings>& gameplaySettings();
  static const Ref<GameNetworkManager>& networkManagerPrefab();
  static List<Text>& localGamePreferedSceneIds();
  static void StartLocalMatch(const Text& modeId);

  void StartLocalMatch();                                 // of a selected mode, once the player's ticket is cancelled
  static bool tryingToStartALocalMatch();                 // while the search is being cancelled for it
  void AwaitOthers();                                     // for a while: then come bots
  void KeepSearching() { startLocalMatchTimestamp = 0; }  // no bots for this ticket
  void Connect(const Text& endpoint);                     // "host:port" of a match server
  void Disconnect();
  bool IsBack() const;        // his latest line led back into somebody else's match
  bool IsAwaited() const;     // in one that goes on, and that he hasn't left
  bool IsSettingOut() const;  // for one that is made, though he may not see it yet
  CALLABLE(ExitToMenu) void ExitToMenu(net::EndReason why = net::EndReason::Left);  // where others than Left are told

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void OnMatchCreated(const Shared<tessel::Ticket>& ticket);
  void OnTicketAssigned(const Shared<tessel::Ticket>& ticket);
  void OnTicketUnassigned(const Shared<tessel::Ticket>& ticket);
  void OnRoomUpdated(const Shared<RoomModel>& room);
  void OnWoken();
  bool HasJustWoken() const;
  Routine AwaitLeisure();
  Routine JoinTicketsMatch(Shared<tessel::Ticket> ticket);
  Routine JoinRoomsMatch(Text endpoint);
  void JoinOthers(const Text& endpoint);
  void ChangeTo(const Text& endpoint);  // from an arena
  void Join(const Text& endpoint);
  void GiveTicketBack();

  void OnSceneLoading(const Text& sceneName);
  void OnClientDisconnected(net::Connection* host);
  AwayWitness Witness() const;
  Callback<> TakeBackOrTell(net::EndReason why);
  Routine Return(bool mustWait);

  double startLocalMatchTimestamp = 0;  // real time; 0: none is due
  AwayMatch m_Match;
  RoutineHandle m_Return;
  bool m_WasRoomInMatch = false;
  double m_WokeAt = -INFINITY;  // real time
};

}  // namespace game
