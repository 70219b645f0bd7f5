/*
 * Keeps the player's current team or room, its chat and the statuses of its members, with one
 * template for both kinds. The backend's groups come in through OnGroupAdded and go through
 * OnGroupRemoved, and the prefix of the id decides which kind takes them. In between, the events
 * of the group feed Statuses, ChatMessages and the public events, and friends are told of the
 * change. A group lost with the connection is remembered in m_LostId until a group is joined or
 * the backend no longer lists the membership. Invites, join requests and their answers are direct
 * messages between players.
 */
#include "online/social/TesselGroup.h"

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserDirectMessages.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Payloads.h"
#include "backend/protocol/Statuses.h"
#include "foundation/core/Tools.h"
#include "online/Errands.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselPresence.h"
#include "online/TesselUserData.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "ui/windows/UIPopup.h"

namespace game {

using tessel::ErrorResponse;
using tessel::Group;
using tessel::MessageSerializer;

namespace {

constexpr int kLongestChat = 1'000;  // lines; then the oldest go

// Chosen at compile time by which field the message has, so the same template code serves both
// kinds. It returns a reference, through which SendJoinResponse writes the code.
template <class Response>
auto& CodeOf(Response& response) {
  if constexpr (requires { response.teamCode; })
    return response.teamCode;
  else
    return response.roomCode;
}

// The event is held by reference and must live as long as the listener. In the calls below it
// belongs to the owner itself.
template <class Message>
void PassOn(tessel::UserDirectMessages::Handler& inbox, Tracked* owner,
            Event<tessel::DirectMessageInfo, Message>& event) {
  inbox.AddListener<Message>(owner, [&event](const tessel::DirectMessageInfo& info, const Message& message) {
    event.RaiseGuarded(info, message);
  });
}

// The game has dropped it already, so the backend must hear of it, too, however busy it is.
void LeaveForGood(TesselManager& session, const Text& groupId) {
  // Asked anew at each try, because he may have joined again during the pause, and a late request
  // would take him out of the group he is in.
  auto isIn = [&](const auto& own) { return own.Current && own.Current->GroupId == groupId; };
  if (isIn(*session.Teams) || isIn(*session.Rooms)) return;  // he has come back to it
  // The tries go on until the backend accepts, answers with a code below BadRequest, or the player
  // is in the group again. The id is copied into both lambdas, since they run after the caller has
  // returned.
  auto onError = [&session, groupId](const ErrorResponse& error) {
    if (error.code < int(tessel::ErrorCode::BadRequest)) return;  // it is gone
    Log::Info(Format("Leaving {0} is tried again", groupId));
    Errands::WhenSignedIn({&session, [&session, groupId] { LeaveForGood(session, groupId); }}, Errands::kPause);
  };
  session.Client->Groups->Leave(groupId, {}, {&session, onError});
}

}  // namespace

// Forget and PublishMyStatus put this same record into Statuses, not a copy, so a change to it
// shows there at once.
template <class Kind>
TesselGroup<Kind>::TesselGroup() : MyStatus(Shared<Status>::Make()) {}

template <class Kind>
TesselGroup<Kind>::~TesselGroup() = default;

template <class Kind>
void TesselGroup<Kind>::OnInitialize() {
  Client().Groups->OnGroupAdded.Add(this, &TesselGroup::OnGroupAdded);
  Client().Groups->OnGroupRemoved.Add(this, &TesselGroup::OnGroupRemoved);
  Client().Auth->OnLoggedIn.Add(this, &TesselGroup::LookForLostGroup);
  // Keeps the name in the status in step with the user data. The publishing isn't forced, so an
  // unchanged status is not sent again.
  m_Manager->User->Data.OnValueUpdated.Add(this, [this](const Shared<UserDataModel>& user) {
    if (!user) return;
    MyStatus->SetPlayerName(user->displayName);
    PublishMyStatus();
  });
  // Invites and join responses pass through handlers that check them against what is known; the
  // other two kinds of message are raised as they come.
  tessel::UserDirectMessages::Handler& inbox = Client().DirectMessages->Inbox;
  inbox.AddListener<typename Kind::Invite>(this, &TesselGroup::OnInviteReceived);
  PassOn(inbox, this, OnInviteResponse);
  PassOn(inbox, this, OnJoinRequest);
  inbox.AddListener<typename Kind::JoinResponse>(this, &TesselGroup::OnJoinResponseReceived);
}

template <class Kind>
tessel::TesselClient& TesselGroup<Kind>::Client() const {
  return *m_Manager->Client;
}

template <class Kind>
void TesselGroup<Kind>::OnError(const ErrorResponse& error) {
  m_Manager->Error->Toast(error);
}

// For who leaves a group, or didn't ask for it: that it is gone is no news.
template <class Kind>
auto TesselGroup<Kind>::ToastUnlessGone() -> ErrorCallback {
  return {this, [this](const ErrorResponse& error) {
            if (error.code != int(tessel::GroupErrorCode::DoesNotExist)) OnError(error);
          }};
}

// ---- Coming and going

template <class Kind>
void TesselGroup<Kind>::SwitchTo(const Text& code, const GroupCallback& callback, const ErrorCallback& onError,
                                 std::function<void(const Text&, const ErrorCallback&)> request) {
  Log::Info(Format("Join {0} {1}", Kind::kName, code));
  // Takes a short code as well as a full id: with a prefix P, both X and PX become PX.
  Text groupId = code.StartsWith(Kind::kPrefix) ? code : Kind::kPrefix + code;
  // For the group he is in, the callback runs at once: no request is made and a running search
  // goes on.
  if (Current && Current->GroupId == groupId) return Tools::SafeInvoke(callback, Shared(Current));
  // An error shows the toast and reaches the caller's own handler, too.
  ErrorCallback both{this, [=, this](const ErrorResponse& error) {
                       OnError(error);
                       Tools::SafeInvoke(onError, error);
                     }};
  // Its match would tear him from those whom he is about to join.
  m_Manager->Search->CancelAlone({this, [=] { request(groupId, both); }});
}

// Without a group there is nothing to ask of the backend, and the callback runs at once.
template <class Kind>
void TesselGroup<Kind>::Leave(const Callback<>& callback) {
  Current ? RequestLeave(Current->GroupId, callback) : Tools::SafeInvoke(callback);
}

// One list of pairs for both directions: what OnGroupAdded connects, OnGroupRemoved disconnects.
// An event added here is handled in both.
template <class Kind>
template <class Work>
void TesselGroup<Kind>::ForEachEvent(Group& group, Work work) {
  work(group.OnMembersChanged, &TesselGroup::OnMembersChanged);
  work(group.OnLeaderChanged, &TesselGroup::OnLeaderChanged);
  work(group.OnStatusChanged, &TesselGroup::OnStatusChanged);
  work(group.OnMemberLeft, &TesselGroup::OnMemberLeft);
}

template <class Kind>
void TesselGroup<Kind>::OnGroupAdded(const Shared<Group>& group) {
  if (!group->GroupId.StartsWith(Kind::kPrefix)) return;
  // A group still held is closed as if it had been removed, with its events, before the new one
  // takes its place. The copy is needed because OnGroupRemoved clears Current.
  if (Shared<Group> former = Current) {
    TesselGroup::OnGroupRemoved(former);
    former->Destroy();
    LeaveForGood(*m_Manager, former->GroupId);
  }
  Current = group;
  ForEachEvent(*group, [this](auto& event, auto method) { event.Add(this, method); });
  // The message type is deduced from the handler's parameter. OnGroupRemoved doesn't take these
  // listeners off, so each compares the id: lines of a group that is no longer current are
  // dropped.
  auto hear = [&]<class Message>(void (TesselGroup::*method)(const Text&, const Message&)) {
    group->Messages.AddListener<Message>(this, [=, this, id = group->GroupId](const Text& sender, const Message& line) {
      if (Current && Current->GroupId == id) (this->*method)(sender, line);
    });
  };
  hear(&TesselGroup::OnChatText);
  hear(&TesselGroup::OnChatEmoji);
  hear(&TesselGroup::OnChatVideo);
  hear(&TesselGroup::OnChatTyping);

  OnJoined.RaiseGuarded(group);
  // Cleared after OnJoined, so that its listeners can still learn from IsComingBack whether this
  // is the lost group or another one.
  m_LostId = {};
  OnCurrentLeaderChanged.RaiseGuarded(group->Leader, nullptr);
  TellFriends();
  // Forced, because the new group hasn't had this status yet, even if nothing in it has changed
  // since it was last sent.
  PublishMyStatus(true);
  // Comes after the chat listeners are in place, so that they are there for the older lines.
  Client().Groups->FetchGroupMessages(group->GroupId, 0, -1, {}, m_Manager->Error->Unasked());
}

template <class Kind>
void TesselGroup<Kind>::OnGroupRemoved(const Shared<Group>& group) {
  // Passes over groups of the other kind, and one that was dropped already when another took its
  // place.
  if (Current != group) return;
  // He wants his place back, unless he was just leaving. Where he has been for a moment only, nobody is known yet.
  const bool isLeaving = Client().Groups->LeavingRequests.Contains(group->GroupId);
  // With 3 members, or with 0 because none is known yet, the id is kept; with 1 it isn't. While he
  // is logged in, a removal is final and no id is kept.
  if (!Client().Auth->IsLoggedIn() && !isLeaving && group->Members.Count() != 1) m_LostId = group->GroupId;
  // Cleared before any event goes out: UpdateMyGroupStatus reads Current, and friends would
  // otherwise be told of the group he has just left.
  Current = nullptr;
  ForEachEvent(*group, [this](auto& event, auto method) { event.Remove(this, method); });
  // Chat and statuses are emptied before OnLeft, so its listeners find just the player's own
  // status.
  Forget();
  OnLeft.RaiseGuarded(group);
  OnCurrentLeaderChanged.RaiseGuarded(nullptr, group->Leader);
  TellFriends();
}

// After an outage the library comes back to it, unless he was away for so long that his place is free again.
template <class Kind>
void TesselGroup<Kind>::LookForLostGroup() {
  if (m_LostId.IsEmpty()) return;
  auto onReply = [this](const tessel::FetchUserMembershipsResponse& reply) {
    // Checked again, since the group may have come back while the reply was on its way;
    // OnGroupAdded has then cleared the id. A membership that is still listed keeps it, and no
    // toast is shown.
    if (m_LostId.IsEmpty() || reply.groups.Contains(m_LostId)) return;
    m_LostId = {};
    if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitle(Kind::kLost).Open();
  };
  Client().Request(tessel::FetchUserMembershipsRequest(), {this, onReply},
                   Client().AgainIfInVain({this, &TesselGroup::LookForLostGroup}));
}

// True from the loss until the return, and during OnJoined of the lost group itself. While another
// group is being joined it is false, although the id is still set at that moment.
template <class Kind>
bool TesselGroup<Kind>::IsComingBack() const {
  return !m_LostId.IsEmpty() && (!Current || Current->GroupId == m_LostId);
}

// Statuses starts again with the player's own entry, so he is in it before any member's status
// arrives.
template <class Kind>
void TesselGroup<Kind>::Forget() {
  ChatMessages.Clear();
  Statuses = {{LocalPlayerInfo::PlayerID(), MyStatus}};
}

// Two steps, because UpdateMyGroupStatus changes the record without sending it.
template <class Kind>
void TesselGroup<Kind>::TellFriends() {
  m_Manager->Friends->UpdateMyGroupStatus();
  m_Manager->Friends->PublishMyStatus();
}

// ---- Members

template <class Kind>
bool TesselGroup<Kind>::IsLeader() const {
  return Current && Current->Leader == LocalPlayerInfo::PlayerID();
}

template <class Kind>
bool TesselGroup<Kind>::HasMember(const Text& userId) const {
  return Current && Current->Members.Contains(userId);
}

// The player's own status comes from MyStatus even while there is no group. For others null can
// mean an unknown member or a status that was withdrawn.
template <class Kind>
auto TesselGroup<Kind>::GetMemberStatus(const Text& memberId) const -> Shared<Status> {
  return memberId == LocalPlayerInfo::PlayerID() ? MyStatus : Statuses.Get(memberId);
}

// Force skips the check for changes only: without a group, without a log-in or while idle nothing
// is sent.
template <class Kind>
void TesselGroup<Kind>::PublishMyStatus(bool force) {
  if (!Current || !Client().Auth->IsLoggedIn() || !(force || MyStatus->IsUpdated)) return;
  if (m_Manager->Presence->IsIdle()) return;
  auto onError = [this](const ErrorResponse& error) {
    if (!tessel::IsRefusedForNow(error)) return m_Manager->Error->Unasked()(error);
    // The later try comes without force, so it needs this mark to get past the first check.
    MyStatus->IsUpdated = true;
    Errands::WhenSignedIn({this, [this] { PublishMyStatus(); }}, Errands::kPause);
  };
  Client().Groups->ChangeStatus(Current->GroupId, MessageSerializer::Serialize(*MyStatus), {}, {this, onError});
  Statuses.Set(LocalPlayerInfo::PlayerID(), MyStatus);
  MyStatus->OnPublished();
}

// Sends friends the new count alone; the group state and the maximum stay as TellFriends has set
// them.
template <class Kind>
void TesselGroup<Kind>::OnMembersChanged(const List<Text>& members) {
  m_Manager->Friends->MyStatus->SetGroupMemberCount(uint8_t(members.Count()));
  m_Manager->Friends->PublishMyStatus();
}

template <class Kind>
void TesselGroup<Kind>::OnLeaderChanged(const Text& leaderId, const Text& previousId) {
  OnCurrentLeaderChanged.RaiseGuarded(leaderId, previousId);
}

template <class Kind>
void TesselGroup<Kind>::OnStatusChanged(const tessel::MemberStatus& status) {
  Shared<Status> record;
  if (status.value.IsAbsent()) {
    // A withdrawn status becomes null and its entry stays until OnMemberLeft. A member who had no
    // entry doesn't get one.
    if (Statuses.Contains(status.member)) Statuses.Set(status.member, nullptr);
  } else if (status.member == LocalPlayerInfo::PlayerID()) {
    record = MyStatus;  // which may be newer than its echo
  } else {
    // Another player wrote it: a broken one must not hide those of the rest.
    auto read = [&] { record = Shared<Status>::Make(MessageSerializer::Deserialize<Status>(status.value)); };
    // If reading fails, the member's former status stays and no event is raised.
    if (!Guard("the status of " + status.member, read)) return;
    Statuses.Set(status.member, record);
  }
  OnMemberStatusChanged.RaiseGuarded(status.member, record);
}

template <class Kind>
void TesselGroup<Kind>::OnMemberLeft(const Text& memberId) {
  Statuses.Remove(memberId);
}

// ---- Chat

template <class Kind>
void TesselGroup<Kind>::OnChatText(const Text& senderId, const typename Kind::ChatText& message) {
  AddToChat({senderId, message.text});
}

template <class Kind>
void TesselGroup<Kind>::OnChatEmoji(const Text& senderId, const typename Kind::ChatEmoji& message) {
  AddToChat({senderId, message.emojiId, ChatMessageType::Emoji});
}

template <class Kind>
void TesselGroup<Kind>::OnChatVideo(const Text& senderId, const typename Kind::ChatVideo& message) {
  AddToChat({senderId, message.videoId, ChatMessageType::Video});
}

// Typing is passed on as an event and leaves no line in ChatMessages.
template <class Kind>
void TesselGroup<Kind>::OnChatTyping(const Text& senderId, const typename Kind::ChatTyping& message) {
  OnTypingEvent.RaiseGuarded(senderId, message.typingEvent);
}

template <class Kind>
void TesselGroup<Kind>::AddToChat(const ChatMessage& message) {
  // At 1,000 lines the one at index 0 goes first, so the count is 1,000 again after the new one.
  // Testing for equality is enough, as lines are added here one at a time.
  if (ChatMessages.Count() == kLongestChat) ChatMessages.RemoveAt(0);
  ChatMessages.Add(message);
  OnChatMessage.RaiseGuarded(message);
}

// ---- Asking and inviting

template <class Kind>
template <class Message>
void TesselGroup<Kind>::Tell(const Text& userId, const Message& message) {
  Client().DirectMessages->Send(userId, message, tessel::DirectMessageOptions::DoNotStore, {}, ErrorToast());
}

template <class Kind>
void TesselGroup<Kind>::Invite(const Text& userId, const typename Kind::Invite& invite) {
  Tell(userId, invite);
}

template <class Kind>
void TesselGroup<Kind>::OnInviteReceived(const Info& info, const typename Kind::Invite& invite) {
  // Just the latest invite is remembered: A, A raises one event, but A, B, A raises three.
  if (std::exchange(m_LastInvite, info) != info) OnInvite.RaiseGuarded(info, invite);
}

template <class Kind>
void TesselGroup<Kind>::Refuse(const Text& inviterId) {
  Tell(inviterId, typename Kind::InviteResponse{.accepted = false});
}

template <class Kind>
void TesselGroup<Kind>::SendJoinRequest(const Text& userId) {
  // Noted before the request is sent, so that OnJoinResponseReceived recognises even a quick
  // answer.
  m_Asked.Add(userId);
  Tell(userId, typename Kind::JoinRequest());
}

template <class Kind>
void TesselGroup<Kind>::SendJoinResponse(const Text& userId, bool accept) {
  typename Kind::JoinResponse response;
  // A refusal is a response whose code isn't filled in. An acceptance goes out the same way if the
  // player has no group by then, and the receiver joins nothing on an empty code.
  if (accept && Current) CodeOf(response) = Current->GroupId;
  Tell(userId, response);
}

// The first answer uses up the mark, whether yes or no, so a second one from the same player moves
// nobody. OnJoinResponse is raised in each case.
template <class Kind>
void TesselGroup<Kind>::OnJoinResponseReceived(const Info& info, const typename Kind::JoinResponse& response) {
  bool wasAsked = m_Asked.Remove(info.userId);  // or anybody could move the player
  if (wasAsked && !CodeOf(response).IsEmpty()) JoinByCode(CodeOf(response));
  OnJoinResponse.RaiseGuarded(info, response);
}

// The definitions are in this source and not in a header, so each kind must be instantiated here;
// a new one without its line would fail to link.
template class TesselGroup<TeamKind>;
template class TesselGroup<RoomKind>;

}  // namespace game
