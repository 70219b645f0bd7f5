/*
 * Covers the life of a group: creating, joining, leaving and destroying it, managing its members
 * and their statuses, and pushing and fetching its messages. Requests address a group by groupId,
 * except for creation, which sends a name, and the membership query, which goes by user. Creating,
 * joining and fetching info share one answer, GroupInfoResponse, so a client can treat the three
 * alike. Statuses and messages go out as raw Bytes but come back as MemberStatus and
 * PublisherMessage records.
 */
#pragma once

#include "backend/protocol/OkResponse.h"

// A group has a leader, settings, a status of each member and a log of messages. Teams and rooms are groups, too.
namespace game::tessel {

struct GroupSettings;
struct MemberStatus;
struct PublisherMessage;

// Arrives as a plain int in ErrorResponse::code, so the numbers are part of the protocol.
enum class GroupErrorCode {
  Unknown = 0,
  Success = 1,
  // The names that follow count on from here: AlreadyJoined is 102, AlreadyExists 103, and so on
  // to MemberLimitReached at 108. Add new ones after the last of these, since one put in between
  // would shift the rest.
  LimitReached = 101,
  AlreadyJoined,
  AlreadyExists,
  AlreadyRemoved,
  IsNotEmpty,
  DoesNotExist,
  MemberDoesNotExist,
  MemberLimitReached,
  // This and Forbidden have the same numbers as in ErrorCode, so 400 and 403 read alike through
  // either enum.
  BadRequest = 400,
  Forbidden = 403
};
// Lists the names again without their values; keep it in step with the enum.
ENUM_NAMES(GroupErrorCode, Unknown, Success, LimitReached, AlreadyJoined, AlreadyExists, AlreadyRemoved, IsNotEmpty,
           DoesNotExist, MemberDoesNotExist, MemberLimitReached, BadRequest, Forbidden)

// ---- Groups

struct GroupInfoResponse : Response {
  DESCRIBED(GroupInfoResponse, Response)
  KEY(1, groupId, Text);
  KEY(2, leaderId, Text);
  KEY(3, settings, Shared<GroupSettings>);
};

// Has the fields of GroupInfoResponse but no Response base, so that it can be nested without a
// QueryId of its own. A field added to one has to be added to the other and to ToResponse.
struct GroupInfo {  // inside answers about rooms
  DESCRIBED(GroupInfo)
  KEY(1, groupId, Text);
  KEY(2, leaderId, Text);
  KEY(3, settings, Shared<GroupSettings>);

