#pragma once

#include "backend/client/modules/DirectMessageInfo.h"
#include "backend/protocol/Payloads.h"
#include "foundation/core/ModuleBase.h"

namespace game {

class RoomUI;

// Asks the player about invitations to rooms and wishes to join his, and tells him when he was turned down.
class RoomInvitesUI : public MonoModuleBase<RoomUI> {
  DESCRIBED(RoomInvitesUI, Component)

 protected:
  void OnInitialize() override;

 private:
  using Info = tessel::DirectMessageInfo;

  void FollowLeader();
  void OnInvite(const Info& info, const tessel::RoomInviteMessage& message);
  void OnInviteResponse(const Info& info, const tessel::RoomInviteResponse& response);
  void OnJoinRequest(const Info& info, const tessel::RoomJoinRequest&);
  void OnJoinResponse(const Info& info, const tessel::RoomJoinResponse& response);
};

}  // namespace game
