/*
 * Keeps the friend list, the doings of friends and the status the player shows them in step with
 * the backend. Profiles and States share user ids as keys: a profile that is stored gets a state
 * and, while logged in, a feed subscription, and then fetched replies and feed messages change
 * that state and raise events. The player's own status is gathered in MyStatus and sent by
 * PublishMyStatus. A log-out keeps the lists and drops the subscription flags, from which the next
 * log-in sees whom to subscribe to again. Requests and answers travel as direct messages, and
 * m_Asked tells an awaited answer from one the backend must confirm.
 */
#include "online/social/TesselFriends.h"

#include <ranges>

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Group.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserFeeds.h"
#include "backend/client/modules/UserFriends.h"
#include "backend/client/modules/UserSessions.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "foundation/core/Tools.h"
#include "models/RoomExtensions.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/MatchSearch.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselPresence.h"
#include "online/TesselUserData.h"
#include "online/data/TesselTime.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

using tessel::DirectMessageOptions;
using tessel::ErrorResponse;
using tessel::FriendRemovedMessage;
using tessel::FriendRequestMessage;
using tessel::FriendResponseMessage;
using tessel::GroupState;
using tessel::PlayerStatusMessage;
using tessel::SessionState;

namespace {

// At 100 held requests a new one is not taken in, while the 1,001st response pushes out the entry
// at index 0.
constexpr int kMostRequests = 100, kMostResponses = 1'000;  // anybody can send them
// The cut in Learn comes before its checks, so null and repeated entries of a reply use up places,
// too.
constexpr int kMostFriends = 500;                           // that a backend may tell of

}  // namespace

// The pointer is const and this one record lives as long as the object: changes are written into
// it.
TesselFriends::TesselFriends() : MyStatus(Shared<PlayerStatusMessage>::Make()) {}
TesselFriends::~TesselFriends() = default;

void TesselFriends::OnInitialize() {
  tessel::UserFeeds::Handler& feeds = Client().Feed->Handlers;
  tessel::UserDirectMessages::Handler& inbox = Client().DirectMessages->Inbox;
  feeds.OnEmptyMessageReceived.Add(this, &TesselFriends::OnSessionMessageReceived);
  Client().Auth->OnLoggedIn.Add(this, &TesselFriends::OnLoggedIn);
  Client().Auth->OnLoggedOut.Add(this, &TesselFriends::OnLoggedOut);
  inbox.AddListener<FriendRequestMessage>(this, &TesselFriends::OnFriendRequestMessageReceived);
  inbox.AddListener<FriendResponseMessage>(this, &TesselFriends::OnFriendResponseMessageReceived);
  inbox.AddListener<FriendRemovedMessage>(this, &TesselFriends::OnFriendRemovedMessageReceived);
  feeds.AddListener<PlayerStatusMessage>(this, &TesselFriends::OnPlayerStatusMessageReceived);
  // This refreshes the record without sending it; the change goes out with the next
  // PublishMyStatus.
  m_Manager->Rooms->Room.AddListener(Callback<>(this, &TesselFriends::UpdateMyGroupStatus), true);
  Scenes::OnActiveChanged->Add(this, &TesselFriends::OnActiveSceneChanged);
}

// The scene event is reached statically and not through the manager, so the object takes itself
// off it here; a later change of scene then publishes nothing.
void TesselFriends::Destroy() {
  OnAdded.Clear();
  OnUpdated.Clear();
  OnRemoved.Clear();
  Scenes::OnActiveChanged->Remove(this, &TesselFriends::OnActiveSceneChanged);
}

tessel::TesselClient& TesselFriends::Client() const { return *m_Manager->Client; }

Callback<ErrorResponse> TesselFriends::ErrorPopup() {
  return {this, [this](const ErrorResponse& error) { m_Manager->Error->ErrorPopup(error); }};
}

// Subscribes for those whose flag is down: everybody after a log-out, and whoever was added while
// there was no log-in. Sub leaves the latter to this method.
void TesselFriends::OnLoggedIn() {
  List<Text> unheard;
  for (const auto& [id, state] : States)
    if (!state->subscribed) unheard.Add(id);
  PublishMyStatus();
  SubscribeTo(unheard);
  FetchInbox();
}

// A method of its own, so that it can be handed on as the callback for another try. Messages that
// come twice meet the key checks on Requests and Responses.
void TesselFriends::FetchInbox() {
  Client().DirectMessages->FetchInbox({}, 0, -1, {}, Client().AgainIfInVain({this, &TesselFriends::FetchInbox}));
}

