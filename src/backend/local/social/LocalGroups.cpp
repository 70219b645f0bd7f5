/*
 * Holds the live groups in memory and, for a shared backend, brings them back from the store after
 * a restart. Within a transaction, Find, Of and Create first remember how a group was. SaveChanged
 * then writes the changed ones, and Settle either clears their marks or puts the former state
 * back. A group altered without being remembered would be neither saved nor restored. Update drops
 * members who stay away too long, and MeetingPlace brings friends together who follow each other's
 * invitations at the same moment.
 */
#include "backend/local/social/LocalGroups.h"

#include "backend/local/Codes.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalTickets.h"
#include "backend/local/store/Packed.h"
#include "backend/protocol/Rooms.h"
#include "models/RoomExtensions.h"

namespace game::tessel {
namespace {

constexpr double kLongestAbsence = 30, kSwapTime = 60, kSavePause = 5;  // seconds
constexpr double kLongestMove = 10;                                     // s; from one team or room to the next
constexpr int64_t kBarTime = 10 * 60'000;                               // ms
constexpr int kMostBarred = 100;                                        // of a group; the first is forgotten
constexpr int64_t kLongestRest = 2 * 60 * 60'000;                       // ms, of the backend
constexpr int64_t kSaveAllPause = 10 * 60'000;                          // ms

}  // namespace

REGISTER(LocalGroup);

LocalGroups::LocalGroups(LocalBackend& backend)
    : m_Backend(backend), m_Sessions(backend.sessions), m_AreKept(backend.settings.isShared) {
  m_Sessions.OnLines.Add(this, [this](const Text& userId) {
    // A change of his lines stops the clock only if he is present after it.
    if (m_Sessions.IsPresent(userId)) m_GoneSince.erase(userId);
  });
  m_Sessions.OnAway.Add(this, [this](const Text& userId) {
    // try_emplace keeps the first time, so going away again doesn't start his absence anew.
    // Players without a group aren't watched.
    if (!Of(userId).empty()) m_GoneSince.try_emplace(userId, Time::time());
  });
  backend.OnUpdate.Add(this, &LocalGroups::Update);
  if (m_AreKept) Load();
}

void LocalGroups::Update() {
  DropAbsent();
  std::erase_if(m_SwapQuestions, [](const auto& asked) { return Time::ElapsedSince(asked.second) > kSwapTime; });
  // Marks every group so that its storedUtc is renewed every 10 minutes, well within the 2 hours
  // after which Load gives a group up. The absolute value makes a clock that was set back lead to
  // a save as well.
  if (m_AreKept && std::abs(Time::UtcNow() - m_AllSavedUtc) > kSaveAllPause) {  // so that it shows when it last ran
    m_AllSavedUtc = Time::UtcNow();
    for (const auto& [id, group] : all) m_Changed.insert(id);
  }
  if (m_Changed.empty() || Time::time() < m_NextSave) return;
  // This only remembers the groups and writes nothing itself: SaveChanged goes through the
  // remembered ones and stores those that are marked.
  auto saveAll = [this] {
    for (const Text& id : m_Changed) Remember(id);
    return true;
  };
  // After a failure the groups are still marked, because Restore keeps marks that were there
  // before the transaction, and 5 seconds later they are tried again.
  if (!m_Backend.Transact("the groups", saveAll)) m_NextSave = Time::time() + kSavePause;
}

// ---- Over a restart

// Their matches have ended with the former process.
void LocalGroups::Load() {
  for (auto rows = m_Backend.store.Query("SELECT record FROM live_groups"); rows.Next();)
    Guard("a stored group", [&] {
      // A group stored more than 2 hours ago isn't taken into `all` but only marked as changed.
      // The next save then finds it missing and deletes its row. With storedUtc at 0 its age is
      // unknown, and it is loaded.
      auto group = Unpack<LocalGroup>(rows.BlobAt(0));
      // Its members have long gone, and whoever came back first would wait for them.
      if (group.storedUtc != 0 && std::abs(Time::UtcNow() - group.storedUtc) > kLongestRest)
        return void(m_Changed.insert(group.id));
      // Nobody is connected yet, so each member's absence starts now and he has 30 seconds to come
      // back before DropAbsent looks at him.
      for (const auto& [userId, status] : group.members) m_GoneSince[userId] = Time::time();
      if (group.room) {
        group.room->state = RoomState::Idle;
        group.room->assignedMatch = nullptr;
      }
      m_Untold.insert(group.id);
      all.emplace(group.id, group);
    });
}

void LocalGroups::SaveChanged() {
  // Goes through what this transaction has remembered, so it must run before Settle, which empties
  // m_Former. Groups that were only looked at carry no mark and are skipped.
  for (const auto& [id, former] : m_Former) {
    if (!m_Changed.contains(id)) continue;
    auto group = all.find(id);
    // Marked but no longer in `all` means destroyed, or too old when loaded, so its row goes.
    if (group == all.end()) {
      m_Backend.store.Run("DELETE FROM live_groups WHERE id = ?", {id});
      continue;
    }
    // Set before packing, so that the record itself carries the time which Load compares.
    group->second.storedUtc = Time::UtcNow();
    m_Backend.store.Run("INSERT OR REPLACE INTO live_groups VALUES (?, ?)", {id, Packed(group->second)});
  }
}

void LocalGroups::Settle(bool isCommitted) {
  // m_Former is emptied before the loop, so the next transaction begins with nothing remembered.
  for (const auto& [id, former] : std::exchange(m_Former, {}))
    if (isCommitted)
      m_Changed.erase(id);
    else
      Restore(id, former);
}

// Only the first call for an id in a transaction counts, as later ones would record a state
// already changed. Outside a transaction there is nothing to go back to. If the group doesn't
// exist yet, the record stays empty, which tells Restore to erase it.
void LocalGroups::Remember(const Text& id) {
  if (!m_Backend.IsInTransaction()) return;
  auto [entry, isNew] = m_Former.try_emplace(id);
  if (!isNew) return;
  Former& former = entry->second;
  former.wasChanged = m_Changed.contains(id);
  auto group = all.find(id);
  if (group == all.end()) return;
  former.record = Packed(group->second);
  former.chat = group->second.chat;
  // Dismiss takes topics from sessions at once, so the connections that listened are noted here
  // for Restore to give them back.
  for (const auto& [userId, status] : group->second.members)
    std::ranges::copy(m_Sessions.ListenersOf(userId, group->second.Topic()), std::back_inserter(former.listeners));
}

void LocalGroups::Restore(const Text& id, const Former& former) {
  m_Untold.insert(id);
  // A mark from before the transaction stays, because that earlier change still waits to be saved.
  if (!former.wasChanged) m_Changed.erase(id);
  if (former.record.empty()) return void(all.erase(id));
  LocalGroup& group = all[id] = Unpack<LocalGroup>(former.record);
  group.chat = former.chat;
  // A connection may have closed since it was noted, and is then passed over.
  for (int connection : former.listeners)
    if (LocalSession* session = m_Sessions.Find(connection)) session->topics.insert(group.Topic());
}

// ---- Which there are

LocalGroup* LocalGroups::Find(const Text& id) {
  auto found = all.find(id);
  if (found == all.end()) return nullptr;
  // Whoever gets the pointer may change the group, so its state is remembered before it is handed
  // out.
  Remember(id);
  return &found->second;
}

// Each group goes through Find and so is remembered. The result is a list of its own, so a caller
// can leave or destroy groups while going through it, as DropAbsent does.
std::vector<LocalGroup*> LocalGroups::Of(const Text& userId) {
  std::vector<LocalGroup*> groups;
  for (auto& [id, group] : all)
    if (group.members.Contains(userId)) groups.push_back(Find(id));
  return groups;
}

bool LocalGroups::AreTogether(const Text& one, const Text& other) const {
  return std::ranges::any_of(all, [&](const auto& entry) {
    return entry.second.members.Contains(one) && entry.second.members.Contains(other);
  });
}

Text LocalGroups::FreeId(const Text& prefix) {
  return prefix + FreeCode(kCodeLength, [&](const Text& code) { return all.contains(prefix + code); });
}

bool LocalGroups::MayChange(const LocalGroup& group, const Text& userId) {
  // The key is separate from the group's topic, under which Say counts chat lines.
  return m_Sessions.MayForward(userId, "changes/" + group.id);
}

LocalGroup& LocalGroups::Create(const Text& id, LocalSession& leader, int mostMembers) {
  // Comes before `all[id]` makes the entry, so the group is remembered as not existing and a
  // failed transaction erases it. The id must be free, or the group that has it would be
  // overwritten.
  Remember(id);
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
  // Done for members too: this is how a game that has come back, or a second device, starts to
  // listen again. The next line then ends the call before anybody is told.
  session.topics.insert(group.Topic());
  if (!group.members.Add(session.userId, {})) return;
  // Noted only after the commit, so an arrival that is taken back leaves no trace, but with the
  // time of the joining itself. GoalOf later reads from this where a player is heading.
  if (LocalGroup::IsOfTeamOrRoom(group.id))
    m_Backend.AfterCommit(
        [this, userId = session.userId, arrival = Arrival{group.id, Time::time()}] { m_LastJoined[userId] = arrival; });
  Tell(group, UserJoinedGroupMessage{.userId = session.userId}, session.userId);
}

// The team or room he joined last, provided that this was no more than `within` seconds ago and he
// is still in it; otherwise null.
LocalGroup* LocalGroups::GoalOf(const Text& userId, double within) {
  auto last = m_LastJoined.find(userId);
  if (last == m_LastJoined.end() || Time::ElapsedSince(last->second.time) > within) return nullptr;
  LocalGroup* goal = Find(last->second.groupId);
  return goal && goal->members.Contains(userId) ? goal : nullptr;  // none where his coming was taken back
}

bool LocalGroups::AreFriends(const Text& one, const Text& other) const {
  return m_Backend.users.Look(one)->data->friends.Contains(other);
}

// True if a friend who is still listed in `from` has joined `goal` within the last 10 seconds.
bool LocalGroups::IsFriendComing(const Text& userId, const LocalGroup& from, const LocalGroup& goal) {
  return std::ranges::any_of(from.members, [&](const auto& member) {
    return AreFriends(userId, member.key) && GoalOf(member.key, kLongestMove) == &goal;
  });
}

// In this instant, that is: they still are where they were, too.
bool LocalGroups::HaveOthersJustCome(const LocalGroup& goal, const Text& userId) {
  // Two things must hold: a friend is in `goal`, and everybody there besides the player came
  // within 10 seconds and is still in another group as well. One settled member is enough to make
  // it false.
  auto isFriend = [&](const auto& member) { return AreFriends(userId, member.key); };
  auto hasJustCome = [&](const auto& member) {
    return member.key == userId || (GoalOf(member.key, kLongestMove) == &goal && Of(member.key).size() > 1);
  };
  return std::ranges::any_of(goal.members, isFriend) && std::ranges::all_of(goal.members, hasJustCome);
}

// Finds where to follow a group that is moving. If A and B are both in X and joined Y 4 seconds
// ago, a friend of A who asks for X gets Y. A single member who stays, or whose goal is of another
// kind, makes it null, and so does the lack of a friend among them.
LocalGroup* LocalGroups::WhereAllGo(const LocalGroup& from, const Text& userId) {
  LocalGroup* next = nullptr;
  for (const auto& [id, status] : from.members) {
    LocalGroup* goal = GoalOf(id, kLongestMove);
    if (!goal || goal == &from || !goal->IsOfKind(from)) return nullptr;
    if (!next && AreFriends(userId, id)) next = goal;
  }
  return next;
}

// Decides where a player really goes when he asks for `wanted`. Say A is in X and B in Y, each
// alone, and they are friends. A joins Y, and while he is still listed in X, B asks for X. A is
// seen coming to Y, so B is kept there and they don't change places. Only if his own group gives
// no reason to stay is a move of the wanted group followed. Join makes its checks on the result,
// not on `wanted`.
LocalGroup& LocalGroups::MeetingPlace(const Text& userId, LocalGroup& wanted) {
  LocalGroup* own = GoalOf(userId);
  if (own && IsFriendComing(userId, wanted, *own)) return *own;
  if (own && own->IsOfKind(wanted) && HaveOthersJustCome(*own, userId)) return *own;
  LocalGroup* next = IsBarred(wanted, userId) ? nullptr : WhereAllGo(wanted, userId);
  return next ? *next : wanted;
}

// `userId` is a copy because a caller may pass a reference into the group, which Dismiss would
// remove. When the last member leaves, the group is destroyed, and the caller must not use it any
// more.
void LocalGroups::Leave(LocalGroup& group, Text userId, const Text& kickedBy) {
  if (group.members.Count() == 1) return Destroy(group);
  if (kickedBy.IsAbsent()) {
    Tell(group, UserLeftGroupMessage{.userId = userId});
  } else {
    Tell(group, GroupMemberKickedOutMessage{.leaderId = kickedBy, .kickedUserId = userId});
    if (group.barredUntil.Count() == kMostBarred) group.barredUntil.RemoveAt(0);
    group.barredUntil.Set(userId, Time::UtcNow() + kBarTime);
  }
  // After the messages, because this takes his topic away, and before a leader is chosen, so that
  // he can't be chosen himself.
  Dismiss(group, userId);
  if (userId == group.leaderId) {
    // Prefers a member who is present and otherwise takes the first. There is one, since a group
    // with a single member has been destroyed above.
    auto present = std::ranges::find_if(group.members, [&](auto& member) { return m_Sessions.IsPresent(member.key); });
    SetLeader(group, (present == group.members.end() ? group.members.begin() : present)->key);
  }
  if (!group.room) return;
  RoomExtensions::GetMember(group.room->groups, userId)->Clear();
  TellOfRoom(group);
}

void LocalGroups::Destroy(LocalGroup& group) {
  // Marked as changed while it still exists. Once it is erased, the mark without a group makes
  // SaveChanged delete the row.
  Keep(group.id);
  while (!group.members.IsEmpty()) {
    // Copied, because Dismiss removes the entry that holds the key.
    Text userId = group.members.begin()->key;
    m_Sessions.Push(userId, UserLeftGroupMessage{{.groupId = group.id}, userId}, group.Topic());
    Dismiss(group, userId);
  }
  // The id is copied, as the original lies inside the element that is being erased.
  all.erase(Text(group.id));
}

void LocalGroups::Dismiss(LocalGroup& group, const Text& userId) {
  group.members.Remove(userId);
  m_Backend.AfterCommit([this, userId, groupId = group.id] {
    auto last = m_LastJoined.find(userId);
    // By the time of the commit he may have joined another group, and that newer arrival must
    // stay. If he went from X to Y, leaving X doesn't wipe out the note of Y.
    if (last != m_LastJoined.end() && last->second.groupId == groupId) m_LastJoined.erase(last);
  });
  m_Sessions.DropTopic(userId, group.Topic());
  OnLeft.Raise(group.id, userId);
}

void LocalGroups::SetLeader(LocalGroup& group, const Text& userId) {
  if (userId == group.leaderId) return;
  // Told before the change, while leaderId still holds the former leader.
  Tell(group, GroupLeaderChangedMessage{.leaderId = userId, .prevLeaderId = group.leaderId});
  group.leaderId = userId;
}

bool LocalGroups::IsBarred(const LocalGroup& group, const Text& userId) {
  int64_t left = group.barredUntil.Get(userId) - Time::UtcNow();
  // The upper bound guards against a clock that was set back: if an hour were lost, some 70
  // minutes could seem left, and such a bar no longer counts.
  return 0 < left && left <= kBarTime;
}

void LocalGroups::OnInvited(const Text& groupId, const Text& inviterId, const Text& userId) {
  LocalGroup* group = Find(groupId);
  // Only an invitation by the leader lifts a bar, and the group is marked for saving only if there
  // was one.
  if (group && group->leaderId == inviterId && group->barredUntil.Remove(userId)) Keep(groupId);
}

void LocalGroups::OnSwapAsked(const Text& askerId, const Text& userId) {
  // The order of the pair matters: A asking B isn't B asking A. Asking again renews the time, and
  // Update forgets the question after 60 seconds.
  m_SwapQuestions[{askerId, userId}] = Time::time();
}

bool LocalGroups::TakeSwapQuestion(const Text& askerId, const Text& userId) {
  // Erasing makes the question good for one answer only.
  return m_SwapQuestions.erase({askerId, userId}) > 0;
}

void LocalGroups::TellOfRoom(LocalGroup& group) {
  group.room->lastModified = {Time::UtcNow()};
  Keep(group.id);
  for (const auto& [userId, status] : group.members)
    for (int connection : m_Sessions.ListenersOf(userId, group.Topic()))
      m_Sessions.PushOn(connection, RoomUpdatedMessage{.room = RoomFor(*m_Sessions.Find(connection), group)});
}

Shared<RoomModel> LocalGroups::RoomFor(const LocalSession& session, const LocalGroup& group) {
  LocalTicket* held = group.room && group.room->assignedMatch ? m_Backend.tickets->FindOf(session.userId) : nullptr;
  if (!held || !LocalSessions::IsIdle(session, held->devices.Get(session.userId))) return group.room;
  // Both the room and its match are copied before the endpoint is cleared. They are shared, so
  // clearing it in place would take it from the group and everybody else in it.
  auto room = Shared<RoomModel>::Make(*group.room);
  room->assignedMatch = Shared<RoomAssignedMatch>::Make(*room->assignedMatch);
  room->assignedMatch->endpoint = {};
  return room;
}

// Whoever plays finds his match again while it runs, and in it his mates. Those who are back don't wait for him.
bool LocalGroups::IsAwaitedInMatch(const LocalGroup& group, const Text& userId) const {
  auto matchOf = [&](const Text& id) {
    const LocalTicket* held = m_Backend.tickets->FindOf(id);
    return held && held->ticket->assignedMatch ? held->ticket->assignedMatch->endpoint : Text();
  };
  const Text match = matchOf(userId);
  if (match.IsEmpty()) return false;
  auto isThere = [&](const auto& member) { return m_Sessions.IsPresent(member.key); };
  auto isWithHim = [&](const auto& member) { return isThere(member) && matchOf(member.key) == match; };
  // If A is away in a match, he is awaited while nobody of the group is present, or while B, who
  // is present, holds the same match. If B is back and nobody present is in that match, A is no
  // longer waited for.
  return std::ranges::none_of(group.members, isThere) || std::ranges::any_of(group.members, isWithHim);
}

void LocalGroups::DropAbsent() {
  std::erase_if(m_GoneSince, [&](const auto& gone) {
    if (Time::ElapsedSince(gone.second) < kLongestAbsence) return false;
    if (!m_Sessions.InHand(gone.first).IsAbsent()) return false;  // he has taken up another device since
    for (LocalGroup* group : Of(gone.first))
      if (!IsAwaitedInMatch(*group, gone.first)) Leave(*group, gone.first);
    // His entry stays while some group still waits for him, so he is looked at again on each
    // Update and dropped as soon as the match no longer holds him, without another 30 seconds.
    return Of(gone.first).empty();
  });
}

}  // namespace game::tessel
