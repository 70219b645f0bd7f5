#pragma once

#include "backend/client/modules/DirectMessageInfo.h"
#include "foundation/core/ModuleBase.h"
#include "models/RoomModel.h"

namespace game {

class LocalizedText;
class LocalizedTextMesh;
class RoomUI;
class UIButtonBase;
class UIMaterialSwapper;

namespace tessel {
class Group;
struct RoomAskSwapSpotsMessage;
}  // namespace tessel

// Coming and going, the room's code, the wish to swap seats, and the start of the match.
class RoomActionsUI : public MonoModuleBase<RoomUI> {
  DESCRIBED(RoomActionsUI, Component)

 public:
  FIELD(copyIdButtons, List<Ref<UIButtonBase>>);
  FIELD(leaveButtons, List<Ref<UIButtonBase>>);
  FIELD(roomCodeText, List<Ref<LocalizedTextMesh>>);
  FIELD(startMatchButton, Ref<UIButtonBase>);
  FIELD(startMatchButtonMaterial, Ref<UIMaterialSwapper>);  // its first is for all but the leader
  FIELD(matchStatusText, Ref<LocalizedText>);

 protected:
  void OnInitialize() override;

 private:
  void ReturnToRoom();
  void ResetStaleMatch();
  void OnRoomJoined(const Shared<tessel::Group>& group);
  void OnRoomLeft(const Shared<tessel::Group>& group);
  void ShowRoom(const tessel::Group& group);
  void ShowIsInRoom(bool isInRoom);
  void ShowIsLeader();
  void OnCurrentLeaderChanged(const Text& leader, const Text& oldLeader);
  void OnRoomUpdated(const Shared<RoomModel>& room);
  void OnSwapSpotsRequest(const tessel::DirectMessageInfo& info, const tessel::RoomAskSwapSpotsMessage& message);

  void OnLeaveRoomClicked();
  void OnCopyRoomIdClicked();
  void OnStartMatchClicked();

  bool m_IsTurningBack = false;    // from a room whose match has begun without him
  bool m_IsBackFromMatch = false;  // which the room still has
};

}  // namespace game
