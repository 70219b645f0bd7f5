#pragma once

#include <map>
#include <set>

#include "backend/client/messaging/MessageSerializer.h"
#include "backend/local/sessions/Pace.h"
#include "engine/base/Event.h"

namespace game::tessel {

// Those in a row that couldn't be reached from there.
struct MissedMatches {
  int count = 0;
  double pauseEnd = 0;       // until then it gets no others
  bool wasPauseCut = false;  // which happens once
};

// A connection on which a player is logged in. He may have several.
struct LocalSession {
  int connection;
  Text userId, device;
  Text place;                // that device's, as far as it tells: copies of a data folder have one id
  Bytes deviceKey;           // by which the device has proved itself; empty on a player's own backend
  bool tellsOfHand = false;  // an older game doesn't say whether its player is there
  std::set<Text> topics;     // the feeds that it follows and the groups that it knows

  Pace pushed;
  std::deque<Bytes> backlog;

  int eventsUntilLook = 0;  // at how many are stored of the player

  MissedMatches missed;
};

// Who is there, and what they are told without asking. A push is packed at once, waits until its request is committed
// and answered, and then goes out no faster than a game takes it.
class LocalSessions {
 public:
  using Send = std::function<void(int connection, const Bytes& entry)>;
  explicit LocalSessions(Send send) : m_Send(std::move(send)) {}

  // Outside of any transaction.
  Event<Text> OnArrived, OnGone;  // with a player's first session and his last
  Event<Text> OnLines;            // with each of them
  Event<Text> OnAway;             // what is left of his devices, if any, lies idle

  void Begin(int connection, const Text& userId, const Text& device = {}, const Text& place = {},
             bool tellsOfHand = false);
  void End(int connection);
  LocalSession* Find(int connection);
  bool IsLoggedIn(const Text& userId) const { return m_Connections.contains(userId); }
  bool IsPresent(const Text& userId) const;  // on a device that doesn't lie idle
  std::vector<Text> Players() const;
  std::vector<int> ConnectionsOf(const Text& userId) const;
  std::optional<int> ConnectionOf(const Text& userId) const;  // the first, if he has any

  // A player has one of his devices in his hand. What begins without a touch, as a match does, begins there: on the
  // others, which lie idle, it would be lost.
  void TakeInHand(const LocalSession& session);
  Text InHand(const Text& userId) const;  // its place; absent while nobody knows
  bool IsLoggedInAt(const Text& userId, const Text& place) const;
  bool IsThere(const Text& userId, const Text& place) const;  // or its line has just broken
  static bool IsIdle(const LocalSession& session, const Text& usedPlace) {
    return session.tellsOfHand && !usedPlace.IsAbsent() && session.place != usedPlace;
  }
  template <class TMessage>  // to those of his devices that don't lie idle while he uses this one
  void PushTo(const Text& userId, const Text& usedPlace, const TMessage& message) {
    const Bytes entry = MessageSerializer::SerializeWithIdPrefix(message);
    for (int connection : ConnectionsOf(userId))
      if (!IsIdle(m_Sessions.at(connection), usedPlace)) m_Held.emplace_back(connection, entry);
  }
  template <class TMessage>
  void PushOn(int connection, const TMessage& message) {
    m_Held.emplace_back(connection, MessageSerializer::SerializeWithIdPrefix(message));
  }

  // To a player; with a topic only to those of his sessions that have it.
  template <class TMessage>
  void Push(const Text& userId, const TMessage& message, const Text& topic = {}) {
    PushEntry(userId, MessageSerializer::SerializeWithIdPrefix(message), topic);
  }
  template <class TMessage>  // to whoever has the topic
  void Publish(const Text& topic, const TMessage& message) {
    PublishEntry(topic, MessageSerializer::SerializeWithIdPrefix(message));
  }
  std::vector<int> ListenersOf(const Text& userId, const Text& topic) const;  // his connections that have it
  void DropTopic(const Text& userId, const Text& topic);

  // Whether a player may have so many more messages passed on to a player, a feed or a group. If so they count.
  bool MayForward(const Text& senderId, const Text& target, int count = 1);
  bool IsFlooded(const Text& userId) const;  // pushes wait for him already

  // For the backend's own round.
  size_t Held() const { return m_Held.size(); }
  void TakeBackTo(size_t held) { m_Held.resize(held); }
  void Release();
  void Update();

 private:
  void PushEntry(const Text& userId, const Bytes& entry, const Text& topic);
  void PublishEntry(const Text& topic, const Bytes& entry);
  void Drain(LocalSession& session);

  Send m_Send;
  std::map<int, LocalSession> m_Sessions;
  std::map<Text, std::set<int>> m_Connections;          // by player
  std::map<Text, Text> m_InHand;                        // places by player
  std::map<std::pair<Text, Text>, double> m_GoneSince;  // by player and place, for a moment
  std::vector<std::pair<int, Bytes>> m_Held;
  std::map<std::pair<Text, Text>, Pace> m_Forwarded;
  double m_LastSweep = 0;
};

}  // namespace game::tessel
