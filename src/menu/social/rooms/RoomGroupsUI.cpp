/*
 * Keeps one view for each seat of the room and passes statuses, chat and leadership on to them.
 * Refresh is the centre: it fits the number of views to the seats, binds them to members by id,
 * sorts them, then redraws the statuses and the leader. A member keeps his view when he changes
 * seats, so views must be found by id, not by index. Without a room, Clear does the same with
 * empty teams.
 */
#include "menu/social/rooms/RoomGroupsUI.h"

#include "backend/client/modules/Group.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/UiRect.h"
#include "foundation/time/TaskMaster.h"
#include "menu/social/Social.h"
#include "menu/social/chat/GroupChatMessageUI.h"
#include "menu/social/rooms/RoomAddMemberUI.h"
#include "menu/social/rooms/RoomMemberOptionsUI.h"
#include "menu/social/rooms/RoomMemberUI.h"
#include "menu/social/rooms/RoomTeamUI.h"
#include "menu/social/rooms/RoomUI.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(RoomGroupsUI);

using Social::Rooms;

namespace {

// Without an id it finds a free seat's view. -1 for none.
int TryFindSpawned(const List<Ref<RoomMemberUI>>& views, const Text& memberId) {
  for (int i = 0; i < views.Count(); ++i)
    if (views[i]->MemberId().View() == memberId.View()) return i;
  return -1;
}

// The templates are inactive from OnInitialize on, and so are their clones until switched on here.
template <class View>
Ref<View> Spawn(const Ref<View>& model) {
  Ref<View> view = Clone(model, model->GetTransform()->Parent());
  view->GetObject()->SetActive(true);
  return view;
}

}  // namespace

void RoomGroupsUI::OnInitialize() {
  memberTemplate->GetObject()->SetActive(false);
  teamTemplate->GetObject()->SetActive(false);
  Rooms().OnJoined.Add(this, &RoomGroupsUI::OnJoined);
  Rooms().OnMemberStatusChanged.Add(this, &RoomGroupsUI::OnMemberStatusChanged);
  Rooms().OnChatMessage.Add(this, &RoomGroupsUI::OnChatMessage);
  Rooms().OnTypingEvent.Add(this, &RoomGroupsUI::OnTypingEvent);
  Rooms().OnCurrentLeaderChanged.Add(this, &RoomGroupsUI::OnLeaderChanged);
  Rooms().Room.OnUpdated.Add(this, &RoomGroupsUI::Refresh);
  Manager()->uiElement->onShowKadraEvents.Add(this, &RoomGroupsUI::Refresh);
  addMemberUI->SetUp(this);
  memberOptionsUI->SetUp(this);
  // A group joined before this module was set up won't raise OnJoined again, so it is hooked up by
  // hand.
  if (Rooms().Current) OnJoined(Rooms().Current);
}

// The empty id is turned away first, or TryFindSpawned would return some free seat's view.
Ref<RoomMemberUI> RoomGroupsUI::ViewOf(const Text& memberId) const {
  int index = memberId.IsEmpty() ? -1 : TryFindSpawned(Spawned, memberId);
  return index < 0 ? Ref<RoomMemberUI>() : Spawned[index];
}

// ---- What the backend tells

// A group that was left tells of nothing any more.
void RoomGroupsUI::OnJoined(const Shared<tessel::Group>& group) {
  group->OnMembersChanged.Add(this, [this](const auto&) { Refresh(); });
}

// Comes from the event and from the end of Refresh, as views may hold other members by then. Free
// seats have an empty id too, so an empty leader id must not match them.
void RoomGroupsUI::OnLeaderChanged(const Text& leaderId, const Text&) {
  if (Social::IsLeavingMenu()) return;
  for (const Ref<RoomMemberUI>& view : Spawned) view->SetIsLeader(!leaderId.IsEmpty() && leaderId == view->MemberId());
  addMemberUI->Refresh();  // both offer more to the leader
  memberOptionsUI->Refresh();
}

void RoomGroupsUI::OnMemberStatusChanged(const Text& memberId, const Shared<tessel::RoomMemberStatusMessage>& status) {
  if (Social::IsEnding()) return;
  // A status can concern somebody who has no view; it is then dropped.
  if (Ref<RoomMemberUI> view = ViewOf(memberId)) view->Visualize(status);
}

void RoomGroupsUI::OnChatMessage(const ChatMessage& msg) {
  if (Social::IsEnding()) return;
  if (Ref<RoomMemberUI> view = ViewOf(msg.senderId)) view->chatMessageUI->OnChatMessage(msg);
}

void RoomGroupsUI::OnTypingEvent(const Text& memberId, tessel::TypingEvent typingEvent) {
  if (Social::IsLeavingMenu()) return;
  Ref<RoomMemberUI> view = ViewOf(memberId);
  if (!view) return Log::Error("Unable to find spawned member ui " + memberId);
  view->chatMessageUI->OnTypingEvent(typingEvent);
}

// ---- Views for the seats

void RoomGroupsUI::Refresh() {
  if (Social::IsLeavingMenu()) return;
  Shared<RoomModel> room = RoomScreens::CurrentRoom();
  // Both are needed: the group gives the leader, the room model the seats.
  if (!Rooms().Current || !room) return Clear();
  // Spawning binds the ids by which EnsureOrder then looks up the views, so it has to come first.
  EnsureSpawned(room->groups);
  EnsureOrder(room->groups);
  for (const Ref<RoomMemberUI>& view : Spawned) {
    view->Room = room;
    view->SetVoiceChatIsEnabled(room->voiceChat == VoiceChatOption::On);
    if (!view->IsEmpty()) view->Visualize(Rooms().GetMemberStatus(view->MemberId()));
  }
  OnLeaderChanged(Rooms().Current->Leader, {});
}

