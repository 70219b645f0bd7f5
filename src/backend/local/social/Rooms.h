#pragma once

#include "backend/local/social/GroupAccess.h"
#include "backend/protocol/Rooms.h"
#include "models/RoomExtensions.h"

namespace game::tessel {

bool AreRoomSettings(const Shared<UpdateRoomSettings>& settings);  // that a leader may ask for; none are, too
void ApplyRoomSettings(const Shared<UpdateRoomSettings>& settings, RoomModel& room);
RoomExtensions::Groups EmptySeats(const List<int>& sizes);  // absent where no room has such sides
bool IsPlaceholder(const Text& id);                         // or nobody

inline ErrorResponse NoSuchRoomPlan() { return ToResponse(GroupErrorCode::BadRequest, "No room can be like this."); }

// Tells the members, and gives the answer.
template <class TResponse>
TResponse Changed(const GroupCall& call) {
  call.groups.TellOfRoom(call.group);
  return {{.room = call.group.room}};
}

}  // namespace game::tessel
