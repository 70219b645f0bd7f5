#pragma once

#include <list>

#include "backend/local/matches/HostedMode.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/matches/ServerLauncher.h"
#include "backend/protocol/InternalMessages.h"
#include "engine/base/Event.h"

namespace services {
struct FleetAllocation;
}

namespace game::tessel {

class LocalBackend;
struct GameServerLogInRequest;
struct LocalGroup;
struct LocalSession;

// One match with the server that was started for it.
struct LocalMatch {
  enum class State { Starting, Running, Ending };

  std::unique_ptr<ServerLauncher::Server> server;  // none once another match has its place
  uint16_t port = 0;
  Text secret;                    // until it has logged in
  std::optional<int> connection;  // while it is logged in
  State state = State::Starting;
  double since = 0;  // in this state

  Text title;  // for the console: its mode and arena
  List<Text> userIds;
  List<Text> homes;     // the addresses of the strangers who asked for it, empty for others
  Set<Text> joinedIds;  // of those who have come
  // What it still holds.
  List<Text> ticketIds;
  Text roomId;
  std::vector<LocalTicket> members;  // of a room, for when the server is ready
};

// Gives waiting tickets and rooms their servers, and takes care that nobody is left with one that has gone.
class LocalMatches : public Tracked {
 public:
  explicit LocalMatches(LocalBackend& backend);

  // Without it there are no servers. Before the first player comes: it changes the title data.
  void Open(std::unique_ptr<ServerLauncher> launcher, std::vector<HostedMode> modes);

  const std::list<LocalMatch>& All() const { return m_All; }
  int LastPort() const;                                                      // that a server may get
  LocalMatch* LogIn(int connection, const GameServerLogInRequest& request);  // whose secret signed it, once
  LocalMatch* FindAt(int connection);

  void Begin(LocalMatch& match);                      // its players are told where to go
  void OnJoined(int connection, const Text& userId);  // as the server there says
  void OnMissed(LocalSession& session);               // as a game says that couldn't reach its match
  void ReleaseTicket(LocalMatch& match, const Text& ticketId);
  void ReleaseRoom(LocalMatch& match);
  // Releases all, but tickets that it hasn't begun for wait on. Its server has a moment to go by itself.
  void End(LocalMatch& match);

 private:
  void Update();
  void Watch(LocalMatch& match);
  void TellOfRefusedRooms();
  bool StartForTickets();
  std::optional<ErrorResponse> StartForRoom(const LocalGroup& group);  // why it can't
  void GiveTickets(LocalMatch& match, const LocalGroup& room, const Text& endpoint);
  void OnRoomLeft(const Text& roomId, const Text& userId);
  void TellOfLeaver(const LocalMatch& match, const Text& userId);
  LocalMatch* Launch(const services::FleetAllocation& allocation, const List<Text>& homes);
  void OnFailure();
  void LetTicketsWait(LocalMatch& match);
  int FreeServers() const;
  bool MakeRoom();
  Text HomeOf(const Text& userId) const;
  bool MayHaveServer(const Text& home) const;
  void CutPauses();
  bool IsKeptOut(const LocalTicket& held) const;
  std::optional<uint16_t> FreePort();
  Text NamesIn(const LocalMatch& match) const;
  LocalGroup* RoomOf(const LocalMatch& match);
  bool IsWanted(const LocalMatch& match);

  LocalBackend& m_Backend;
  std::unique_ptr<ServerLauncher> m_Launcher;
  std::vector<HostedMode> m_Modes;
  std::list<LocalMatch> m_All;
  List<Text> m_RefusedRoomIds;
  int m_LatestTurn = 0;  // of the ports
  double m_NextTry = 0;  // after a start that failed
  int m_Failures = 0;    // since one got ready
};

}  // namespace game::tessel
