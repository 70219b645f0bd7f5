#pragma once

#include <map>

#include "backend/local/sessions/LocalSessions.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/PushMessages.h"
#include "models/RoomModel.h"

namespace game::tessel {

class LocalBackend;

// A team, a room, or any other group.
struct LocalGroup {
  static constexpr std::string_view kTeamPrefix = "T:", kRoomPrefix = "R:";

  Text id, leaderId;
  GroupSettings settings;
  Map<Text, Bytes> members;  // with their statuses, as they came
  List<Shared<PublisherMessage>> chat;
  Shared<RoomModel> room;  // where it is one; each member has a seat

  bool IsTeam() const { return id.StartsWith(kTeamPrefix); }
  Text Topic() const { return "group/" + id; }
  GroupInfo Info() const {
    return {.groupId = id, .leaderId = leaderId, .settings = Shared<GroupSettings>::Make(settings)};
  }
};

// The groups that there are. Each change is told to the members. Who has no connection stays for half a minute.
class LocalGroups : public Tracked {
 public:
  static constexpr int kTeamSize = 3, kLargestGroup = 16, kChatLines = 50, kMostOfPlayer = 4;

  explicit LocalGroups(LocalBackend& backend);

  std::map<Text, LocalGroup> all;  // by id
  Event<Text, Text> OnLeft;        // a group's id and a player's

  // Whoever has match servers sets it: whether one is on its way for this room. The room is `Allocating` then.
  std::function<bool(LocalGroup& room)> StartMatch;

  LocalGroup* Find(const Text& id);
  LocalGroup* FindRoom(const Text& id) { return id.StartsWith(LocalGroup::kRoomPrefix) ? Find(id) : nullptr; }
  std::vector<LocalGroup*> Of(const Text& userId);
  Text FreeId(const Text& prefix);
  bool HasTooMany(const Text& userId) { return std::ssize(Of(userId)) >= kMostOfPlayer; }
  bool MayChange(const LocalGroup& group, const Text& userId);  // all others are told, so not too often

  LocalGroup& Create(const Text& id, LocalSession& leader, int mostMembers);
  void Join(LocalGroup& group, LocalSession& session);
  void Leave(LocalGroup& group, Text userId, const Text& kickedBy = {});  // the group ends with its last member
  void Destroy(LocalGroup& group);
  void SetLeader(LocalGroup& group, const Text& userId);
  void TellOfRoom(LocalGroup& group);  // after any change to it

  template <class TMessage>
  void Tell(const LocalGroup& group, TMessage message, const Text& butId = {}) {
    if constexpr (std::derived_from<TMessage, GroupMessageBase>) message.groupId = group.id;
    for (auto& [id, status] : group.members)
      if (id != butId) m_Sessions.Push(id, message, group.Topic());
  }

 private:
  void Dismiss(LocalGroup& group, const Text& userId);
  void DropAbsent();

  LocalSessions& m_Sessions;
  std::map<Text, double> m_GoneSince;  // of members
};

}  // namespace game::tessel
