#pragma once

#include "models/RoomModel.h"

namespace game {

// Where somebody sits in a room; false for nowhere.
struct RoomSpot {
  int groupIdx = -1, memberIdx = -1;

  explicit operator bool() const { return groupIdx >= 0; }
  bool operator==(const RoomSpot&) const = default;
};

// The spots of a room. Searches go through the groups in order, and find the first.
namespace RoomExtensions {

using Groups = List<Shared<RoomMemberGroup>>;

bool IsEmpty(const RoomMember& member);
bool IsMutable(const RoomMember& member);  // somebody may take the spot: it is free, or a bot's
bool IsUser(const RoomMember& member);

Shared<RoomMember> GetMember(const Groups& groups, int groupIdx, int memberIdx);  // absent outside
Shared<RoomMember> GetMember(const Groups& groups, const Text& memberId);
RoomSpot TryGetSpot(const Groups& groups, const Text& memberId);
int GetMaxMembers(const Groups& groups);
bool IsFull(const Groups& groups);  // nobody may take any spot
Text TicketOf(int groupIdx);        // by which all of a group know each other in a match

// Seats somebody: anywhere, in one group, or in one spot of it. Free spots come before those of bots. Whoever sits
// already stays, and the answer is false if that isn't where he was wanted.
RoomSpot TrySetSpot(const Groups& groups, const Text& memberId, std::optional<int> groupIdx = {},
                    std::optional<int> memberIdx = {});

}  // namespace RoomExtensions
}  // namespace game
