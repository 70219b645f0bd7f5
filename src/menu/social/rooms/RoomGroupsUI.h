/*
 * Declares the module that shows a room's seats and teams, and gives others the view of a member.
 */
#pragma once

#include "foundation/core/ModuleBase.h"
#include "menu/social/rooms/RoomScreens.h"
#include "models/RoomExtensions.h"

namespace engine {
class GridGroup;
}

namespace game {

class RoomAddMemberUI;
class RoomMemberOptionsUI;
class RoomMemberUI;
class RoomTeamUI;
class RoomUI;
struct ChatMessage;

namespace tessel {
class Group;
enum class TypingEvent;
struct RoomMemberStatusMessage;
}  // namespace tessel

// The room's seats, a row for each side. Views are bound anew, and made or destroyed only when the seats get more or
// fewer.
class RoomGroupsUI : public MonoModuleBase<RoomUI> {
  DESCRIBED(RoomGroupsUI, Component)

 public:
  FIELD(addMemberUI, Ref<RoomAddMemberUI>);
  FIELD(memberOptionsUI, Ref<RoomMemberOptionsUI>);
  FIELD(gridLayout, Ref<GridGroup>);
  FIELD(memberTemplate, Ref<RoomMemberUI>);
  FIELD(teamTemplate, Ref<RoomTeamUI>);
  // In the order of creation, which need not be that of the seats; a view's GroupIdx and MemberIdx
  // tell its seat.
  List<Ref<RoomMemberUI>> Spawned;
  // Here the index is the team's own, as EnsureTeams sets it.
  List<Ref<RoomTeamUI>> SpawnedTeams;

  // Null for an empty id or a member without a view.
  Ref<RoomMemberUI> ViewOf(const Text& memberId) const;
  // Can be called at any change: it works from the whole current room, not from what changed.
  void Refresh();

 protected:
  void OnInitialize() override;

 private:
  using Groups = RoomExtensions::Groups;

  void OnJoined(const Shared<tessel::Group>& group);
  void OnLeaderChanged(const Text& leaderId, const Text& oldLeaderId);
  void OnMemberStatusChanged(const Text& memberId, const Shared<tessel::RoomMemberStatusMessage>& status);
  void OnChatMessage(const ChatMessage& msg);
  void OnTypingEvent(const Text& memberId, tessel::TypingEvent typingEvent);

  void Clear();
  void EnsureSpawned(const Groups& groups);
  void EnsureViewCount(int capacity);
  void Bind(const Groups& groups);
  void EnsureTeams(int count);
  void EnsureOrder(const Groups& groups);
  void EnsureTeamsOrder();
  void RefillReusable();
  Ref<RoomMemberUI> TakeReusable(const Text& memberId);

  // Shown by Clear while there is no room.
  const Groups emptyTeams = RoomScreens::FreeSeats();
  // Scratch list, used up by Bind and by EnsureOrder; call RefillReusable before taking from it.
  List<Ref<RoomMemberUI>> reusableList;
};

}  // namespace game
