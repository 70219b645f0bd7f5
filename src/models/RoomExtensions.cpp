/*
 * Finds, counts and fills the spots of a room, working directly on the shared members of its
 * groups. What a spot holds is read from its id alone: empty is free, a prefix marks a
 * placeholder, and anything else is a user. Lookups by id go through TryGetSpot(), whose default
 * result of -1 and -1 means nowhere. TrySetSpot() uses it too, so that nobody is seated twice.
 */
#include "models/RoomExtensions.h"

#include "engine/base/Format.h"

namespace game {
namespace {

bool StartsWith(const RoomMember& member, std::string_view prefix) { return member.id.Str().starts_with(prefix); }

}  // namespace

bool RoomExtensions::IsEmpty(const RoomMember& member) { return member.id.IsEmpty(); }

bool RoomExtensions::IsMutable(const RoomMember& member) {
  return IsEmpty(member) || StartsWith(member, RoomMember::MUTABLE_PREFIX);
}

bool RoomExtensions::IsUser(const RoomMember& member) {
  // With the prefixes "m." and "i.", an id "m.4" or "i.4" is no user, while "4" is one.
  return !IsMutable(member) && !StartsWith(member, RoomMember::IMMUTABLE_PREFIX);
}

Shared<RoomMember> RoomExtensions::GetMember(const Groups& groups, int groupIdx, int memberIdx) {
  if (groupIdx < 0 || groupIdx >= groups.Count()) return {};
  const auto& members = groups[groupIdx]->members;
  return memberIdx < 0 || memberIdx >= members.Count() ? nullptr : members[memberIdx];
}

Shared<RoomMember> RoomExtensions::GetMember(const Groups& groups, const Text& memberId) {
  RoomSpot spot = TryGetSpot(groups, memberId);
  // For an unknown id the spot is -1 and -1, which the overload by index answers with an absent
  // member.
  return GetMember(groups, spot.groupIdx, spot.memberIdx);
}

RoomSpot RoomExtensions::TryGetSpot(const Groups& groups, const Text& memberId) {
  for (int group = 0; group < groups.Count(); ++group)
    for (int member = 0; member < groups[group]->members.Count(); ++member)
      if (groups[group]->members[member]->id == memberId) return {group, member};
  return {};
}

int RoomExtensions::GetMaxMembers(const Groups& groups) {
  int count = 0;
  // Counts spots, whether taken or free.
  for (const auto& group : groups) count += group->members.Count();
  return count;
}

bool RoomExtensions::IsFull(const Groups& groups) {
  auto hasSeat = [](const auto& group) {
    return std::ranges::any_of(group->members, [](const auto& member) { return IsMutable(*member); });
  };
  // A room without groups or spots counts as full, as there is nothing to take.
  return std::ranges::none_of(groups, hasSeat);
}

Text RoomExtensions::TicketOf(int groupIdx) { return Format("room:{0}", groupIdx); }

RoomSpot RoomExtensions::TrySetSpot(const Groups& groups, const Text& memberId, std::optional<int> groupIdx,
                                    std::optional<int> memberIdx) {
  // An index within a group means nothing without the group, so it is dropped.
  if (!groupIdx) memberIdx = {};
  if (RoomSpot old = TryGetSpot(groups, memberId)) {
    // A wish left open falls back to the old index and so always matches. For somebody at group 1,
    // spot 0, asking for group 1 returns that spot, and asking for group 0 returns nowhere.
    bool isWanted =
        old.groupIdx == groupIdx.value_or(old.groupIdx) && old.memberIdx == memberIdx.value_or(old.memberIdx);
    return isWanted ? old : RoomSpot();
  }
  // Two passes over all wanted spots: a bot in group 0 is replaced only if no group has a free
  // spot.
  for (auto canTake : {IsEmpty, IsMutable})
    for (int group = groupIdx.value_or(0); group <= groupIdx.value_or(groups.Count() - 1); ++group) {
      const auto& members = groups[group]->members;
      // A given index serves as both first and last, so just that spot is tried; it has to exist
      // in the group.
      for (int member = memberIdx.value_or(0); member <= memberIdx.value_or(members.Count() - 1); ++member)
        if (canTake(*members[member])) {
          members[member]->Set(memberId);
          return {group, member};
        }
    }
  return {};
}

}  // namespace game