void TesselFriends::OnLoggedOut() {
  MyStatus->IsUpdated = true;  // what was told on a dying line may not have come
  // Only the flags fall. Sessions and statuses keep their last values until FetchStates or a feed
  // message brings others.
  for (const auto& [id, state] : States) state->subscribed = false;
}

// ---- The list

Text TesselFriends::GetDisplayName(const Text& userId) const {
  Shared<PlayerProfileModel> profile = Profiles.Get(userId);
  return profile ? profile->displayName : Text();
}

// Goes through Learn and not Update, so this reply can add and refresh friends but removes nobody.
void TesselFriends::FetchProfiles() {
  auto onReply = [this](const tessel::GetFriendsResponse& reply) { Learn(reply.friends); };
  Client().Request(tessel::GetFriendsRequest(), {this, onReply}, m_Manager->Error->Unasked());
}

// Sorts a reply into stored and new friends and returns the ids it has seen. With A stored, a
// reply of A, B, null, B updates A, adds B once and returns A and B. UpdateLocal looks its ids up
// in Profiles, so it may be given stored ones only.
Set<Text> TesselFriends::Learn(const ProfileList& friends) {
  ProfileList known, fresh;
  Set<Text> delivered;
  for (const Shared<PlayerProfileModel>& profile : friends | std::views::take(kMostFriends))
    if (profile && delivered.Add(profile->id)) (Profiles.Contains(profile->id) ? known : fresh).Add(profile);
  UpdateLocal(known);
  AddLocal(fresh);
  return delivered;
}

// Takes the list as complete. With A and B stored, a list of B and C updates B, adds C and removes
// A; an empty list removes everybody.
void TesselFriends::Update(const ProfileList& friends) {
  Set<Text> delivered = Learn(friends);
  // The ids are gathered first, because RemoveLocal takes entries out of the map that is walked
  // here.
  List<Text> gone;
  for (const auto& [id, profile] : Profiles)
    if (!delivered.Contains(id)) gone.Add(id);
  RemoveLocal(gone);
}

// A profile whose id is stored already is skipped and the stored record stays. If that leaves
// none, OnAdded is still raised, with an empty list.
void TesselFriends::AddLocal(const ProfileList& profiles) {
  if (profiles.IsEmpty()) return;
  auto added = ProfileList::Empty();
  List<Text> ids;
  for (const Shared<PlayerProfileModel>& profile : profiles) {
    if (!Profiles.Add(profile->id, profile)) continue;
    // UpdateLocal writes through the stored stats without a check, so a stored profile must have
    // some.
    if (!profile->stats) profile->stats = Fresh;
    added.Add(profile);
    ids.Add(profile->id);
  }
  // The states are made before the event, so that a listener to OnAdded finds one for each new
  // friend.
  Sub(ids);
  OnAdded.RaiseGuarded(added);
}

// The records stay the same ones: lists on the screen hold them.
void TesselFriends::UpdateLocal(const ProfileList& profiles) {
  if (profiles.IsEmpty()) return;
  ProfileList updated;
  for (const Shared<PlayerProfileModel>& profile : profiles) {
    // Add gives back the pointer it has put in, so the fields below are written into the very
    // record that Profiles holds.
    PlayerProfileModel& stored = *updated.Add(Profiles[profile->id]);
    stored.displayName = profile->displayName;
    stored.avatarUrl = profile->avatarUrl;
    // A reply without stats leaves the trophies known so far.
    if (profile->stats) stored.stats->totalTrophies = profile->stats->totalTrophies;
  }
  OnUpdated.RaiseGuarded(updated);
}

// Ids that are not stored are skipped. The profile is put on the list for the event before the map
// lets go of it, so listeners to OnRemoved still get the whole record.
void TesselFriends::RemoveLocal(const List<Text>& userIds) {
  if (userIds.IsEmpty()) return;
  auto removed = ProfileList::Empty();
  List<Text> ids;
  for (const Text& id : userIds) {
    if (!Profiles.Contains(id)) continue;
    removed.Add(Profiles[id]);
    ids.Add(id);
    Profiles.Remove(id);
  }
  Unsub(ids);
  OnRemoved.RaiseGuarded(removed);
}

