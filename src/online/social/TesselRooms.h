#pragma once

#include "online/data/DataContainer.h"
#include "online/social/TesselGroup.h"

namespace game {

struct RoomModel;

namespace tessel {
struct CreateRoomRequest;
struct CreateRoomResponse;
struct DestroyRoomResponse;
struct JoinRoomRequest;
struct RoomAskSwapSpotsMessage;
struct RoomChatEmojiMessage;
struct RoomChatTextMessage;
struct RoomChatTypingMessage;
struct RoomChatVideoMessage;
struct RoomInviteMessage;
struct RoomInviteResponse;
struct RoomJoinRequest;
struct RoomJoinResponse;
struct RoomMemberStatusMessage;
struct RoomPingValue;
struct RoomResponseBase;
struct RoomUpdatedMessage;
struct UpdateRoomResponse;
struct UpdateRoomSettings;
}  // namespace tessel

struct RoomKind {
  static constexpr std::string_view kName = "room", kPrefix = "R:";
  static constexpr const char* kLost = "#room_place_lost";

  using Status = tessel::RoomMemberStatusMessage;
  using ChatText = tessel::RoomChatTextMessage;
  using ChatEmoji = tessel::RoomChatEmojiMessage;
  using ChatVideo = tessel::RoomChatVideoMessage;
  using ChatTyping = tessel::RoomChatTypingMessage;
  using Invite = tessel::RoomInviteMessage;
  using InviteResponse = tessel::RoomInviteResponse;
  using JoinRequest = tessel::RoomJoinRequest;
  using JoinResponse = tessel::RoomJoinResponse;
};
extern template class TesselGroup<RoomKind>;

// Matches that players arrange themselves. Seats are changed through `Client->Rooms`, whose answers arrive in `Room`.
// An invitation keeps its `force` only if it comes from the leader of the player's team.
class TesselRooms : public TesselGroup<RoomKind> {
 public:
  DataContainer<Shared<RoomModel>> Room;  // still empty at OnJoined
  Event<Info, tessel::RoomAskSwapSpotsMessage> OnSwapSpotsRequest;

  void Create(const tessel::CreateRoomRequest& request, const Callback<tessel::CreateRoomResponse>& callback = {});
  void Update(const tessel::UpdateRoomSettings& settings, const Callback<tessel::UpdateRoomResponse>& callback = {},
              const ErrorCallback& onError = {});
  using TesselGroup::Destroy;                                                                            // the module
  void Destroy(const Callback<tessel::DestroyRoomResponse>& callback);                                   // the room
  void Join(const Text& roomId, const GroupCallback& callback = {}, const ErrorCallback& onError = {});  // or its code
  void Join(const tessel::JoinRoomRequest& req, const GroupCallback& callback = {}, const ErrorCallback& onError = {});

  void SendInvite(const Text& userId, bool force);  // to the player's side, if there is a seat
  void SendInvite(const Text& userId, std::optional<uint8_t> groupIdx, bool force);
  void RespondToInvite(const Text& userId, const tessel::RoomInviteMessage& invite, bool accepted);
  // Into the room that he has taken the team to, if the player is still in that team. Not while its match runs.
  void FollowLeader();
  void AskToSwapSpots(const Text& memberId);

  void AssignMatch(const ErrorCallback& onError = {});       // the leader asks for a server
  List<Shared<tessel::RoomPingValue>> AveragePings() const;  // of the regions that all have measured, nearest first

 protected:
  void OnInitialize() override;
  void OnGroupAdded(const Shared<tessel::Group>& group) override;
  void OnGroupRemoved(const Shared<tessel::Group>& group) override;
  void OnInviteReceived(const Info& info, const tessel::RoomInviteMessage& invite) override;
  void OnError(const tessel::ErrorResponse& error) override;
  void Forget() override;
  void JoinByCode(const Text& code) override { Join(code); }
  void RequestLeave(const Text& groupId, const Callback<>& callback) override;

 private:
  void FetchRoomOf(const Shared<tessel::Group>& group);
  bool IsOwn(const Shared<RoomModel>& room) const;
  void OnRoomResponse(const tessel::RoomResponseBase& reply);
  void OnRoomUpdatedMessage(int, const tessel::RoomUpdatedMessage& message);
  void OnRoomUpdated(const Shared<RoomModel>& room);
  void OnTeamJoined(const Shared<tessel::Group>&) { Leave(); }
  std::optional<uint8_t> OwnSideWithSeat() const;
  void RepeatSummons();  // after a refusal that passes, or no answer

  struct Summons {
    Text leaderId, teamId, roomId;
    std::optional<uint8_t> groupIdx;
  };

  std::optional<Summons> m_Summons;  // of the team's leader; waits until the player can follow
  int m_Creations = 0;               // under way
  Text m_LeftId;                     // of the last room
};

}  // namespace game
