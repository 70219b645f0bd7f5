#pragma once

#include "models/CountryCode.h"

namespace game {

enum class RoomPrivacy { Public, Private };
enum class VoiceChatOption { Off, On };
enum class RoomSorting { None, Nearest };
enum class RoomState { Idle, Allocating, InMatch };  // Allocating: a match server is on its way
ENUM_NAMES(RoomPrivacy, Public, Private)
ENUM_NAMES(VoiceChatOption, Off, On)
ENUM_NAMES(RoomSorting, None, Nearest)
ENUM_NAMES(RoomState, Idle, Allocating, InMatch)

// A spot: without id it is free.
struct RoomMember {
  DESCRIBED(RoomMember)
  KEY(0, id, Text);

  // What ids of placeholders begin with. The leader of the room may replace the mutable ones; all others are users.
  static constexpr std::string_view MUTABLE_PREFIX = "m.", IMMUTABLE_PREFIX = "i.";

  void Set(Text memberId) { id = std::move(memberId); }
  void Clear() { id = nullptr; }
  void CopyTo(RoomMember& target) const { target.id = id; }
};

struct RoomMemberGroup {
  DESCRIBED(RoomMemberGroup)
  KEY(0, members, List<Shared<RoomMember>>);

  RoomMemberGroup() = default;
  explicit RoomMemberGroup(int membeCount) : members(List<Shared<RoomMember>>::Empty()) {
    while (members.Count() < membeCount) members.Add(Shared<RoomMember>::Make());
  }
};

struct RoomAssignedMatch {
  DESCRIBED(RoomAssignedMatch)
  KEY(0, endpoint, Text);
  KEY(1, userIds, List<Text>);  // who is expected
};

struct RoomModel {
  DESCRIBED(RoomModel)
  KEY(0, id, Text);
  KEY(1, lastModified, UtcTime);
  KEY(2, country, CountryCode) = CountryCode::Unknown;
  KEY(4, mode, Text);
  KEY(5, scene, Text);
  KEY(7, privacy, RoomPrivacy) = RoomPrivacy::Public;
  KEY(8, voiceChat, VoiceChatOption) = VoiceChatOption::Off;
  KEY(9, state, RoomState) = RoomState::Idle;
  KEY(11, heroMaxLvl, int8_t) = 0;
  KEY(15, groups, List<Shared<RoomMemberGroup>>);  // one for each side
  KEY(18, assignedMatch, Shared<RoomAssignedMatch>);
};

}  // namespace game