// A friend enters the list at once only if no confirmation is needed and the reply brings his
// profile. The list is changed before the callback runs, so the caller finds him there.
void TesselFriends::AddFriend(const Text& friendId, const Callback<tessel::AddFriendResponse>& resultCallback,
                              const Callback<ErrorResponse>& errorCallback) {
  if (Profiles.Contains(friendId)) Log::Error("Friend already added " + friendId);
  auto onReply = [=, this](const tessel::AddFriendResponse& reply) {
    if (!reply.requiresConfirmation && reply.friendsProfile) AddLocal({reply.friendsProfile});
    resultCallback(reply);
  };
  Client().Friends->AddFriend.Execute({.friendId = friendId}, {this, onReply}, errorCallback);
}

// The list changes only after the backend has agreed. The mark in m_Asked goes as well, so an
// acceptance that comes later has to be confirmed by the backend.
void TesselFriends::RemoveFriend(const Text& friendId, const Callback<>& resultCallback) {
  if (!Profiles.Contains(friendId)) Log::Error("Friend already removed " + friendId);
  auto onReply = [=, this](const tessel::OkResponse&) {
    m_Asked.Remove(friendId);
    RemoveLocal({friendId});
    Tools::SafeInvoke(resultCallback);
  };
  Client().Friends->RemoveFriend.Execute({.friendId = friendId}, {this, onReply});
}

// ---- What friends are doing

void TesselFriends::Sub(const List<Text>& userIds) {
  // States refuses an id it has, so a second call for the same friend subscribes to nothing.
  // Welcome counts on this: it calls Sub, and AddLocal calls it again.
  List<Text> fresh;
  for (const Text& id : userIds)
    if (States.Add(id, Shared<FriendState>::Make(id))) fresh.Add(id);
  if (Client().Auth->IsLoggedIn()) SubscribeTo(fresh);  // else the log-in does
}

// The state goes at once, logged in or not; the backend is asked only for ids that had one.
void TesselFriends::Unsub(const List<Text>& userIds) {
  List<Text> followed;
  for (const Text& id : userIds)
    if (States.Remove(id)) followed.Add(id);
  if (followed.IsEmpty() || !Client().Auth->IsLoggedIn()) return;
  // When the reply comes, the state is usually gone. If the friend was added again meanwhile, his
  // flag falls and the next log-in subscribes for him.
  Client().Feed->UnsubscribeFromUserFeeds(followed,
                                          {this, [=, this](const auto&) { MarkSubscribed(followed, false); }});
}

// States are fetched after the subscription is confirmed: one fetched earlier could miss a change
// in between, with no message to put it right. If the subscription fails, the flag stays down for
// the next log-in.
void TesselFriends::SubscribeTo(const List<Text>& userIds) {
  if (userIds.IsEmpty()) return;
  auto onSubscribed = [=, this](const tessel::OkResponse&) {
    MarkSubscribed(userIds, true);
    FetchStates(userIds);
  };
  Client().Feed->SubscribeToUserFeeds(userIds, {this, onSubscribed});
}

// The reply may come after a friend was removed, so an id without a state is passed over.
void TesselFriends::MarkSubscribed(const List<Text>& userIds, bool isSubscribed) {
  for (const Text& id : userIds)
    if (Shared<FriendState> state = States.Get(id)) state->subscribed = isSubscribed;
}

// Each reply holds parallel lists: the session at index 1 belongs to the user id at index 1. The
// requests don't wait for each other, so their events may come in any order.
void TesselFriends::FetchStates(const List<Text>& userIds) {
  auto onSessions = [this](const tessel::GetUserSessionsResponse& reply) {
    for (int i = 0; i < reply.userIds.Count(); ++i) UpdateLocalSession(reply.userIds[i], reply.userSessions[i]);
  };
  auto onLastSessions = [this](const tessel::GetLastUserSessionsResponse& reply) {
    for (int i = 0; i < reply.userIds.Count(); ++i)
      UpdateLocalLastSession(reply.userIds[i], reply.lastActiveTimestamps[i]);
  };
  Client().Sessions->GetUserSessions(userIds, {this, onSessions});
  Client().Sessions->GetLastUserSessions(userIds, {this, onLastSessions});
  Client().Feed->FetchUserFeeds(userIds);
}

// The exchange stores the new value and gives back the old one, so the event is raised on a real
// change only: LoggedOut after LoggedOut is silent. A user without a state is ignored.
void TesselFriends::UpdateLocalSession(const Text& userId, SessionState session) {
  Shared<FriendState> state = States.Get(userId);
  if (state && std::exchange(state->session, session) != session) OnFriendSessionStateChanged.RaiseGuarded(state);
}

// A new state starts at 0, so the first time other than 0 counts as a change.
void TesselFriends::UpdateLocalLastSession(const Text& userId, int64_t utc) {
  Shared<FriendState> state = States.Get(userId);
  if (state && std::exchange(state->lastSessionUtc, utc) != utc) OnFriendLastSessionUtcChanged.RaiseGuarded(state);
}

