/*
 * Keeps the player's groups on the device in step with the backend. Logging in fetches the
 * memberships, then the info of each group, and TryAdd puts it into Groups and may fetch members
 * and statuses; logging out empties Groups. Requests change the local groups once the backend has
 * answered, and pushed messages change the same ones, so either may come first. JoiningRequests
 * and LeavingRequests note what is still unanswered, so that early messages are not logged as
 * something wrong. The code here adds and removes through TryAdd and TryRemove, which also raise
 * the events.
 */
#include "backend/client/modules/UserGroups.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"

namespace game::tessel {
namespace {

constexpr std::string_view kNotFound = "Group is not found locally";
constexpr std::string_view kDoesNotExist = "The group des not exist locally";

}  // namespace

UserGroups::UserGroups(TesselClient& manager) : Module(manager) {
  manager.Auth->OnLoggedIn.Add(this, &UserGroups::OnLoggedIn);
  manager.Auth->OnLoggedOut.Add(this, &UserGroups::OnLoggedOut);
  MessageHandler<int>& messages = manager.Client->Messages;
  messages.AddListener<UserJoinedGroupMessage>(this, &UserGroups::OnUserJoined);
  messages.AddListener<UserLeftGroupMessage>(this, &UserGroups::OnUserLeft);
  messages.AddListener<GroupMemberKickedOutMessage>(this, &UserGroups::OnMemberKickedOut);
  messages.AddListener<GroupLeaderChangedMessage>(this, &UserGroups::OnLeaderChanged);
  messages.AddListener<GroupMemberStatusChangedMessage>(this, &UserGroups::OnMemberStatusChanged);
  messages.AddListener<GroupMessage>(this, &UserGroups::OnGroupMessage);
}

// For callers to whom a missing group is worth an error in the log; others ask Groups directly.
// The result can still be empty and has to be tested.
Shared<Group> UserGroups::Find(const Text& groupId, std::string_view complaint) const {
  Shared<Group> group = Groups.Get(groupId);
  if (!group) Logger::Error(complaint);
  return group;
}

// The callback first runs before the caller's own, so the local state is already put right when
// the caller hears of the error. Without an errorCallback the error is logged.
UserGroups::ErrorCallback UserGroups::OnError(ErrorCallback errorCallback, Callback<GroupErrorCode> first) {
  return {this, [=](const ErrorResponse& error) {
            first(GroupErrorCode(error.code));
            errorCallback ? errorCallback(error) : Logger::ErrorFormat("{0} {1}", GroupErrorCode(error.code), error);
          }};
}

// Just the code isGone drops the local group: by it the backend tells that the group, or the
// player's place in it, is no more. Other failures leave the group as it was.
UserGroups::ErrorCallback UserGroups::OnError(ErrorCallback errorCallback, Text groupId, GroupErrorCode isGone) {
  return OnError(errorCallback, [=, this](GroupErrorCode code) {
    if (code == isGone) TryRemove(groupId);
  });
}

// ---- Which groups there are

bool UserGroups::TryAdd(const Shared<Group>& group) {
  if (group->GroupId.IsEmpty()) {
    Logger::Error("Group should have a proper ID");
    return false;
  }
  // A group already held stays as it is, with no event and no second fetch. A new one is stored
  // before the event, so listeners of OnGroupAdded find it in Groups.
  if (!Groups.Add(group->GroupId, group)) return false;
  OnGroupAdded.Raise(group);
  if (AutoFetchMembers) LearnMembers(group->GroupId);
  if (AutoFetchMembersStatuses) LearnStatuses(group->GroupId);
  return true;
}

// The retry comes back through this method, so the check ends it once the group is gone, as after
// logging out. Otherwise a failing fetch would be repeated for a group nobody holds.
void UserGroups::LearnMembers(const Text& groupId) {
  if (Groups.Contains(groupId))
    FetchMembers(groupId, {}, Manager.AgainIfInVain({this, [=, this] { LearnMembers(groupId); }}));
}

void UserGroups::LearnStatuses(const Text& groupId) {
  if (Groups.Contains(groupId))
    FetchMemberStatuses(groupId, {}, {}, Manager.AgainIfInVain({this, [=, this] { LearnStatuses(groupId); }}));
}

bool UserGroups::TryAdd(const GroupInfoResponse& info) {
  return TryAdd(Shared<Group>::Make(info.groupId, info.leaderId, info.settings));
}

Shared<Group> UserGroups::Add(const GroupInfoResponse& info) {
  if (!TryAdd(info)) Logger::Error("Group already exists locally");
  return Groups.Get(info.groupId);
}

Shared<Group> UserGroups::AddJoined(const Text& wantedId, const GroupInfoResponse& info) {
  JoiningRequests.Remove(wantedId);
  // An answer with another id can name a group already held, which is returned without complaint:
  // asked for A, answered B, B held, gives B. Answered A with A held, Add logs an error and still
  // returns A.
  Shared<Group> own = info.groupId == wantedId ? nullptr : Groups.Get(info.groupId);
  return own ? own : Add(info);
}

bool UserGroups::TryRemove(const Text& groupId) {
  Shared<Group> group = Groups.Get(groupId);
  // Not an error: the answer to a request and the message about the same event may both end here,
  // and the second finds nothing.
  if (!group) return false;
  // Out of Groups first, so that listeners do not find it any more; destroyed last, so that they
  // still get it whole.
  Groups.Remove(group->GroupId);
  OnGroupRemoved.Raise(group);
  group->Destroy();
  return true;
}

// Retries start over here, both for the list and for the info of a single group. Groups held by
// then are updated, not added twice.
void UserGroups::OnLoggedIn() {
  if (AutoFetchJoinedGroups) FetchUserMemberships({}, Manager.AgainIfInVain({this, &UserGroups::OnLoggedIn}));
}

void UserGroups::OnLoggedOut() {
  // TryRemove changes Groups, which must not happen while walking through it, so the ids are
  // copied first.
  std::vector<Text> ids;
  for (const auto& [id, group] : Groups) ids.push_back(id);
  for (const Text& id : ids) TryRemove(id);
}

// ---- Requests

void UserGroups::Create(Text name, CreateGroupOptions options, Shared<GroupSettings> settings, GroupCallback callback,
                        ErrorCallback errorCallback) {
  Manager.Request(CreateGroupRequest{.options = options, .name = std::move(name), .settings = std::move(settings)},
                  {this, [=, this](const GroupInfoResponse& response) { callback(Add(response)); }},
                  OnError(errorCallback));
}

void UserGroups::Join(Text groupId, GroupCallback callback, ErrorCallback errorCallback) {
  // Noted before sending, because the message that the player joined may overtake the answer. Both
  // outcomes take the note away again.
  JoiningRequests.Add(groupId);
  Manager.Request(JoinGroupRequest{.groupId = groupId},
                  {this, [=, this](const GroupInfoResponse& response) { callback(AddJoined(groupId, response)); }},
                  OnError(errorCallback, [=, this](GroupErrorCode) { JoiningRequests.Remove(groupId); }));
}

void UserGroups::Leave(Text groupId, Callback<> callback, ErrorCallback errorCallback) {
  LeavingRequests.Add(groupId);
  Manager.Request(LeaveGroupRequest{.groupId = groupId},
                  {this,
                   [=, this](const OkResponse&) {
                     LeavingRequests.Remove(groupId);
                     TryRemove(groupId);
                     callback();
                   }},
                  OnError(errorCallback, [=, this](GroupErrorCode code) {
                    // Any error ends the leaving, which is why the shorter OnError does not do
                    // here. If the group does not exist, there is nothing left to leave and the
                    // local one goes too.
                    LeavingRequests.Remove(groupId);
                    if (code == GroupErrorCode::DoesNotExist) TryRemove(groupId);
                  }));
}

void UserGroups::Destroy(Text groupId, Callback<> callback, ErrorCallback errorCallback) {
  Manager.Request(DestroyGroupRequest{.groupId = groupId},
                  {this,
                   [=, this](const OkResponse&) {
                     TryRemove(groupId);
                     callback();
                   }},
                  OnError(errorCallback, groupId, GroupErrorCode::DoesNotExist));
}

void UserGroups::ChangeLeader(Text groupId, Text memberId, Callback<> callback, ErrorCallback errorCallback) {
  Manager.Request(ChangeGroupLeaderRequest{.groupId = groupId, .memberId = memberId},
                  {this,
                   [=, this](const OkResponse&) {
                     if (Shared<Group> group = Find(groupId, kNotFound)) group->ChangeLeader(memberId);
                     callback();
                   }},
                  OnError(errorCallback, groupId, GroupErrorCode::DoesNotExist));
}

void UserGroups::KickMember(Text groupId, Text memberId, Callback<> callback, ErrorCallback errorCallback) {
  Manager.Request(KickGroupMemberRequest{.groupId = groupId, .memberId = memberId},
                  {this,
                   [=, this](const OkResponse&) {
                     if (Shared<Group> group = Find(groupId, kNotFound))
                       group->MemberKicked(memberId, Manager.Auth->UserId());
                     callback();
                   }},
                  OnError(errorCallback));
}

void UserGroups::ChangeStatus(Text groupId, Bytes status, Callback<> callback, ErrorCallback errorCallback) {
  // Success changes nothing locally: a status is set when it is fetched or told by a message. The
  // request names no member, so MemberDoesNotExist is about the player, who is then no longer in
  // the group.
  Manager.Request(
      ChangeMemberStatuseRequest{.groupId = groupId, .status = std::move(status)},
      [callback](const OkResponse&) { callback(); },
      OnError(errorCallback, groupId, GroupErrorCode::MemberDoesNotExist));
}

void UserGroups::FetchInfo(Text groupId, Callback<GroupInfoResponse> callback, ErrorCallback errorCallback) {
  Manager.Request(FetchGroupInfoRequest{.groupId = groupId},
                  {this,
                   [=, this](const GroupInfoResponse& response) {
                     // Info may be asked for groups the player is not in, so a missing one is no
                     // error and is not added here.
                     if (Shared<Group> group = Groups.Get(response.groupId)) group->UpdateInfo(response);
                     callback(response);
                   }},
                  OnError(errorCallback, groupId, GroupErrorCode::DoesNotExist));
}

void UserGroups::FetchMembers(Text groupId, Callback<List<Text>> callback, ErrorCallback errorCallback) {
  Manager.Request(FetchGroupMembersRequest{.groupId = groupId},
                  {this,
                   [=, this](const FetchGroupMembersResponse& response) {
                     if (Shared<Group> group = Groups.Get(response.groupId)) group->SetMembers(response.members);
                     callback(response.members);
                   }},
                  OnError(errorCallback, groupId, GroupErrorCode::DoesNotExist));
}

void UserGroups::FetchMemberStatuses(Text groupId, List<Text> members, Callback<List<Shared<MemberStatus>>> callback,
                                     ErrorCallback errorCallback) {
  Manager.Request(FetchGroupMemberStatusesRequest{.groupId = groupId, .members = std::move(members)},
                  {this,
                   [=, this](const FetchGroupMemberStatusesResponse& response) {
                     for (const Shared<MemberStatus>& status : response.statuses)
                       if (Shared<Group> group = Groups.Get(groupId)) group->ChangeStatus(*status);
                     callback(response.statuses);
                   }},
                  OnError(errorCallback));
}

void UserGroups::FetchUserMemberships(Text userId, Callback<List<Text>> callback, ErrorCallback errorCallback) {
  Manager.Request(FetchUserMembershipsRequest{.userId = userId},
                  {this,
                   [=, this](const FetchUserMembershipsResponse& response) {
                     // Just the player's own memberships fill Groups; those of others go to the
                     // callback alone. The id is compared on arrival, so an answer that comes
                     // after a change of user adds nothing.
                     if (userId == Manager.Auth->UserId())
                       for (const Text& id : response.groups)
                         FetchInfo(id, {this, [this](const GroupInfoResponse& info) { TryAdd(info); }},
                                   Manager.AgainIfInVain({this, &UserGroups::OnLoggedIn}));
                     // The ids are passed on without waiting for the infos, so Groups may not hold
                     // them yet.
                     callback(response.groups);
                   }},
                  OnError(errorCallback));
}

void UserGroups::FetchUserMemberships(Callback<List<Text>> callback, ErrorCallback errorCallback) {
  FetchUserMemberships(Manager.Auth->UserId(), std::move(callback), std::move(errorCallback));
}

void UserGroups::FetchGroupMessages(Text groupId, int startIndex, int stopIndex, Ref<MessageHandler<Text>> handlers,
                                    ErrorCallback errorCallback) {
  if (groupId.IsEmpty()) return Logger::Error("Invalid Group ID");
  // The group must be held even if the caller brings handlers. Neither early return calls
  // errorCallback.
  if (!Find(groupId, kDoesNotExist)) return;
  Manager.Request(FetchGroupMessagesRequest{.groupId = groupId, .startIndex = startIndex, .stopIndex = stopIndex},
                  {this,
                   [=, this](const FetchGroupMessagesResponse& response) {
                     // Looked up again, as the group may have been removed while waiting; the
                     // caller's handlers get the messages even then.
                     Shared<Group> group = Groups.Get(groupId);
                     Ref<MessageHandler<Text>> target = handlers;
                     if (!handlers.WasSet() && group) target = &group->Messages;
                     if (!target) return;
                     for (const Shared<PublisherMessage>& message : response.messages)
                       target->TransportReceive(message->publisherId, message->message);
                   }},
                  OnError(errorCallback));
}

void UserGroups::Push(Text groupId, List<Bytes> messages, GroupMessageOptions options, Callback<OkResponse> callback,
                      ErrorCallback errorCallback) {
  if (!Find(groupId, kDoesNotExist)) return;
  Manager.Request(PushToGroupRequest{.groupId = groupId, .messages = std::move(messages), .options = options},
                  std::move(callback), OnError(errorCallback));
}

// ---- What the backend tells

void UserGroups::OnUserJoined(int, const UserJoinedGroupMessage& message) {
  // A missing group is expected while Join waits, and passed over if the message is about the
  // player; about somebody else it is an error.
  if (Shared<Group> group = Groups.Get(message.groupId))
    group->MemberJoined(message.userId);
  else if (JoiningRequests.Contains(message.groupId))
    Logger::Debug("[OnJoined] The group is not created yet.");
  else if (message.userId != Manager.Auth->UserId())
    Logger::ErrorFormat("[OnJoined]The group does not exist locally {0} : {1}", message.groupId, message.userId);
}

void UserGroups::OnUserLeft(int, const UserLeftGroupMessage& message) {
  const Text& me = Manager.Auth->UserId();
  if (Shared<Group> group = Groups.Get(message.groupId)) {
    // The group is told first, while it is still whole, and is removed just if the player is the
    // one who left.
    group->MemberLeft(message.userId);
    if (message.userId == me) TryRemove(message.groupId);
  } else if (LeavingRequests.Contains(message.groupId)) {
    Logger::Debug("[OnLeft] The group already removed.");
  } else if (message.userId != me) {
    Logger::WarningFormat("[OnLeft] The group does not exist locally {0} : {1} auth is equal to {2}", message.groupId,
                          message.userId, me);
  }
}

void UserGroups::OnMemberKickedOut(int, const GroupMemberKickedOutMessage& message) {
  Shared<Group> group = Groups.Get(message.groupId);
  if (!group) return;
  group->MemberKicked(message.kickedUserId, message.leaderId);
  if (message.kickedUserId == Manager.Auth->UserId()) TryRemove(message.groupId);
}

void UserGroups::OnLeaderChanged(int, const GroupLeaderChangedMessage& message) {
  // Find rather than Get: news of leaders, statuses and messages for a group not held is logged as
  // an error.
  if (Shared<Group> group = Find(message.groupId, kDoesNotExist))
    group->ChangeLeader(message.leaderId, message.prevLeaderId);
}

void UserGroups::OnMemberStatusChanged(int, const GroupMemberStatusChangedMessage& message) {
  if (Shared<Group> group = Find(message.groupId, kDoesNotExist)) group->ChangeStatus(*message.status);
}

void UserGroups::OnGroupMessage(int, const GroupMessage& message) {
  if (Shared<Group> group = Find(message.groupId, kDoesNotExist))
    group->Messages.TransportReceive(message.memberId, message.message);
}

}  // namespace game::tessel
