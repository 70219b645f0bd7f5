/*
 * Answers requests about groups, which teams and rooms are too, and leaves the changing of them to
 * LocalGroups. Requests that need their own refusals or come from outsiders look up the group
 * themselves. The others are registered with OnMember and reach their function through
 * AnswerMember, which has by then checked the group, the membership, the leader's right and the
 * rate of changes. Those functions can therefore use their GroupCall without asking again.
 */
#include "backend/local/social/GroupAccess.h"
#include "backend/local/social/Payloads.h"
#include "backend/protocol/Rooms.h"

namespace game::tessel {
namespace {

// Takes 3 to 12 capital letters or digits: "AB7" passes, "AB" is too short and "ab7" has small
// letters.
bool IsTeamCode(std::string_view code) {
  auto isTyped = [](char c) { return ('A' <= c && c <= 'Z') || ('0' <= c && c <= '9'); };
  return code.size() >= 3 && code.size() <= 12 && std::ranges::all_of(code, isTyped);
}

// An id with the team prefix must go on with a proper team code. The room prefix is refused, so
// that Create can't be used to make something that passes for a room.
bool IsGroupId(const Text& id) {
  if (id.StartsWith(LocalGroup::kTeamPrefix)) return IsTeamCode(id.View().substr(LocalGroup::kTeamPrefix.size()));
  return !id.IsEmpty() && id.Size() <= limits::kName && !id.StartsWith(LocalGroup::kRoomPrefix);
}

// ---- Coming and going

// Of the settings that a request brings only a smaller size counts.
Answer<CreateGroupRequest> Create(LocalBackend& backend, LocalSession& session, const CreateGroupRequest& request) {
  LocalGroups& groups = *backend.groups;
  // UseNameAsId takes the name as it stands, GenerateId draws a bare code, and any other option
  // puts the name in front of a drawn code. The checks below see the finished id, so a prefix that
  // makes it too long is refused as well.
  Text id = request.options == CreateGroupOptions::UseNameAsId
                ? request.name
                : groups.FreeId(request.options == CreateGroupOptions::GenerateId ? Text("") : request.name);
  if (!IsGroupId(id)) return ToResponse(GroupErrorCode::BadRequest, "No group can have this name.");
  if (groups.Find(id)) return ToResponse(GroupErrorCode::AlreadyExists, "The name is taken.");
  if (groups.HasTooMany(session.userId)) return TooManyGroups();
  // No settings, 0 or a negative size all mean the largest group. LocalGroups::Create lowers the
  // number further for teams.
  int size = request.settings ? request.settings->maxMembers : 0;
  return groups.Create(id, session, size > 0 ? size : LocalGroups::kLargestGroup).Info().ToResponse();
}

// A member may join again: a game that was restarted doesn't know that he still is one.
Answer<JoinGroupRequest> Join(LocalBackend& backend, LocalSession& session, const JoinGroupRequest& request) {
  LocalGroups& groups = *backend.groups;
  LocalGroup* group = groups.Find(request.groupId);
  // A room is answered as if it didn't exist, so it can't be entered by this request.
  if (!group || group->room) return NoSuchGroup();
  if (!group->members.Contains(session.userId)) group = &groups.MeetingPlace(session.userId, *group);
  // Asked a second time because MeetingPlace may have put another group in place of the wanted
  // one, often one he is in already. Then no bar, limit or lack of places may stop him, and Join
  // merely lets this session listen.
  if (!group->members.Contains(session.userId)) {
    if (LocalGroups::IsBarred(*group, session.userId)) return IsBarred();
    if (group->members.Count() >= group->settings.maxMembers) return NoPlace();
    if (groups.HasTooMany(session.userId)) return TooManyGroups();
    if (!groups.MayChange(*group, session.userId)) return TooFast();
  }
  groups.Join(*group, session);
  return group->Info().ToResponse();
}

// A game lets go of its group only when it is told that there is none.
Answer<LeaveGroupRequest> Leave(LocalBackend& backend, LocalSession& session, const LeaveGroupRequest& request) {
  LocalGroup* group = backend.groups->Find(request.groupId);
  // Whoever is no member gets the same answer as for a missing group, so a repeated request to
  // leave still ends with the game letting go.
  if (!group || !group->members.Contains(session.userId)) return NoSuchGroup();
  session.topics.erase(group->Topic());  // the answer tells him
  backend.groups->Leave(*group, session.userId);
  return OkResponse();
}

Answer<DestroyGroupRequest> Destroy(const GroupCall& call, const DestroyGroupRequest&) {
  // `call.group` is erased by this and must not be touched afterwards.
  call.groups.Destroy(call.group);
  return OkResponse();
}

Answer<KickGroupMemberRequest> Kick(const GroupCall& call, const KickGroupMemberRequest& request) {
  if (!call.group.members.Contains(request.memberId)) return NoSuchMember();
  if (request.memberId == call.session.userId) return ToResponse(GroupErrorCode::BadRequest, "Nobody kicks himself.");
  // The third argument makes this a removal by the leader: the members are told so, and the player
  // is barred for a while.
  call.groups.Leave(call.group, request.memberId, call.session.userId);
  return OkResponse();
}

Answer<ChangeGroupLeaderRequest> HandOver(const GroupCall& call, const ChangeGroupLeaderRequest& request) {
  if (!call.group.members.Contains(request.memberId)) return NoSuchMember();
  // Naming the present leader is allowed and changes nothing, since SetLeader returns at once.
  call.groups.SetLeader(call.group, request.memberId);
  return OkResponse();
}

// ---- Who is in it

Answer<FetchUserMembershipsRequest> FetchMemberships(LocalBackend& backend, LocalSession& session,
                                                     const FetchUserMembershipsRequest& request) {
  // An empty userId means the asker himself. Another player's groups are kept from him because a
  // group's id is enough to join it.
  if (!request.userId.IsEmpty() && request.userId != session.userId)
    return ToResponse(GroupErrorCode::Forbidden, "Who knows a group's code can join it.");
  FetchUserMembershipsResponse response{.userId = session.userId, .groups = Fresh};
  for (const LocalGroup* group : backend.groups->Of(session.userId)) response.groups.Add(group->id);
  return response;
}

// With this a game that has come back knows the group again, and can be told what happens in it.
Answer<FetchGroupInfoRequest> FetchInfo(const GroupCall& call, const FetchGroupInfoRequest&) {
  // AnswerMember has made sure that he is a member, so Join only adds the topic to this session
  // and nobody is told of an arrival.
  call.groups.Join(call.group, call.session);
  return call.group.Info().ToResponse();
}

Answer<FetchGroupMembersRequest> FetchMembers(const GroupCall& call, const FetchGroupMembersRequest&) {
  FetchGroupMembersResponse response{.groupId = call.group.id, .members = Fresh};
  for (auto& [id, status] : call.group.members) response.members.Add(id);
  return response;
}

Shared<MemberStatus> StatusOf(const Text& memberId, const Bytes& status) {
  return Shared<MemberStatus>::Make(MemberStatus{.member = memberId, .value = status});
}

Answer<FetchGroupMemberStatusesRequest> FetchStatuses(const GroupCall& call,
                                                      const FetchGroupMemberStatusesRequest& request) {
  FetchGroupMemberStatusesResponse response{.groupId = call.group.id, .statuses = Fresh};
  // An absent list asks for everybody, an empty one for nobody. Names that aren't members are left
  // out without an error.
  for (auto& [id, status] : call.group.members)
    if (request.members.IsAbsent() || request.members.Contains(id)) response.statuses.Add(StatusOf(id, status));
  return response;
}

// Here a game lets go of its group only when it is told that it has no such member.
Answer<ChangeMemberStatuseRequest> ChangeStatus(LocalBackend& backend, LocalSession& session,
                                                const ChangeMemberStatuseRequest& request) {
  LocalGroup* group = backend.groups->Find(request.groupId);
  // Both cases give the same answer, which is why this isn't registered with OnMember: there a
  // missing group would be answered with NoSuchGroup.
  if (!group || !group->members.Contains(session.userId)) return NoSuchMember();
  if (request.status.Count() > limits::kPayload) return TooLarge();
  if (!backend.groups->MayChange(*group, session.userId)) return TooFast();
  group->members[session.userId] = request.status;
  backend.groups->Tell(*group, GroupMemberStatusChangedMessage{.status = StatusOf(session.userId, request.status)});
  return OkResponse();
}

// ---- Chat: the sender, too, sees his line when it comes back

Answer<PushToGroupRequest> Say(const GroupCall& call, const PushToGroupRequest& request) {
  const Text& senderId = call.session.userId;
  LocalGroup& group = call.group;
  if (!AreSmall(request.messages)) return TooLarge();
  // The lines are counted here, one by one, which is why Say is registered as plain Access::Member
  // and not as a change.
  if (!call.backend.sessions.MayForward(senderId, group.Topic(), request.messages.Count())) return TooFast();
  for (const Bytes& line : request.messages) {
    call.groups.Tell(group, GroupMessage{.memberId = senderId, .message = line});
    // With any other option a line is told to the group but not kept, so FetchChat won't return it
    // later.
    if (request.options != GroupMessageOptions::None) continue;
    group.chat.Add(Shared<PublisherMessage>::Make(PublisherMessage{.publisherId = senderId, .message = line}));
    // One line is added at a time, so dropping one is enough to stay within kChatLines. Index 0 is
    // the oldest.
    if (group.chat.Count() > LocalGroups::kChatLines) group.chat.RemoveAt(0);
  }
  return OkResponse();
}

Answer<FetchGroupMessagesRequest> FetchChat(const GroupCall& call, const FetchGroupMessagesRequest& request) {
  FetchGroupMessagesResponse response{.groupId = call.group.id, .messages = Fresh};
  // Index 0 is the oldest line still kept, so positions shift once old lines are dropped.
  for (int i = 0; i < call.group.chat.Count(); ++i)
    if (IsInRange(request, i, call.group.chat.Count())) response.messages.Add(call.group.chat[i]);
  return response;
}

}  // namespace

// `group` may be null, as the callers pass on what they found. Membership is asked before
// leadership, so an outsider learns only that he is no member. The rate is asked last and for both
// kinds of changes, while plain Member requests skip it.
AnyAnswer AnswerMember(LocalBackend& backend, LocalSession& session, LocalGroup* group, Access access,
                       FunctionRef<AnyAnswer(const GroupCall&)> answer) {
  if (!group) return AnyAnswer(NoSuchGroup());
  if (!group->members.Contains(session.userId)) return AnyAnswer(NoSuchMember());
  if (access == Access::LeaderChanges && group->leaderId != session.userId)
    return AnyAnswer(ToResponse(GroupErrorCode::Forbidden, "Only the leader does this."));
  if (access != Access::Member && !backend.groups->MayChange(*group, session.userId)) return AnyAnswer(TooFast());
  return answer({*backend.groups, *group, session, backend});
}

void AnswerGroups(LocalBackend& backend) {
  backend.On(&Create);
  backend.On(&Join);
  backend.On(&Leave);
  backend.On(&FetchMemberships);
  backend.On(&ChangeStatus);
  OnMember(backend, Access::LeaderChanges, &Destroy);
  OnMember(backend, Access::LeaderChanges, &Kick);
  OnMember(backend, Access::LeaderChanges, &HandOver);
  OnMember(backend, Access::Member, &FetchInfo);
  OnMember(backend, Access::Member, &FetchMembers);
  OnMember(backend, Access::Member, &FetchStatuses);
  OnMember(backend, Access::Member, &Say);
  OnMember(backend, Access::Member, &FetchChat);
  // Goes through Leave and not OnMember, because a player who isn't in the room must hear that
  // there is no such group, not that there is no such member.
  backend.OnSession(ClassOf<LeaveRoomRequest>(), [&backend](LocalSession& session, const AnyMessage& request) {
    return AnyAnswer(Leave(backend, session, {.groupId = request.As<LeaveRoomRequest>().id}));
  });
}

}  // namespace game::tessel
