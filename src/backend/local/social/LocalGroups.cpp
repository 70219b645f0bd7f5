#include "backend/local/social/LocalGroups.h"

#include "backend/local/Codes.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Rooms.h"
#include "models/RoomExtensions.h"

namespace game::tessel {
namespace {

constexpr double kLongestAbsence = 30;  // seconds

}  // namespace

LocalGroups::LocalGroups(LocalBackend& backend) : m_Sessions(backend.sessions) {
  m_Sessions.OnArrived.Add(this, [this](const Text& userId) { m_GoneSince.erase(userId); });
  m_Sessions.OnGone.Add(this, [this](const Text& userId) {
    if (!Of(userId).empty()) m_GoneSince[userId] = Time::time();
  });
  backend.OnUpdate.Add(this, &LocalGroups::DropAbsent);
}

LocalGroup* LocalGroups::Find(const Text& id) {
  auto found = all.find(id);
  return found == all.end() ? nullptr : &found->second;
}

std::vector<LocalGroup*> LocalGroups::Of(const Text& userId) {
  std::vector<LocalGroup*> groups;
  for (auto& [id, group] : all)
    if (group.members.Contains(userId)) groups.push_back(&group);
  return groups;
}

Text LocalGroups::FreeId(const Text& prefix) {
  return prefix + FreeCode(kCodeLength, [&](const Text& code) { return all.contains(prefix + code); });
}

bool LocalGroups::MayChange(const LocalGroup& group, const Text& userId) {
  return m_Sessions.MayForward(userId, "changes/" + group.id);
}

LocalGroup& LocalGroups::Create(const Text& id, LocalSession& leader, int mostMembers) {
  LocalGroup& group = all[id];
  group.id = id;
  group.leaderId = leader.userId;
  group.settings = {.kickMembersOnDisconnect = true,
                    .destroyGroupWhenEmpty = true,
                    .maxMembers = std::min(mostMembers, group.IsTeam() ? kTeamSize : kLargestGroup),
                    .trimInboxCount = kChatLines};
  Join(group, leader);
  return group;
}

void LocalGroups::Join(LocalGroup& group, LocalSession& session) {
  session.topics.insert(group.Topic());
  if (group.members.Add(session.userId, {}))
    Tell(group, UserJoinedGroupMessage{.userId = session.userId}, session.userId);
}

void LocalGroups::Leave(LocalGroup& group, Text userId, const Text& kickedBy) {
  if (group.members.Count() == 1) return Destroy(group);
  if (kickedBy.IsAbsent())
    Tell(group, UserLeftGroupMessage{.userId = userId});
  else
    Tell(group, GroupMemberKickedOutMessage{.leaderId = kickedBy, .kickedUserId = userId});
  Dismiss(group, userId);
  if (userId == group.leaderId) {
    auto present = std::ranges::find_if(group.members, [&](auto& member) { return m_Sessions.IsLoggedIn(member.key); });
    SetLeader(group, (present == group.members.end() ? group.members.begin() : present)->key);
  }
  if (!group.room) return;
  RoomExtensions::GetMember(group.room->groups, userId)->Clear();
  TellOfRoom(group);
}

void LocalGroups::Destroy(LocalGroup& group) {
  while (!group.members.IsEmpty()) {
    Text userId = group.members.begin()->key;
    m_Sessions.Push(userId, UserLeftGroupMessage{{.groupId = group.id}, userId}, group.Topic());
    Dismiss(group, userId);
  }
  all.erase(Text(group.id));
}

void LocalGroups::Dismiss(LocalGroup& group, const Text& userId) {
  group.members.Remove(userId);
  m_Sessions.DropTopic(userId, group.Topic());
  OnLeft.Raise(group.id, userId);
}

void LocalGroups::SetLeader(LocalGroup& group, const Text& userId) {
  if (userId == group.leaderId) return;
  Tell(group, GroupLeaderChangedMessage{.leaderId = userId, .prevLeaderId = group.leaderId});
  group.leaderId = userId;
}

void LocalGroups::TellOfRoom(LocalGroup& group) {
  group.room->lastModified = {Time::UtcNow()};
  Tell(group, RoomUpdatedMessage{.room = group.room});
}

void LocalGroups::DropAbsent() {
  std::erase_if(m_GoneSince, [&](const auto& gone) {
    if (Time::ElapsedSince(gone.second) < kLongestAbsence) return false;
    for (LocalGroup* group : Of(gone.first)) Leave(*group, gone.first);
    return true;
  });
}

}  // namespace game::tessel
