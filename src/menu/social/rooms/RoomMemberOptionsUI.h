#pragma once

#include "menu/social/rooms/RoomSpotPanelUI.h"

namespace game {

// For a player's seat: swap with him, make him the leader, mute, befriend or kick him.
class RoomMemberOptionsUI : public RoomSpotPanelUI {
  DESCRIBED(RoomMemberOptionsUI, RoomSpotPanelUI)

 public:
  FIELD(swapPlaces, Ref<UIButtonBase>);
  FIELD(setLeaderButton, Ref<UIButtonBase>);
  FIELD(muteButton, Ref<UIButtonBase>);
  FIELD(addFriendButton, Ref<UIButtonBase>);
  FIELD(kickButton, Ref<UIButtonBase>);
  FIELD(voiceIco, Ref<Image>);
  FIELD(note, Ref<Object>);  // in the place of the buttons, while none of them can be used

  void Open(RoomMemberUI* view) override;

 protected:
  void OnInitialize() override;
  void Visualize(const RoomMember& spot) override;

 private:
  void Offer(UIButtonBase& button, void (RoomMemberOptionsUI::*action)());
  void OnSwapPlacesClicked();
  void OnSetLeaderClicked();
  void OnMuteClicked();
  void OnAddFriendClicked();
  void OnKickClicked();

  Text m_MemberId;  // for whom it was opened
};

}  // namespace game
