#include "backend/local/matches/LocalMatches.h"

#include "backend/local/Codes.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/Matcher.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/GameServer.h"
#include "backend/protocol/PushMessages.h"
#include "backend/protocol/ServerSecret.h"
#include "foundation/core/Tools.h"
#include "models/RoomExtensions.h"
#include "services/Fleet.h"

namespace game::tessel {
namespace {

using State = LocalMatch::State;

// In seconds.
constexpr double kLongestStart = 60;  // only for one that hangs: a busy machine is slow, and a death is seen at once
constexpr double kLongestEnd = 3, kPauseAfterFailure = 1, kLongestPause = 16;
constexpr float kLongestLoneSearch = 12;
constexpr double kTimeToJoin = 10;  // while others wait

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

// Whoever was to play against a side that has left before the match would wait there alone.
bool AreSidesThere(const LocalMatch& match, const LocalGroup& room) {
  std::map<Text, bool> sides;
  for (const LocalTicket& member : match.members)
    sides[services::FleetAllocation::WithoutSecret(member.passes.Get(member.makerId))] |=
        room.members.Contains(member.makerId);
  return std::ranges::all_of(sides, [](const auto& side) { return side.second; });
}

Text PassFrom(const Text& ticketId) { return ticketId + services::FleetAllocation::kPassMark + SecretKey(); }

void Enter(LocalMatch& match, State state) {
  match.state = state;
  match.since = Time::time();
}

}  // namespace

LocalMatches::LocalMatches(LocalBackend& backend) : m_Backend(backend) {
  backend.groups->OnLeft.Add(this, &LocalMatches::OnRoomLeft);
}

void LocalMatches::Open(std::unique_ptr<ServerLauncher> launcher, std::vector<HostedMode> modes) {
  m_Launcher = std::move(launcher);
  m_Modes = std::move(modes);
  m_Backend.OnUpdate.Add(this, &LocalMatches::Update);
  m_Backend.groups->StartMatch = [this](LocalGroup& group) {
    std::optional<ErrorResponse> refusal = StartForRoom(group);
    if (refusal) m_RefusedRoomIds.Add(group.id);
    return refusal;
  };

  // Friends must have the time to press Play, from their first match on.
  OtherSettings& other = m_Backend.rules.other;
  other.startLocalMatchDelay = kLongestLoneSearch;
  other.localFTUEMatchCount = 0;
  m_Backend.rules.titleData.Set(GD::TitleDataKey::SETTINGS_OTHER, ToJson(other));
}

void LocalMatches::Update() {
  for (auto match = m_All.begin(); match != m_All.end();) {
    if (match->server && match->server->IsRunning()) {
      Watch(*match++);
      continue;
    }
    if (match->server && match->server->HasDied())
      Log::Warning(Format("The match server at port {0} has died.", match->port));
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
  if (match.state != State::Starting) return;
  bool isLate = elapsed > kLongestStart;
  if (isLate) Log::Warning(Format("The match server at port {0} didn't get ready.", match.port));
  if (!isLate && IsWanted(match)) return;
  match.server->Kill();
  End(match);
}

// ---- Starting

int LocalMatches::FreeServers() const {
  auto hasOne = [](const LocalMatch& match) { return match.server != nullptr; };
  return m_Launcher->MostServers() - int(std::ranges::count_if(m_All, hasOne));
}

// All servers are busy, but perhaps one of them with nobody. Its match ends with the next update: a room's request,
// which may have asked for this, can still fail and be taken back.
bool LocalMatches::MakeRoom() {
  auto isEnding = [](const LocalMatch& match) { return match.server && match.state == State::Ending; };
  auto isDeserted = [](const LocalMatch& match) {
    return match.server && match.state == State::Running && match.joinedIds.IsEmpty() &&
           Time::ElapsedSince(match.since) >= kTimeToJoin;
  };
  auto found = std::ranges::find_if(m_All, isEnding);
  if (found == m_All.end()) found = std::ranges::find_if(m_All, isDeserted);
  if (found == m_All.end()) return false;
  found->server->Kill();
  found->server.reset();
  found->port = 0;
  return true;
}

Text LocalMatches::HomeOf(const Text& userId) const {
  std::optional<int> connection = m_Backend.sessions.ConnectionOf(userId);
  return connection ? m_Backend.doorman.StrangerAt(*connection) : Text();
}

// A household or a school has several matches at once, and more as long as just as many servers stay free for others.
// It starts them no faster than it can play them. Where strangers play together, each has his part.
bool LocalMatches::MayHaveServer(const Text& home) const {
  constexpr double kSeveral = 3;
  if (home.IsEmpty()) return true;
  if (!m_Backend.doorman.MayStartMatch(home)) return false;
  double held = 0;
  for (const LocalMatch& match : m_All)
    held += double(std::ranges::count(match.homes, home)) / std::max(match.homes.Count(), 1);
  return held < std::max(kSeveral, double(FreeServers()));
}

// Where a firewall lets no match through, those whom he meets would wait for him each time. His own game gives him
// bots.
void LocalMatches::OnMissed(LocalSession& session) {
  constexpr int kBadLuck = 1;          // may happen to anybody
  constexpr double kFirstPause = 300;  // s; it doubles with each further one
  const int beyond = ++session.missed.count - kBadLuck;
  if (beyond > 0) session.missed.pauseEnd = Time::time() + std::ldexp(kFirstPause, beyond - 1);
}

// A stranger has got in, so the host may have opened his ports. Whoever still reaches no match then is kept out by his
// own network, and the next stranger changes nothing.
void LocalMatches::CutPauses() {
  for (const Text& userId : m_Backend.sessions.Players())
    for (int line : m_Backend.sessions.ConnectionsOf(userId)) {
      MissedMatches& missed = m_Backend.sessions.Find(line)->missed;
      if (Time::time() < missed.pauseEnd && !std::exchange(missed.wasPauseCut, true)) missed.pauseEnd = 0;
    }
}

bool LocalMatches::IsKeptOut(const LocalTicket& held) const {
  if (held.ticket->users.Count() != 1) return false;
  const Text userId = held.ticket->users.First()->userId, device = held.devices.Get(userId);
  return std::ranges::any_of(m_Backend.sessions.ConnectionsOf(userId), [&](int line) {
    const LocalSession& session = *m_Backend.sessions.Find(line);
    return session.place == device && Time::time() < session.missed.pauseEnd;
  });
}

bool LocalMatches::StartForTickets() {
  auto homeOf = [&](const LocalTicket& held) { return HomeOf(m_Backend.tickets->PresentOn(held)); };
  std::map<Text, bool> mayHaveServer;
  std::vector<LocalTicket*> waiting;
  for (LocalTicket& held : m_Backend.tickets->all) {
    if (held.isTaken || m_Backend.tickets->PresentOn(held).IsAbsent() || IsKeptOut(held)) continue;
    auto [home, isNew] = mayHaveServer.try_emplace(homeOf(held));
    if (isNew) home->second = MayHaveServer(home->first);
    if (home->second) waiting.push_back(&held);
  }
  std::optional<Lineup> lineup = FindLineup(waiting, m_Modes);
  if (!lineup) return false;

  services::FleetAllocation allocation{.mode = lineup->mode->id, .scene = Tools::RandomElement(lineup->mode->scenes)};
  List<Text> homes;
  for (LocalTicket* held : lineup->tickets) {
    homes.Add(homeOf(*held));
    allocation.tickets.Add(held->ticket->id);
    for (const Shared<UserProfile>& user : held->ticket->users) {
      Text pass = PassFrom(held->ticket->id);
      allocation.users.Add(user->userId);
      allocation.passes.Set(user->userId, pass);
      held->passes.Set(user->userId, pass);
    }
  }
  if (!Launch(allocation, homes)) return false;
  for (LocalTicket* held : lineup->tickets) held->isTaken = true;
  return true;
}

// Its members search for nothing, but get tickets with the match: so each is known by a pass of his own, and finds
// back.
std::optional<ErrorResponse> LocalMatches::StartForRoom(const LocalGroup& group) {
  RoomModel room = *group.room;
  auto mode = std::ranges::find(m_Modes, room.mode, &HostedMode::id);
  if (mode == m_Modes.end()) return NoMatchServer();
  const Text home = HomeOf(group.leaderId);
  if (KeepsServersBusy(m_All, group.leaderId) || !MayHaveServer(home)) return TooManyMatches();
  if (!mode->scenes.Contains(room.scene)) room.scene = Tools::RandomElement(mode->scenes);
  services::FleetAllocation allocation{.mode = room.mode, .scene = room.scene, .room = ParseJson(ToJson(room))};
  std::vector<LocalTicket> members;
  for (const auto& [userId, status] : group.members) {
    // The members of a side stand together in the match.
    Text pass = PassFrom(RoomExtensions::TicketOf(RoomExtensions::TryGetSpot(room.groups, userId).groupIdx));
    auto ticket = Shared<Ticket>::Make(Ticket{.id = m_Backend.tickets->FreeId()});
    ticket->users.Add(Shared<UserProfile>::Make(UserProfile{.userId = userId}));
    members.push_back({.ticket = ticket, .makerId = userId, .isTaken = true, .passes = {{userId, pass}}});
    allocation.users.Add(userId);
    allocation.tickets.Add(ticket->id);
    allocation.passes.Set(userId, pass);
  }
  LocalMatch* match = Launch(allocation, {home});
  if (!match) return NoMatchServer();
  match->members = std::move(members);
  for (LocalMatch& former : m_All)  // its leader didn't wait for the end
    if (former.roomId == group.id) former.roomId = {};
  match->roomId = group.id;
  return {};
}

LocalMatch* LocalMatches::Launch(const services::FleetAllocation& allocation, const List<Text>& homes) {
  if (FreeServers() <= 0 && !MakeRoom()) return nullptr;
  LocalMatch match{.secret = SecretKey(),
                   .since = Time::time(),
                   .title = Format("{0} in {1}", allocation.mode, allocation.scene),
                   .userIds = allocation.users,
                   .homes = homes,
                   .ticketIds = allocation.tickets};
  if (std::optional<uint16_t> port = FreePort()) {
    match.port = *port;
    Guard("starting a match server",
          [&] { match.server = m_Launcher->Launch(*port, PlanOf(match, allocation, m_Backend.server.Port())); });
  }
  if (!match.server) {
    OnFailure();
    return nullptr;
  }
  for (const Text& home : homes) m_Backend.doorman.OnMatchStarted(home, 1.0 / homes.Count());
  return &m_All.emplace_back(std::move(match));
}

// What fails each time mustn't keep the machine busy.
void LocalMatches::OnFailure() {
  m_NextTry = Time::time() + std::min(std::ldexp(kPauseAfterFailure, m_Failures++), kLongestPause);
}

int LocalMatches::LastPort() const {
  return std::min(m_Backend.server.Port() + (m_Launcher ? m_Launcher->MostServers() : 0), int(UINT16_MAX));
}

// They come in turn, or whoever wakes after his match would knock at a stranger's.
std::optional<uint16_t> LocalMatches::FreePort() {
  const int backendPort = m_Backend.server.Port(), count = LastPort() - backendPort;
  for (int tried = 0; tried < count; ++tried) {
    m_LatestTurn = m_LatestTurn % count + 1;
    const int port = backendPort + m_LatestTurn;
    if (std::ranges::count(m_All, port, &LocalMatch::port) == 0 && m_Launcher->IsFree(uint16_t(port)))
      return uint16_t(port);
  }
  return {};
}

// ---- Its server

LocalMatch* LocalMatches::LogIn(int connection, const GameServerLogInRequest& request) {
  if (LocalMatch* own = FindAt(connection)) return own;  // the answer came too late for it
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

Text LocalMatches::NamesIn(const LocalMatch& match) const {
  Text names;
  for (const Text& id : match.userIds) names += (names.IsEmpty() ? "" : ", ") + m_Backend.users.NameOf(id);
  return names;
}

// Unless its leader has set it idle since.
LocalGroup* LocalMatches::RoomOf(const LocalMatch& match) {
  LocalGroup* group = m_Backend.groups->FindRoom(match.roomId);
  return group && group->room->state != RoomState::Idle ? group : nullptr;
}

bool LocalMatches::IsWanted(const LocalMatch& match) {
  if (const LocalGroup* room = RoomOf(match)) return AreSidesThere(match, *room);
  auto isHeld = [&](const Text& ticketId) { return m_Backend.tickets->Find(ticketId) != nullptr; };
  return std::ranges::any_of(match.ticketIds, isHeld);
}

void LocalMatches::Begin(LocalMatch& match) {
  if (match.state != State::Starting || !IsWanted(match)) return;
  Enter(match, State::Running);
  m_Failures = 0;
  Text endpoint = m_Backend.EndpointAt(match.port);
  for (const Text& id : match.ticketIds)
    if (LocalTicket* held = m_Backend.tickets->Find(id)) m_Backend.tickets->Assign(*held, endpoint);
  if (LocalGroup* group = RoomOf(match)) {
    GiveTickets(match, *group, endpoint);
    List<Text> awaited = match.userIds;
    awaited.RemoveIf([&](const Text& id) { return !group->members.Contains(id); });
    group->room->state = RoomState::InMatch;
    group->room->assignedMatch =
        Shared<RoomAssignedMatch>::Make(RoomAssignedMatch{.endpoint = endpoint, .userIds = awaited});
    m_Backend.groups->TellOfRoom(*group);
  }
  Log::Info(Format("{0}: {1}, at port {2}.", NamesIn(match), match.title, match.port));
}

void LocalMatches::OnJoined(int connection, const Text& userId) {
  LocalMatch* match = FindAt(connection);
  if (!match || !match->userIds.Contains(userId)) return;
  match->joinedIds.Add(userId);
  for (int line : m_Backend.sessions.ConnectionsOf(userId)) m_Backend.sessions.Find(line)->missed = {};
  if (!HomeOf(userId).IsEmpty()) CutPauses();
}

// Whoever has left meanwhile has other plans.
void LocalMatches::GiveTickets(LocalMatch& match, const LocalGroup& room, const Text& endpoint) {
  for (LocalTicket& member : std::exchange(match.members, {}))
    if (room.members.Contains(member.makerId))
      m_Backend.tickets->Assign(m_Backend.tickets->Add(member), endpoint);
    else
      TellOfLeaver(match, member.makerId);
}

// Whoever leaves a room before he has come to its match doesn't come any more, though his game may sleep and not know
// it. If he joins the room again, he waits there for the next one.
void LocalMatches::OnRoomLeft(const Text& roomId, const Text& userId) {
  auto match = std::ranges::find_if(m_All, [&](const LocalMatch& each) { return each.roomId == roomId; });
  if (match == m_All.end() || match->joinedIds.Contains(userId)) return;
  if (const LocalGroup* group = RoomOf(*match); group && group->room->assignedMatch)
    group->room->assignedMatch->userIds.Remove(userId);
  TellOfLeaver(*match, userId);
  m_Backend.AfterCommit([this, userId, ids = match->ticketIds] {
    for (const Text& id : ids)
      if (LocalTicket* held = m_Backend.tickets->Find(id)) m_Backend.tickets->Release(*held, {userId});
  });
}

// The others would wait for him there.
void LocalMatches::TellOfLeaver(const LocalMatch& match, const Text& userId) {
  if (!match.connection) return;
  m_Backend.AfterCommit([this, userId, roomId = match.roomId, connection = *match.connection] {
    m_Backend.server.Send(connection, UserLeftGroupMessage{{.groupId = roomId}, userId});
  });
}

// ---- Ending

void LocalMatches::ReleaseTicket(LocalMatch& match, const Text& ticketId) {
  if (!match.ticketIds.Contains(ticketId)) return;
  if (LocalTicket* held = m_Backend.tickets->Find(ticketId)) m_Backend.tickets->End(*held);
  match.ticketIds.Remove(ticketId);
}

// They look for another match, as if there had been none.
void LocalMatches::LetTicketsWait(LocalMatch& match) {
  bool isWanted = false;
  for (const Text& id : std::exchange(match.ticketIds, {}))
    if (LocalTicket* held = m_Backend.tickets->Find(id)) {
      held->isTaken = false;
      isWanted = true;
    }
  if (isWanted) OnFailure();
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
  if (match.state == State::Running)
    Log::Info(Format("{0}: the match is over.", NamesIn(match)));
  else
    LetTicketsWait(match);
  Enter(match, State::Ending);
  match.secret = {};
  for (const Text& id : List<Text>(match.ticketIds)) ReleaseTicket(match, id);
  ReleaseRoom(match);
}

}  // namespace game::tessel