void RoomGroupsUI::Clear() {
  for (const Ref<RoomMemberUI>& view : Spawned) view->Clear();
  EnsureSpawned(emptyTeams);
  EnsureOrder(emptyTeams);
}

// The steps depend on their order. Clearing those who left yields the free views that
// EnsureViewCount may destroy and Bind may hand out. If A and B sit there and C replaces B, B's
// view is cleared, A keeps his, and C gets a free one.
void RoomGroupsUI::EnsureSpawned(const Groups& groups) {
  // The widest side sets the columns: sides of 3 and 2 seats give 3.
  gridLayout->columns = 0;
  for (const auto& group : groups) gridLayout->columns = std::max(gridLayout->columns, group->members.Count());
  for (const Ref<RoomMemberUI>& view : Spawned)
    if (!view->IsEmpty() && !RoomExtensions::TryGetSpot(groups, view->MemberId())) view->Clear();
  EnsureViewCount(RoomExtensions::GetMaxMembers(groups));
  Bind(groups);
  EnsureTeams(groups.Count());
}

void RoomGroupsUI::EnsureViewCount(int capacity) {
  while (Spawned.Count() < capacity) {
    RoomMemberUI& view = *Spawned.Add(Spawn(memberTemplate));
    view.Init();
    // A new view has to count as free, or Bind couldn't find it.
    view.Clear();
  }
  while (Spawned.Count() > capacity) {
    int spare = TryFindSpawned(Spawned, {});
    // With no free view left, the last one goes despite its member; otherwise this loop would
    // never end.
    if (spare < 0) {
      Log::Error("Unable to find an empty member visualizer to destroy");
      spare = Spawned.Count() - 1;
    }
    DestroyNow(Spawned[spare]->GetObject());
    Spawned.RemoveAt(spare);
  }
}

// Copies the references, so taking views from this list leaves Spawned whole.
void RoomGroupsUI::RefillReusable() {
  reusableList.Clear();
  reusableList.Append(Spawned);
}

// Removes what it returns, so that two free seats, both with an empty id, get two different views.
Ref<RoomMemberUI> RoomGroupsUI::TakeReusable(const Text& memberId) {
  int index = TryFindSpawned(reusableList, memberId);
  if (index < 0) return {};
  Ref<RoomMemberUI> view = reusableList[index];
  reusableList.RemoveAt(index);
  return view;
}

void RoomGroupsUI::Bind(const Groups& groups) {
  RefillReusable();
  for (int group = 0; group < groups.Count(); ++group)
    for (int member = 0; member < groups[group]->members.Count(); ++member) {
      const Text& id = groups[group]->members[member]->id;
      // The member's own view comes first, then a free one. For a free seat both calls look for
      // the same.
      Ref<RoomMemberUI> view = TakeReusable(id);
      if (!view) view = TakeReusable({});
      if (view)
        view->SetIndexes(group, member).SetMemberId(id);
      else
        Log::Error("Unable to find an empty member visualizer to set");
    }
}

void RoomGroupsUI::EnsureTeams(int count) {
  // From the back, so that the remaining indexes stay valid: from 3 teams to 2, index 2 goes.
  for (int last = SpawnedTeams.Count() - 1; last >= count; --last) {
    DestroyNow(SpawnedTeams[last]->GetObject());
    SpawnedTeams.RemoveAt(last);
  }
  for (int i = SpawnedTeams.Count(); i < count; ++i)
    SpawnedTeams.Add(Spawn(teamTemplate))->GetObject()->SetName(Format("team_{0}", i));
  for (int i = 0; i < count; ++i) SpawnedTeams[i]->SetTeamIndex(i);
}

// ---- Their order

void RoomGroupsUI::EnsureOrder(const Groups& groups) {
  // Bind has used up the list, so it is filled again.
  RefillReusable();
  // Counts on across the sides: with 3 seats each, the second side starts at position 3.
  int position = 0;
  for (const Shared<RoomMemberGroup>& group : groups)
    for (const Shared<RoomMember>& spot : group->members)
      if (Ref<RoomMemberUI> view = TakeReusable(spot->id))
        view->GetTransform()->SetSiblingIndex(position++);
      else
        Log::Error("Unable to find the spawned member " + spot->id);
  for (const Ref<RoomTeamUI>& team : SpawnedTeams) team->GetTransform()->MoveToFirst();
  TaskMaster::AddFrameDelayed({this, &RoomGroupsUI::EnsureTeamsOrder});  // once the grid has placed the views
}

// Sets each team level with the first view found for its side, changing y but not x. A team
// without a view stays where it is.
void RoomGroupsUI::EnsureTeamsOrder() {
  Canvas::UpdateNow();  // the delay may end before this frame's layout
  for (const Ref<RoomTeamUI>& team : SpawnedTeams) {
    auto* view = Spawned.Find([&](const Ref<RoomMemberUI>& each) { return each->GroupIdx == team->TeamIndex; });
    if (!view) continue;
    team->rectTrans->SetAnchoredPosition(
        {team->rectTrans->AnchoredPosition().x, (*view)->rectTrans->AnchoredPosition().y});
  }
}

}  // namespace game