// A log-out is dated with the server time at which its message is handled, which saves another
// fetch. Listeners hear of the session first and of the time after it.
void TesselFriends::OnSessionMessageReceived(const tessel::FeedPublication& publication) {
  UpdateLocalSession(publication.targetId, publication.targetSession);
  if (publication.targetSession == SessionState::LoggedOut)
    UpdateLocalLastSession(publication.targetId, TesselTime::ServerUtc());
}

void TesselFriends::OnPlayerStatusMessageReceived(const tessel::FeedPublication& publication,
                                                  const PlayerStatusMessage& msg) {
  Shared<FriendState> state = States.Get(publication.targetId);
  if (!state) return Log::Error("Friend State is not found " + publication.targetId);
  // A new record for each message, so one that a listener has kept stays as it was. The event is
  // raised even if nothing in it differs.
  state->playerStatus = Shared<PlayerStatusMessage>::Make(msg);
  OnFriendStatusChanged.RaiseGuarded(state);
}

// ---- What the player is doing

void TesselFriends::PublishMyStatus() {
  // If the log-in is missing or the player is idle, IsUpdated stays set and a later call sends the
  // status.
  if (!MyStatus->IsUpdated || !Client().Auth->IsLoggedIn() || m_Manager->Presence->IsIdle()) return;
  auto onError = [this](const ErrorResponse& error) {
    if (!tessel::IsRefusedForNow(error)) return m_Manager->Error->Unasked()(error);
    // Without this mark the later try would return at its first check. That try sends MyStatus as
    // it is by then, not as it was when refused.
    MyStatus->IsUpdated = true;
    Errands::WhenSignedIn({this, &TesselFriends::PublishMyStatus}, Errands::kPause);
  };
  Client().Feed->PushToUserFeed({}, *MyStatus, {}, {this, onError});
  // Called without waiting for the reply, which is why the error handler has to set IsUpdated
  // again.
  MyStatus->OnPublished();
}

// A ticket outranks the scene: Brawling once it has a match, Matchmaking before. Without one,
// InMenu needs a scene with "menu" in its name, no bots being called and no loading; a menu scene
// that is still loading counts as Brawling.
tessel::GameState TesselFriends::PresentGameState() const {
  using enum tessel::GameState;
  if (const Shared<tessel::Ticket>& ticket = Client().Matchmaker->Ticket())
    return ticket->assignedMatch ? Brawling : Matchmaking;
  bool isInMenu = Tools::ContainsIgnoreCase(Scenes::ActiveName(), "menu");
  const bool areBotsCalled = m_Manager->Search->State() == SearchState::CallingBots;
  return isInMenu && !areBotsCalled && !UISceneLoader::IsLoading() ? InMenu : Brawling;
}

void TesselFriends::UpdateStatusGameState() {
  MyStatus->SetGameState(PresentGameState());
  PublishMyStatus();
}

// A room outranks a team: who is in both is shown as in the room.
void TesselFriends::UpdateMyGroupStatus() {
  const TesselRooms& rooms = *m_Manager->Rooms;
  if (rooms.Current) {
    MyStatus->SetGroupState(GroupState::InRoom).SetGroupMemberCount(uint8_t(rooms.Current->Members.Count()));
    // The room model may be absent, and then the former maximum stays. The listener on Rooms->Room
    // calls this method again when the model changes.
    if (const Shared<RoomModel>& room = rooms.Room.Value)
      MyStatus->SetMaxGroupMemberCount(uint8_t(RoomExtensions::GetMaxMembers(room->groups)));
  } else if (const Shared<tessel::Group>& team = m_Manager->Teams->Current) {
    MyStatus->SetGroupState(GroupState::InTeam)
        .SetGroupMemberCount(uint8_t(team->Members.Count()))
        .SetMaxGroupMemberCount(TesselTeams::kMostMembers);
  } else {
    // The counts keep their last values, so they mean something only together with a state other
    // than Idle.
    MyStatus->SetGroupState(GroupState::Idle);
  }
}

// ---- Asking and answering

void TesselFriends::SendFriendRequestMessage(const Text& targetUser, const FriendRequestMessage& msg,
                                             const Callback<>& callback) {
  // Noted before the message is sent, so that a quick answer already finds the mark.
  m_Asked.Add(targetUser);
  Client().DirectMessages->Send(targetUser, msg, DirectMessageOptions::None, callback, ErrorPopup());
}

