/*
 * Shows what can be done with the player in a seat and carries out the option that is tapped. Open
 * remembers his id, Visualize turns the buttons on or off for him, and each button runs its action
 * through Offer, which then hides the panel. Since members can change seats while the panel is
 * open, the remembered id, not the seat, decides whom it is about.
 */
#include "menu/social/rooms/RoomMemberOptionsUI.h"

#include "backend/client/modules/UserGroups.h"
#include "backend/protocol/Statuses.h"
#include "engine/canvas/Image.h"
#include "menu/social/Social.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "menu/social/rooms/RoomMemberUI.h"
#include "menu/social/voice/VivoxMemberUI.h"
#include "online/LocalPlayerInfo.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElementBase.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"

namespace game {

REGISTER(RoomMemberOptionsUI);

using Social::Rooms;

void RoomMemberOptionsUI::OnInitialize() {
  RoomSpotPanelUI::OnInitialize();
  Offer(*swapPlaces, &RoomMemberOptionsUI::OnSwapPlacesClicked);
  Offer(*setLeaderButton, &RoomMemberOptionsUI::OnSetLeaderClicked);
  Offer(*muteButton, &RoomMemberOptionsUI::OnMuteClicked);
  Offer(*addFriendButton, &RoomMemberOptionsUI::OnAddFriendClicked);
  Offer(*kickButton, &RoomMemberOptionsUI::OnKickClicked);
}

void RoomMemberOptionsUI::Offer(UIButtonBase& button, void (RoomMemberOptionsUI::*action)()) {
  // The member is looked up at the tap, not when the panel opened: if there is none by then, the
  // action is skipped and the panel just closes.
  button.onClickKadraEvent.Add(this, [=, this] {
    if (GetMember()) (this->*action)();
    uiElement->Hide();
  });
}

void RoomMemberOptionsUI::Open(RoomMemberUI* view) {
  // Set before the base class opens the panel, so that Visualize compares the spot with the new
  // member and not with the previous one.
  m_MemberId = view->MemberId();
  RoomSpotPanelUI::Open(view);
}

void RoomMemberOptionsUI::Visualize(const RoomMember& spot) {
  if (spot.id != m_MemberId) return uiElement->Hide();  // he has gone, and his view shows the next who comes
  auto status = Rooms().GetMemberStatus(m_MemberId);
  // The status can be absent, and then the header stays blank.
  headerText->SetTextValue(status ? PlayerName::Shown(status->playerName) : "");
  bool isOther = m_MemberId != LocalPlayerInfo::PlayerID();
  bool isLed = isOther && Rooms().IsLeader();
  // For the player's own seat only muting can be possible, and only with voice chat on; with it
  // off, no option is left and the note shows instead. Leader and kick need the player to lead the
  // room, while swapping needs a member on the other side.
  const std::pair<UIButtonBase*, bool> options[] = {
      {swapPlaces.Get(), isOther && !IsOnPlayersSide()},
      {setLeaderButton.Get(), isLed},
      {muteButton.Get(), RoomScreens::CurrentRoom()->voiceChat == VoiceChatOption::On},
      {addFriendButton.Get(), isOther && !Social::Friends().Profiles.Contains(m_MemberId)},
      {kickButton.Get(), isLed}};
  for (auto [button, isPossible] : options) {
    button->SetInteractable(isPossible);
    button->GetObject()->SetActive(isPossible);
  }
  note->SetActive(std::ranges::none_of(options, &std::pair<UIButtonBase*, bool>::second));
  voiceIco->sprite = memberUI->vivoxUI->voiceIco.First()->sprite;
}

void RoomMemberOptionsUI::OnSwapPlacesClicked() { memberUI->AskToSwapSpots(); }
void RoomMemberOptionsUI::OnMuteClicked() { memberUI->vivoxUI->OnMuteClick(); }
void RoomMemberOptionsUI::OnAddFriendClicked() { AddFriendsUI::AddFriend(m_MemberId); }

void RoomMemberOptionsUI::OnSetLeaderClicked() {
  // Nothing is changed here: the request names the group behind the room and the remembered
  // member, and an error is shown in a popup.
  Social::Groups().ChangeLeader(Rooms().Current->GroupId, m_MemberId, {}, Social::ErrorPopup());
}

void RoomMemberOptionsUI::OnKickClicked() {
  Social::Groups().KickMember(Rooms().Current->GroupId, m_MemberId, {}, Social::ErrorPopup());
}

}  // namespace game
