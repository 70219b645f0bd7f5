#include "backend/local/Areas.h"
#include "backend/local/LocalBackend.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/CloudSaves.h"
#include "backend/protocol/DirectMessages.h"
#include "backend/protocol/Economy.h"
#include "backend/protocol/Feeds.h"
#include "backend/protocol/Friends.h"
#include "backend/protocol/GameServer.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/Leaderboards.h"
#include "backend/protocol/Matchmaking.h"
#include "backend/protocol/Rooms.h"

namespace game::tessel {
namespace {

// What a game without friends asks for as soon as it is logged in.

Answer<FetchUserMembershipsRequest> FetchMemberships(LocalBackend&, LocalUser&,
                                                     const FetchUserMembershipsRequest& request) {
  return FetchUserMembershipsResponse{.userId = request.userId, .groups = Fresh};
}
Answer<FetchInboxRequest> FetchInbox(LocalBackend&, LocalUser&, const FetchInboxRequest&) {
  return FetchMessagesResponse{.result = Fresh};
}

// A request without an answer puts an error on the player's screen.
void AnswerBriefly(LocalBackend& backend, QueryClasses classes) {
  if (backend.IsAnswered(classes.request)) return;
  backend.OnAnybody(classes.request, [classes](int, const AnyMessage&) {
    if (&classes.reply == &ClassOf<OkResponse>()) return AnyAnswer(OkResponse());
    Logger::WarningFormat("The backend has no answer to {0}.", classes.request.name);
    return AnyAnswer(ToResponse(ErrorCode::BadRequest, "The backend can't do this yet."));
  });
}

template <class... TRequest>
void AnswerBriefly(LocalBackend& backend) {
  (AnswerBriefly(backend, QueryClasses::Of<TRequest>()), ...);
}

}  // namespace

void AnswerTheRest(LocalBackend& backend) {
  backend.On(&FetchMemberships);
  backend.On(&FetchInbox);
  AnswerBriefly<ShortenStringRequest, UnshortenStringRequest, LogUserEventRequest, SendDirectMessageRequest,
                FetchInboxPartnersRequest, FetchOutboxPartnersRequest, FetchOutboxRequest, TrimInboxRequest,
                TrimOutboxRequest, RemoveInboxMessageRequest, RemoveOutboxMessageRequest, SetReferrerRequest,
                ClaimReferredUserRewardRequest, PurchaseWheelspinRequest, SubsribeToUserFeedsRequest,
                UnsubsribeFromUserFeedsRequest, PushToUserFeedRequest, FetchUserFeedRequest, AddFriendRequest,
                RemoveFriendRequest, GetFriendsRequest, GameServerLogInRequest, GameServerGetTitleDataRequest,
                GameServerUpdateStateRequest, GameServerUnassignTicketRequest, GameServerDestroyTicketsRequest,
                GameServerGetPlayerGameplayDataRequest, GameServerUnassignRoomMatchRequest, CreateGroupRequest,
                JoinGroupRequest, FetchGroupInfoRequest, LeaveGroupRequest, DestroyGroupRequest,
                ChangeGroupLeaderRequest, KickGroupMemberRequest, FetchGroupMembersRequest, ChangeMemberStatuseRequest,
                FetchGroupMemberStatusesRequest, PushToGroupRequest, FetchGroupMessagesRequest,
                GetLeaderboardAroundEntityRequest, RemoveLeaderboardScoreRequest, CreateRoomRequest, JoinRoomRequest,
                UpdateRoomRequest, DestroyRoomRequest, FetchRoomRequest, TakeRoomSpotRequest, ModifyRoomGroupsRequest,
                ModifyRoomMemberRequest, AssignRoomMatchRequest, FetchRoomsRequest>(backend);
}

}  // namespace game::tessel
