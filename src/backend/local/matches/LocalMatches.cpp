#include "backend/local/matches/LocalMatches.h"

#include "backend/local/Codes.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/Matcher.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/GameServer.h"
#include "backend/protocol/ServerSecret.h"
#include "foundation/core/Tools.h"
#include "services/Fleet.h"

namespace game::tessel {
namespace {

using State = LocalMatch::State;

// In seconds.
constexpr double kLongestStart = 60;  // only for one that hangs: a busy machine is slow, and a death is seen at once
constexpr double kLongestEnd = 3, kPauseAfterFailure = 1;
constexpr float kLongestLoneSearch = 12;

ProcessPlan PlanOf(const LocalMatch& match, const services::FleetAllocation& allocation, uint16_t backendPort) {
  return {.arguments = {"-batchmode", "-port", std::to_string(match.port), "-endpoint",
                        "127.0.0.1:" + std::to_string(backendPort), "-mode", allocation.mode.Str(), "-scene",
                        allocation.scene.Str()},
          .environment = {{"MATCH_ALLOCATION", ToJson(allocation).Str()},
                          {ServerSecret::kVariable, match.secret.Str()},
                          {"CLUSTER_DISABLED", std::nullopt}}};
}

// A leader may start anew while his room's last match runs, but not until all servers are his.
bool KeepsServersBusy(const auto& matches, const Text& userId) {
  constexpr int kMostOfPlayer = 3;
  auto isHis = [&](const LocalMatch& match) { return match.state != State::Ending && match.userIds.Contains(userId); };
  return std::ranges::count_if(matches, isHis) >= kMostOfPlayer;
}

void Enter(LocalMatch& match, State state) {
  match.state = state;
  match.since = Time::time();
}

}  // namespace

void LocalMatches::Open(std::unique_ptr<ServerLauncher> launcher, std::vector<HostedMode> modes) {
  m_Launcher = std::move(launcher);
  m_Modes = std::move(modes);
  m_Backend.OnUpdate.Add(this, &LocalMatches::Update);
  m_Backend.groups->StartMatch = [this](LocalGroup& group) {
    if (StartForRoom(group)) return true;
    m_RefusedRoomIds.Add(group.id);
    return false;
  };

  // Friends must have the time to press Play, from their first match on.
  OtherSettings& other = m_Backend.rules.other;
  other.startLocalMatchDelay = kLongestLoneSearch;
  other.localFTUEMatchCount = 0;
  m_Backend.rules.titleData.Set(GD::TitleDataKey::SETTINGS_OTHER, ToJson(other));
}

void LocalMatches::Update() {
  for (auto match = m_All.begin(); match != m_All.end();) {
    if (match->server->IsRunning()) {
      Watch(*match++);
      continue;
    }
    if (match->server->HasDied()) Log::Warning(Format("The match server at port {0} has died.", match->port));
    End(*match);
    match = m_All.erase(match);
  }
  while (Time::time() >= m_NextTry && StartForTickets()) {}
  TellOfRefusedRooms();
}

// The leader's game takes the room for `Allocating` until it hears otherwise, and an error brings no pushes.
void LocalMatches::TellOfRefusedRooms() {
  for (const Text& id : std::exchange(m_RefusedRoomIds, {}))
    if (LocalGroup* group = m_Backend.groups->FindRoom(id)) m_Backend.groups->TellOfRoom(*group);
}

void LocalMatches::Watch(LocalMatch& match) {
  double elapsed = Time::ElapsedSince(match.since);
  if (match.state == State::Ending && elapsed > kLongestEnd) match.server->Kill();
  if (match.state != State::Starting || elapsed <= kLongestStart) return;
  Log::Warning(Format("The match server at port {0} didn't get ready.", match.port));
  match.server->Kill();
  End(match);
}

// ---- Starting

bool LocalMatches::StartForTickets() {
  auto isThere = [&](const Shared<UserProfile>& user) { return m_Backend.sessions.IsLoggedIn(user->userId); };
  std::vector<LocalTicket*> waiting;
  for (LocalTicket& held : m_Backend.tickets->all)
    if (!held.isTaken && held.ticket->users.Find(isThere)) waiting.push_back(&held);
  std::optional<Lineup> lineup = FindLineup(waiting, m_Modes);
  if (!lineup) return false;

  services::FleetAllocation allocation{.mode = lineup->mode->id, .scene = Tools::RandomElement(lineup->mode->scenes)};
  for (LocalTicket* held : lineup->tickets) {
    allocation.tickets.Add(held->ticket->id);
    for (const Shared<UserProfile>& user : held->ticket->users) {
      Text pass = held->ticket->id + services::FleetAllocation::kPassMark + SecretKey();
      allocation.users.Add(user->userId);
      allocation.passes.Set(user->userId, pass);
      held->passes.Set(user->userId, pass);
    }
  }
  if (!Launch(allocation)) return false;
  for (LocalTicket* held : lineup->tickets) held->isTaken = true;
  return true;
}

// It has no tickets: its players come with the number of their side in place of one.
bool LocalMatches::StartForRoom(const LocalGroup& group) {
  RoomModel room = *group.room;
  auto mode = std::ranges::find(m_Modes, room.mode, &HostedMode::id);
  if (mode == m_Modes.end() || KeepsServersBusy(m_All, group.leaderId)) return false;
  if (!mode->scenes.Contains(room.scene)) room.scene = Tools::RandomElement(mode->scenes);
  services::FleetAllocation allocation{.mode = room.mode, .scene = room.scene, .room = ParseJson(ToJson(room))};
  for (const auto& [userId, status] : group.members) allocation.users.Add(userId);
  LocalMatch* match = Launch(allocation);
  if (!match) return false;
  for (LocalMatch& former : m_All)  // its leader didn't wait for the end
    if (former.roomId == group.id) former.roomId = {};
  match->roomId = group.id;
  return true;
}

LocalMatch* LocalMatches::Launch(const services::FleetAllocation& allocation) {
  if (std::ssize(m_All) >= m_Launcher->MostServers()) return nullptr;
  LocalMatch match{
      .secret = SecretKey(), .since = Time::time(), .userIds = allocation.users, .ticketIds = allocation.tickets};
  if (std::optional<uint16_t> port = FreePort()) {
    match.port = *port;
    Guard("starting a match server",
          [&] { match.server = m_Launcher->Launch(*port, PlanOf(match, allocation, m_Backend.server.Port())); });
  }
  if (!match.server) {
    m_NextTry = Time::time() + kPauseAfterFailure;
    return nullptr;
  }
  Log::Info(Format("A match of {0} in {1} for {2} gets port {3}.", allocation.mode, allocation.scene,
                   allocation.users.Count(), match.port));
  return &m_All.emplace_back(std::move(match));
}

std::optional<uint16_t> LocalMatches::FreePort() const {
  int own = m_Backend.server.Port(), last = std::min(own + m_Launcher->MostServers(), int(UINT16_MAX));
  for (int port = own + 1; port <= last; ++port)
    if (std::ranges::count(m_All, port, &LocalMatch::port) == 0 && m_Launcher->IsFree(uint16_t(port)))
      return uint16_t(port);
  return {};
}

// ---- Its server

LocalMatch* LocalMatches::LogIn(int connection, const GameServerLogInRequest& request) {
  if (FindAt(connection)) return nullptr;
  for (LocalMatch& match : m_All) {
    if (match.secret.IsEmpty() || !GameServerLogInRequest::Verify(request, match.secret, ServerSecret::kAlphabet))
      continue;
    match.secret = {};
    match.connection = connection;
    return &match;
  }
  return nullptr;
}

LocalMatch* LocalMatches::FindAt(int connection) {
  auto found = std::ranges::find_if(m_All, [&](const LocalMatch& match) { return match.connection == connection; });
  return found == m_All.end() ? nullptr : &*found;
}

// Unless its leader has set it idle since.
LocalGroup* LocalMatches::RoomOf(const LocalMatch& match) {
  LocalGroup* group = m_Backend.groups->FindRoom(match.roomId);
  return group && group->room->state != RoomState::Idle ? group : nullptr;
}

void LocalMatches::Begin(LocalMatch& match) {
  if (match.state != State::Starting) return;
  Enter(match, State::Running);
  Text endpoint = m_Backend.EndpointAt(match.port);
  bool isWanted = false;
  for (const Text& id : match.ticketIds)
    if (LocalTicket* held = m_Backend.tickets->Find(id)) {
      m_Backend.tickets->Assign(*held, endpoint);
      isWanted = true;
    }
  if (LocalGroup* group = RoomOf(match)) {
    group->room->state = RoomState::InMatch;
    group->room->assignedMatch =
        Shared<RoomAssignedMatch>::Make(RoomAssignedMatch{.endpoint = endpoint, .userIds = match.userIds});
    m_Backend.groups->TellOfRoom(*group);
    isWanted = true;
  }
  if (!isWanted) End(match);
}

// ---- Ending

void LocalMatches::ReleaseTicket(LocalMatch& match, const Text& ticketId) {
  if (!match.ticketIds.Contains(ticketId)) return;
  if (LocalTicket* held = m_Backend.tickets->Find(ticketId)) m_Backend.tickets->End(*held);
  match.ticketIds.Remove(ticketId);
}

void LocalMatches::ReleaseRoom(LocalMatch& match) {
  if (LocalGroup* group = RoomOf(match)) {
    group->room->state = RoomState::Idle;
    group->room->assignedMatch = nullptr;
    m_Backend.groups->TellOfRoom(*group);
  }
  match.roomId = {};
}

void LocalMatches::End(LocalMatch& match) {
  if (match.state == State::Ending) return;
  Enter(match, State::Ending);
  match.secret = {};
  for (const Text& id : List<Text>(match.ticketIds)) ReleaseTicket(match, id);
  ReleaseRoom(match);
}

}  // namespace game::tessel
