/*
 * Keeps track of who is logged in on which connections, and queues what the backend tells them
 * unasked. Begin and End change two maps together, the sessions by connection and the connections
 * by player, and both raise their events after that. Each push first lands in m_Held; Release
 * moves it into its session's backlog, and Drain hands it to m_Send as fast as that session's pace
 * allows. Update repeats this for whatever still waits, and now and then sweeps out old records.
 */
#include "backend/local/sessions/LocalSessions.h"

#include "backend/protocol/PushMessages.h"

namespace game::tessel {
namespace {

// In a period. A game hangs up above 250 messages, the answers to its own requests among them.
constexpr int kMostForwarded = 20, kMostPushed = 100;
// Entries for one session. When so many wait already, Release drops the new one and keeps the
// older ones.
constexpr size_t kLongestBacklog = 1'000;
constexpr double kLongestOutage = 30;  // s; after it he plays elsewhere

}  // namespace

void LocalSessions::Begin(int connection, const Text& userId, const Text& device, const Text& toldPlace,
                          bool tellsOfHand) {
  const Text place = toldPlace.IsEmpty() ? device : device + "/" + toldPlace;  // older games tell none
  // A connection that logs in again loses its former session first. This has to come before the
  // reference below is taken, as End may erase that very set.
  End(connection);
  std::set<int>& connections = m_Connections[userId];
  bool isFirst = connections.empty();
  // The hand passes to this place only if the held one has no session and this one is new. A
  // device that returns within 30 seconds of a broken line still counts as there, so it takes
  // nothing over. The session must not be stored yet, or IsThere would find it.
  const auto held = m_InHand.find(userId);
  if (held != m_InHand.end() && !IsLoggedInAt(userId, held->second) && !IsThere(userId, place))
    held->second = place;  // he has just opened it, after the other one's end
  // A broken line of this device may still seem to be there.
  bool isElsewhere = std::ranges::any_of(connections, [&](int id) { return m_Sessions.at(id).place != place; });
  const Bytes warning = MessageSerializer::SerializeWithIdPrefix(MultipleSessionsDetectedMessage());
  // The new connection isn't in the set yet, so this reaches only the earlier ones. It gets its
  // own copy below, and only if one of them is at another place.
  PushEntry(userId, warning, {});
  if (isElsewhere) m_Held.emplace_back(connection, warning);
  m_Sessions.emplace(
      connection,
      LocalSession{
          .connection = connection, .userId = userId, .device = device, .place = place, .tellsOfHand = tellsOfHand});
  connections.insert(connection);
  // Raised once both maps hold the session, so listeners can already find and push to it.
  if (isFirst) OnArrived.Raise(userId);
  OnLines.Raise(userId);
}

void LocalSessions::End(int connection) {
  // The extracted node keeps the session alive, and with it the userId that the events below still
  // use.
  auto ended = m_Sessions.extract(connection);
  if (!ended) return;
  const Text& userId = ended.mapped().userId;
  m_GoneSince[{userId, ended.mapped().place}] = Time::time();
  m_Connections[userId].erase(connection);
  // An empty set must not stay: IsLoggedIn only looks for the key, and ConnectionOf reads the
  // first element without a check.
  if (m_Connections[userId].empty()) {
    m_Connections.erase(userId);
    OnGone.Raise(userId);
  }
  OnLines.Raise(userId);
  // Also raised after his last session, since nobody is present without a connection.
  if (!IsPresent(userId)) OnAway.Raise(userId);
}

LocalSession* LocalSessions::Find(int connection) {
  auto found = m_Sessions.find(connection);
  return found == m_Sessions.end() ? nullptr : &found->second;
}

std::vector<Text> LocalSessions::Players() const {
  std::vector<Text> ids;
  for (const auto& [id, connections] : m_Connections) ids.push_back(id);
  return ids;
}

std::vector<int> LocalSessions::ConnectionsOf(const Text& userId) const {
  auto found = m_Connections.find(userId);
  return found == m_Connections.end() ? std::vector<int>() : std::vector(found->second.begin(), found->second.end());
}

std::optional<int> LocalSessions::ConnectionOf(const Text& userId) const {
  auto found = m_Connections.find(userId);
  return found == m_Connections.end() ? std::nullopt : std::optional(*found->second.begin());
}

void LocalSessions::TakeInHand(const LocalSession& session) {
  m_InHand[session.userId] = session.place;
  for (int connection : ConnectionsOf(session.userId))
    if (connection != session.connection && m_Sessions.at(connection).tellsOfHand)
      PushOn(connection, DeviceInHandMessage());
}

Text LocalSessions::InHand(const Text& userId) const {
  auto found = m_InHand.find(userId);
  return found != m_InHand.end() && IsThere(userId, found->second) ? found->second : Text();
}

// As long as no place is known to be in his hand, any connection makes him present.
bool LocalSessions::IsPresent(const Text& userId) const {
  const auto held = m_InHand.find(userId);
  return std::ranges::any_of(ConnectionsOf(userId), [&](int id) {
    return held == m_InHand.end() || !IsIdle(m_Sessions.at(id), held->second);
  });
}

bool LocalSessions::IsLoggedInAt(const Text& userId, const Text& place) const {
  return std::ranges::any_of(ConnectionsOf(userId), [&](int id) { return m_Sessions.at(id).place == place; });
}

bool LocalSessions::IsThere(const Text& userId, const Text& place) const {
  auto gone = m_GoneSince.find({userId, place});
  return (gone != m_GoneSince.end() && Time::ElapsedSince(gone->second) < kLongestOutage) ||
         IsLoggedInAt(userId, place);
}

void LocalSessions::PushEntry(const Text& userId, const Bytes& entry, const Text& topic) {
  if (!IsLoggedIn(userId)) return;
  for (int connection : m_Connections.at(userId))
    if (topic.IsAbsent() || m_Sessions.at(connection).topics.contains(topic)) m_Held.emplace_back(connection, entry);
}

void LocalSessions::PublishEntry(const Text& topic, const Bytes& entry) {
  for (auto& [connection, session] : m_Sessions)
    if (session.topics.contains(topic)) m_Held.emplace_back(connection, entry);
}

std::vector<int> LocalSessions::ListenersOf(const Text& userId, const Text& topic) const {
  std::vector<int> connections;
  if (IsLoggedIn(userId))
    std::ranges::copy_if(m_Connections.at(userId), std::back_inserter(connections),
                         [&](int connection) { return m_Sessions.at(connection).topics.contains(topic); });
  return connections;
}

void LocalSessions::DropTopic(const Text& userId, const Text& topic) {
  if (!IsLoggedIn(userId)) return;
  for (int connection : m_Connections.at(userId)) m_Sessions.at(connection).topics.erase(topic);
}

// All or nothing: after 18 within the period, 3 more are refused and count nothing, while 2 still
// pass.
bool LocalSessions::MayForward(const Text& senderId, const Text& target, int count) {
  return m_Forwarded[{senderId, target}].Take(count, kMostForwarded);
}

// Release drains at once, so a backlog is left only where the pace is used up. One such session is
// enough.
bool LocalSessions::IsFlooded(const Text& userId) const {
  auto waits = [&](int connection) { return !m_Sessions.at(connection).backlog.empty(); };
  return IsLoggedIn(userId) && std::ranges::any_of(m_Connections.at(userId), waits);
}

void LocalSessions::Release() {
  // The list is swapped out first, so a push that is added during the loop waits for the next
  // Release. Entries for a connection that has ended meanwhile are dropped.
  for (auto& [connection, entry] : std::exchange(m_Held, {})) {
    LocalSession* session = Find(connection);
    if (!session || session->backlog.size() >= kLongestBacklog) continue;
    session->backlog.push_back(std::move(entry));
    Drain(*session);
  }
}

void LocalSessions::Drain(LocalSession& session) {
  // Take comes second, so an empty backlog uses up no pace. Of 250 entries 100 leave at once, and
  // the next ones when those are more than five seconds old. The entry is popped only after m_Send
  // has returned.
  for (; !session.backlog.empty() && session.pushed.Take(1, kMostPushed); session.backlog.pop_front())
    m_Send(session.connection, session.backlog.front());
}

void LocalSessions::Update() {
  Release();
  for (auto& [connection, session] : m_Sessions) Drain(session);
  if (Time::ElapsedSince(m_LastSweep) < Pace::kPeriod) return;
  m_LastSweep = Time::time();
  // Swept before m_InHand, which asks below whether any gone place of the player is left.
  std::erase_if(m_GoneSince, [](const auto& gone) { return Time::ElapsedSince(gone.second) > kLongestOutage; });
  // While another one lies idle, it does so beside the one that has gone, also over a moment without its line.
  std::erase_if(m_InHand, [this](const auto& held) {
    // The pairs sort by player first, so this finds his first gone place, if he has one.
    const auto gone = m_GoneSince.lower_bound({held.first, Text()});
    return !IsLoggedIn(held.first) && (gone == m_GoneSince.end() || gone->first.first != held.first);
  });
  // Count also discards old times, so a pace at 0 holds nothing worth keeping.
  for (auto pace = m_Forwarded.begin(); pace != m_Forwarded.end();)
    pace = pace->second.Count() == 0 ? m_Forwarded.erase(pace) : std::next(pace);
}

}  // namespace game::tessel
