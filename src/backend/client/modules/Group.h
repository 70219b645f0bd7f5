#pragma once

#include "backend/client/messaging/MessageHandler.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/PushMessages.h"
#include "foundation/concurrent/ConcurrentHashSet.h"

namespace game::tessel {

// What is known of a group that the player belongs to. UserGroups keeps it up to date.
//   group->Messages.AddListener<TeamChatTextMessage>(this, &TeamChat::OnText);    with the sender's id
class Group : public Tracked {
 public:
  Group(Text groupId, Text leaderId, Shared<GroupSettings> settings);

  const Text GroupId;
  Shared<GroupSettings> Settings;  // absent until the backend tells them
  Text Leader;
  ConcurrentHashSet<Text> Members;
  Map<Text, Bytes> Statuses;  // payloads, by member
  MessageHandler<Text> Messages;

  Event<Text, Text> OnLeaderChanged;    // the new one, the old one
  Event<MemberStatus> OnStatusChanged;  // without value when he has none any more
  Event<GroupSettings> OnSettingsChanged;
  Event<List<Text>> OnMembersChanged;  // all of them
  Event<Text> OnMemberJoined;
  Event<Text> OnMemberLeft;
  Event<Text, Text> OnMemberKickedOut;  // after he left: he, and the leader

  void ChangeLeader(const Text& leaderId, Text prevLeaderId = {});
  bool MemberJoined(const Text& memberId);  // these are false when it isn't new
  bool MemberLeft(const Text& memberId);
  bool MemberKicked(const Text& memberId, const Text& leaderId);
  void ChangeStatus(const MemberStatus& status);
  void SetSettings(const Shared<GroupSettings>& settings);
  void SetMembers(const List<Text>& members);  // nobody joins or leaves
  void UpdateInfo(const GroupInfoResponse& info);
  void Destroy();  // nobody hears of it any more

 private:
  void RaiseMembersChanged();
};

}  // namespace game::tessel
