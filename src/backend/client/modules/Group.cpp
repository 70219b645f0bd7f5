/*
 * Applies news about a group to the local copy and raises events for what changed. Single joins,
 * departures and changes of leader each go through a method that alters the state first and raises
 * its events afterwards, so listeners read the new state. Whole lists and group infos replace what
 * is known, and Destroy drops the listeners but leaves the data.
 */
#include "backend/client/modules/Group.h"

#include "foundation/time/Logger.h"

namespace game::tessel {

Group::Group(Text groupId, Text leaderId, Shared<GroupSettings> settings)
    : GroupId(std::move(groupId)), Settings(std::move(settings)), Leader(std::move(leaderId)) {}

// Without a given predecessor the leader known so far counts as the old one. The new leader also
// becomes a member, so OnMemberJoined may come before OnLeaderChanged.
void Group::ChangeLeader(const Text& leaderId, Text prevLeaderId) {
  if (leaderId == Leader) return;
  if (prevLeaderId.IsAbsent()) prevLeaderId = Leader;
  Leader = leaderId;
  MemberJoined(leaderId);
  OnLeaderChanged.Raise(leaderId, prevLeaderId);
}

bool Group::MemberJoined(const Text& memberId) {
  Logger::WriteLineFormat("MemberJoined: {0}", memberId);
  if (!Members.Add(memberId)) return false;
  OnMemberJoined.Raise(memberId);
  RaiseMembersChanged();
  return true;
}

bool Group::MemberLeft(const Text& memberId) {
  Logger::WriteLineFormat("MemberLeft: {0}", memberId);
  if (!Members.TryRemove(memberId)) return false;
  OnMemberLeft.Raise(memberId);
  // A status without value removes the stored one, so Statuses keeps nothing of those who left.
  // OnStatusChanged is raised even if he had none.
  ChangeStatus({.member = memberId});
  RaiseMembersChanged();
  return true;
}

bool Group::MemberKicked(const Text& memberId, const Text& leaderId) {
  if (!MemberLeft(memberId)) return false;
  OnMemberKickedOut.Raise(memberId, leaderId);
  return true;
}

// Setting an equal value again is silent; a removal is always raised.
void Group::ChangeStatus(const MemberStatus& status) {
  const Bytes* old = Statuses.Find(status.member);
  if (status.value.IsAbsent())
    Statuses.Remove(status.member);
  else if (old && *old == status.value)
    return;
  else
    Statuses.Set(status.member, status.value);
  OnStatusChanged.Raise(status);
}

void Group::SetSettings(const Shared<GroupSettings>& settings) {
  if (!settings || (Settings && *Settings == *settings)) return;
  Settings = settings;
  OnSettingsChanged.Raise(*settings);
}

void Group::SetMembers(const List<Text>& members) {
  Members.Clear();
  for (const Text& member : members) Members.Add(member);
  // Collected first, because ChangeStatus removes from Statuses, which must not happen while it is
  // iterated.
  std::vector<Text> gone;
  for (const auto& [member, value] : Statuses)
    if (!Members.Contains(member)) gone.push_back(member);
  for (const Text& member : gone) ChangeStatus({.member = member});
  OnMembersChanged.Raise(members.IsAbsent() ? List<Text>::Empty() : members);
}

void Group::UpdateInfo(const GroupInfoResponse& info) {
  // An info about another group changes nothing here.
  if (info.groupId != GroupId) return Logger::Error("Group id is not the same");
  ChangeLeader(info.leaderId);
  SetSettings(info.settings);
}

void Group::Destroy() {
  auto clear = [](auto&... events) { (events.Clear(), ...); };
  clear(OnLeaderChanged, OnStatusChanged, OnSettingsChanged, OnMembersChanged, OnMemberJoined, OnMemberLeft,
        OnMemberKickedOut);
}

void Group::RaiseMembersChanged() { OnMembersChanged.Raise(Members.ToArray()); }

}  // namespace game::tessel
