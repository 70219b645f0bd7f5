#pragma once

#include <map>

#include "backend/local/sessions/LocalSessions.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/InternalMessages.h"
#include "backend/protocol/PushMessages.h"
#include "models/RoomModel.h"

namespace game::tessel {

class LocalBackend;

// A team, a room, or any other group. What has a key outlives the backend's process.
struct LocalGroup {
  static constexpr std::string_view kTeamPrefix = "T:", kRoomPrefix = "R:";

  DESCRIBED(LocalGroup)
  KEY(0, id, Text);
  KEY(1, leaderId, Text);
  KEY(2, settings, GroupSettings);
  KEY(3, members, Map<Text, Bytes>);        // with their statuses, as they came
  KEY(4, room, Shared<RoomModel>);          // where it is one; each member has a seat
  KEY(5, barredUntil, Map<Text, int64_t>);  // UTC ms, by who was kicked
  KEY(6, storedUtc, int64_t) = 0;           // ms; older versions told nothing
  List<Shared<PublisherMessage>> chat;

  static bool IsOfTeamOrRoom(const Text& id) { return id.StartsWith(kTeamPrefix) || id.StartsWith(kRoomPrefix); }
  bool IsTeam() const { return id.StartsWith(kTeamPrefix); }
  bool IsOfKind(const LocalGroup& other) const { return !room == !other.room; }  // a team, or a room
  Text Topic() const { return "group/" + id; }
  GroupInfo Info() const {
    return {.groupId = id, .leaderId = leaderId, .settings = Shared<GroupSettings>::Make(settings)};
  }
};

// The groups that there are. Each change is told to the members. Whoever has no connection, or only that of a device
// that lies idle, stays for half a minute, also after a restart of a shared backend, unless that was away for hours,
// and for as long as his mates play in the match that awaits him, too.
class LocalGroups : public Tracked {
 public:
  static constexpr int kTeamSize = 3, kLargestGroup = 16, kChatLines = 50, kMostOfPlayer = 4;

  explicit LocalGroups(LocalBackend& backend);

  // By id. Whoever changes one gets it from `Find`, which takes the change back if the request fails, and calls `Keep`
  // unless he tells its members.
  std::map<Text, LocalGroup> all;
  Event<Text, Text> OnLeft;  // a group's id and a player's

  // Whoever has match servers sets it. It tells why none comes for this room; else the room is `Allocating`.
  std::function<std::optional<ErrorResponse>(LocalGroup& room)> StartMatch;

  LocalGroup* Find(const Text& id);
  LocalGroup* FindRoom(const Text& id) { return id.StartsWith(LocalGroup::kRoomPrefix) ? Find(id) : nullptr; }
  std::vector<LocalGroup*> Of(const Text& userId);
  bool AreTogether(const Text& one, const Text& other) const;  // in any of them
  Text FreeId(const Text& prefix);
  bool HasTooMany(const Text& userId) { return std::ssize(Of(userId)) >= kMostOfPlayer; }
  bool MayChange(const LocalGroup& group, const Text& userId);  // all others are told, so not too often

  LocalGroup& Create(const Text& id, LocalSession& leader, int mostMembers);
  void Join(LocalGroup& group, LocalSession& session);
  void Leave(LocalGroup& group, Text userId, const Text& kickedBy = {});  // the group ends with its last member
  void Destroy(LocalGroup& group);
  void SetLeader(LocalGroup& group, const Text& userId);

  // Where he finds those whom he wants to join. Players who accept each other's invitations at once, two or in a
  // circle, would miss each other: he stays where he is if they are just coming, or if all others there have just come
  // to him, and follows them if all are just leaving. Only friends hold or lead him, and nobody is led on by those who
  // have removed him.
  LocalGroup& MeetingPlace(const Text& userId, LocalGroup& wanted);

  // Whoever was kicked stays outside for a while, unless the leader invites him.
  static bool IsBarred(const LocalGroup& group, const Text& userId);
  void OnInvited(const Text& groupId, const Text& inviterId, const Text& userId);

  // Two players swap seats only when one has asked the other, within the last minute.
  void OnSwapAsked(const Text& askerId, const Text& userId);
  bool TakeSwapQuestion(const Text& askerId, const Text& userId);

  void TellOfRoom(LocalGroup& group);  // after any change to it
  // Where its match is, is told only to the device on which a member plays.
  Shared<RoomModel> RoomFor(const LocalSession& session, const LocalGroup& group);

  template <class TMessage>
  void Tell(const LocalGroup& group, TMessage message, const Text& butId = {}) {
    if constexpr (!std::same_as<TMessage, GroupMessage>) Keep(group.id);  // the chat lives in memory
    if constexpr (std::derived_from<TMessage, GroupMessageBase>) message.groupId = group.id;
    for (auto& [id, status] : group.members)
      if (id != butId) m_Sessions.Push(id, message, group.Topic());
  }

  void Keep(const Text& groupId) {
    m_Untold.insert(groupId);
    if (m_AreKept) m_Changed.insert(groupId);
  }
  std::set<Text> TakeUntold() { return std::exchange(m_Untold, {}); }  // ids of those that have changed since
  // For the backend's own round. What a transaction has asked for is taken back with it.
  void SaveChanged();
  void Settle(bool isCommitted);

 private:
  // As a group was before a transaction.
  struct Former {
    std::vector<uint8_t> record;  // empty: there was none
    List<Shared<PublisherMessage>> chat;
    std::vector<int> listeners;  // connections
    bool wasChanged = false;     // and not saved yet
  };

  struct Arrival {
    Text groupId;
    double time;
  };

  void Load();
  void Update();
  void Remember(const Text& id);
  void Restore(const Text& id, const Former& former);
  void Dismiss(LocalGroup& group, const Text& userId);
  LocalGroup* GoalOf(const Text& userId, double within = INFINITY);  // the team or room that he has joined last
  bool AreFriends(const Text& one, const Text& other) const;
  bool IsFriendComing(const Text& userId, const LocalGroup& from, const LocalGroup& goal);
  bool HaveOthersJustCome(const LocalGroup& goal, const Text& userId);
  LocalGroup* WhereAllGo(const LocalGroup& from, const Text& userId);  // none unless all are just leaving it
  bool IsAwaitedInMatch(const LocalGroup& group, const Text& userId) const;
  void DropAbsent();

  LocalBackend& m_Backend;
  LocalSessions& m_Sessions;
  const bool m_AreKept;
  std::map<Text, double> m_GoneSince;                       // of members
  std::map<Text, Arrival> m_LastJoined;                     // by player; his former team or room is left next
  std::map<std::pair<Text, Text>, double> m_SwapQuestions;  // when they were asked, by asker and asked
  std::set<Text> m_Changed, m_Untold;                       // ids of groups
  std::map<Text, Former> m_Former;                          // of this transaction
  double m_NextSave = 0;                                    // time
  int64_t m_AllSavedUtc = 0;                                // ms
};

}  // namespace game::tessel
