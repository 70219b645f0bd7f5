#pragma once

#include "backend/client/modules/DirectMessageInfo.h"
#include "backend/protocol/Payloads.h"
#include "engine/world/Component.h"
#include "foundation/scene/SceneCallbacks.h"

namespace game {

// Asks the player about invitations to teams and wishes to join his, and tells him when he was turned down.
class TeamInvitesUI : public Component, public ISceneStartListener {
  DESCRIBED(TeamInvitesUI, Component)

 public:
  void OnSceneStart() override;

 private:
  using Info = tessel::DirectMessageInfo;

  void OnInvite(const Info& info, const tessel::TeamInviteMessage& msg);
  void OnInviteResponse(const Info& info, const tessel::TeamInviteResponse& resp);
  void OnJoinRequest(const Info& info, const tessel::TeamJoinRequest&);
  void OnJoinResponse(const Info& info, const tessel::TeamJoinResponse& resp);
};

}  // namespace game
