/*
 * Registers the group messages, and GroupInfo with them although it is only a record. The names
 * are part of the protocol: ChangeMemberStatuseRequest must keep its spelling, or its type number
 * would no longer match the backend's.
 */
#include "backend/protocol/Groups.h"

#include "backend/protocol/PushMessages.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", GroupInfo, GroupInfoResponse, CreateGroupRequest, JoinGroupRequest,
                  FetchGroupInfoRequest, LeaveGroupRequest, DestroyGroupRequest, ChangeGroupLeaderRequest,
                  KickGroupMemberRequest, FetchGroupMembersRequest, FetchGroupMembersResponse,
                  FetchUserMembershipsRequest, FetchUserMembershipsResponse, ChangeMemberStatuseRequest,
                  FetchGroupMemberStatusesRequest, FetchGroupMemberStatusesResponse, PushToGroupRequest,
                  FetchGroupMessagesRequest, FetchGroupMessagesResponse)

}  // namespace game::tessel