void TesselFriends::OnFriendRequestMessageReceived(const Info& info, const FriendRequestMessage& msg) {
  if (Requests.Contains(info)) return;  // each log-in brings it again
  // A different message from a sender who has one waiting: the first is kept, and this one leaves
  // the inbox so that it doesn't come back.
  if (Tools::Exists(Requests, [&](const auto& held) { return held.key.userId == info.userId; }))
    return Client().DirectMessages->RemoveInboxMessage(info.userId, info.msgId);
  if (Requests.Count() >= kMostRequests) return;  // it waits in the inbox for another log-in
  Requests.Add(info, Shared<FriendRequestMessage>::Make(msg));
  OnFriendRequestMessage.RaiseGuarded(info, msg);
}

// The request is forgotten only when the answer has been sent. After an error it stays in Requests
// and can be answered again.
void TesselFriends::SendFriendResponseMessage(const Text& targetUser, const FriendResponseMessage& msg,
                                              const Callback<>& callback) {
  auto onSent = [=, this] {
    ForgetRequestsOf(targetUser);
    Tools::SafeInvoke(callback);
  };
  Client().DirectMessages->Send(targetUser, msg, DirectMessageOptions::DoNotStore, {this, onSent}, ErrorPopup());
  // The state exists from here on, ahead of the profile. When AddLocal stores that later, its own
  // Sub finds the state and adds nothing.
  if (msg.accepted) Sub({targetUser});
}

void TesselFriends::ForgetRequestsOf(const Text& userId) {
  // Walked from the end, so that a removal doesn't shift entries still to be looked at. The info
  // refers into the entry, so it is used before the entry goes.
  for (int i = Requests.Count() - 1; i >= 0; --i) {
    const Info& info = Requests.begin()[i].key;
    if (info.userId != userId) continue;
    Client().DirectMessages->RemoveInboxMessage(userId, info.msgId);
    Requests.RemoveAt(i);
  }
}

void TesselFriends::OnFriendResponseMessageReceived(const Info& info, const FriendResponseMessage& msg) {
  if (!Responses.Add(info, Shared<FriendResponseMessage>::Make(msg))) return;
  if (Responses.Count() > kMostResponses) Responses.RemoveAt(0);
  // Taken off before the answer is read, so a refusal uses up the mark, too. An acceptance that
  // follows it goes the way of WelcomeIfConfirmed.
  bool wasAsked = m_Asked.Remove(info.userId);
  if (!msg.accepted) return;
  if (!wasAsked) return WelcomeIfConfirmed(info.userId);
  // An awaited answer is enough by itself: the profile is built from the message, without asking
  // the backend.
  auto profile = Shared<PlayerProfileModel>::Make(
      PlayerProfileModel{.id = info.userId, .displayName = msg.displayName, .avatarUrl = msg.avatarUrl});
  profile->stats->totalTrophies = msg.totalTrophies;
  Welcome(profile);
}

// The new friend may have been asked in an earlier run, or be a stranger: the backend knows.
void TesselFriends::WelcomeIfConfirmed(const Text& userId) {
  // Fetches the friend profiles and welcomes the sender if he is among them. If he isn't, nothing
  // changes and no event is raised.
  tessel::CombinedDataParams wanted;
  wanted.friendProfiles = true;
  auto onReply = [=, this](const tessel::GetCombinedDataResponse& reply) {
    for (const Shared<PlayerProfileModel>& profile : reply.result->friendProfiles)
      if (profile && profile->id == userId) return Welcome(profile);
  };
  m_Manager->User->FetchCombinedData(wanted, {this, onReply});
}

// The global event comes last, when both state and profile are in place. For a friend already
// stored OnAdded gets an empty list, but OnFriendAdded is raised all the same.
void TesselFriends::Welcome(const Shared<PlayerProfileModel>& profile) {
  Sub({profile->id});
  AddLocal({profile});
  GameEvents::OnFriendAdded->RaiseGuarded(profile->id);
}

void TesselFriends::SendFriendRemovedMessage(const Text& targetUser, const FriendRemovedMessage& msg) {
  Client().DirectMessages->Send(targetUser, msg, DirectMessageOptions::DoNotStore);
}

void TesselFriends::OnFriendRemovedMessageReceived(const Info& info, const FriendRemovedMessage&) {
  // RemoveLocal passes over who has no profile, yet an accepted request may have left him a state.
  // This call takes that state away, and the one inside RemoveLocal then finds nothing.
  Unsub({info.userId});
  RemoveLocal({info.userId});
}

}  // namespace game