  // Leaves QueryId at 0; whoever sends the result as an answer has to set it to that of the
  // request.
  GroupInfoResponse ToResponse() const { return {.groupId = groupId, .leaderId = leaderId, .settings = settings}; }
};

enum class CreateGroupOptions { UseNameAsId, GenerateId, UseNameAsGenerateIdPrefix };
ENUM_NAMES(CreateGroupOptions, UseNameAsId, GenerateId, UseNameAsGenerateIdPrefix)

struct CreateGroupRequest : Request {
  DESCRIBED(CreateGroupRequest, Request)
  using Reply = GroupInfoResponse;
  // Decides how name is used, so the two must be set together. Left alone, it is UseNameAsId.
  KEY(1, options, CreateGroupOptions) = CreateGroupOptions::UseNameAsId;
  KEY(2, name, Text);
  KEY(3, settings, Shared<GroupSettings>);  // absent: the backend's own
};
struct JoinGroupRequest : Request {
  DESCRIBED(JoinGroupRequest, Request)
  using Reply = GroupInfoResponse;
  KEY(1, groupId, Text);
};
struct FetchGroupInfoRequest : Request {
  DESCRIBED(FetchGroupInfoRequest, Request)
  using Reply = GroupInfoResponse;
  KEY(1, groupId, Text);
};
struct LeaveGroupRequest : Request {
  DESCRIBED(LeaveGroupRequest, Request)
  using Reply = OkResponse;
  KEY(1, groupId, Text);
};
struct DestroyGroupRequest : Request {
  DESCRIBED(DestroyGroupRequest, Request)
  using Reply = OkResponse;
  KEY(1, groupId, Text);
};

// ---- Members

struct ChangeGroupLeaderRequest : Request {
  DESCRIBED(ChangeGroupLeaderRequest, Request)
  using Reply = OkResponse;
  KEY(1, groupId, Text);
  // A user id from the group's members, as in KickGroupMemberRequest.
  KEY(2, memberId, Text);
};
struct KickGroupMemberRequest : Request {
  DESCRIBED(KickGroupMemberRequest, Request)
  using Reply = OkResponse;
  KEY(1, groupId, Text);
  KEY(2, memberId, Text);
};

struct FetchGroupMembersRequest : Request {
  DESCRIBED(FetchGroupMembersRequest, Request)
  using Reply = struct FetchGroupMembersResponse;
  KEY(1, groupId, Text);
};
struct FetchGroupMembersResponse : Response {
  DESCRIBED(FetchGroupMembersResponse, Response)
  KEY(1, groupId, Text);
  // Ids only; what each member shows to the others comes from FetchGroupMemberStatusesRequest.
  KEY(2, members, List<Text>);
};

struct FetchUserMembershipsRequest : Request {
  DESCRIBED(FetchUserMembershipsRequest, Request)
  using Reply = struct FetchUserMembershipsResponse;
  KEY(1, userId, Text);
};
struct FetchUserMembershipsResponse : Response {
  DESCRIBED(FetchUserMembershipsResponse, Response)
  KEY(1, userId, Text);
  // Group ids, which FetchGroupInfoRequest can turn into a leader and settings one at a time.
  KEY(2, groups, List<Text>);
};

struct ChangeMemberStatuseRequest : Request {
  DESCRIBED(ChangeMemberStatuseRequest, Request)
  using Reply = OkResponse;
  // No member id goes with it, unlike in the requests that change the leader or kick somebody.
  KEY(1, groupId, Text);
  KEY(2, status, Bytes);  // a payload, for the other members
};

struct FetchGroupMemberStatusesRequest : Request {
  DESCRIBED(FetchGroupMemberStatusesRequest, Request)
  using Reply = struct FetchGroupMemberStatusesResponse;
  KEY(1, groupId, Text);
  KEY(2, members, List<Text>);  // absent: all
};
struct FetchGroupMemberStatusesResponse : Response {
  DESCRIBED(FetchGroupMemberStatusesResponse, Response)
  KEY(1, groupId, Text);
  // Match entries to members by what each record says, not by position: nothing here promises the
  // order of the request.
  KEY(2, statuses, List<Shared<MemberStatus>>);
};

// ---- Messages

enum class GroupMessageOptions : uint8_t { None, DoNotStore };
// None is 0 and is also the default in PushToGroupRequest, so leaving messages out of the log has
// to be asked for.
ENUM_NAMES(GroupMessageOptions, None, DoNotStore)

struct PushToGroupRequest : Request {
  DESCRIBED(PushToGroupRequest, Request)
  using Reply = OkResponse;
  KEY(1, groupId, Text);
  // A list, so several entries can go in one request; the options below apply to them all.
  KEY(2, messages, List<Bytes>);  // entries
  KEY(3, options, GroupMessageOptions) = GroupMessageOptions::None;
};

struct FetchGroupMessagesRequest : Request {
  DESCRIBED(FetchGroupMessagesRequest, Request)
  using Reply = struct FetchGroupMessagesResponse;
  KEY(1, groupId, Text);
  KEY(2, startIndex, int) = 0;
  // The default is 0, not -1, so a caller who wants everything up to the end must say so.
  KEY(3, stopIndex, int) = 0;  // -1: the last
};
struct FetchGroupMessagesResponse : Response {
  DESCRIBED(FetchGroupMessagesResponse, Response)
  KEY(1, groupId, Text);
  KEY(2, messages, List<Shared<PublisherMessage>>);
};

}  // namespace game::tessel
